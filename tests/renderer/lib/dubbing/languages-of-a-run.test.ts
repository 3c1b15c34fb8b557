/*
 * Runs the translating, rendering, editing and stopping of a dub against a faked backend and a
 * faked desktop bridge. A test opens a dub in the shared session store, sets the answers, calls a
 * step and then reads the store, the shown lines or the requests that were made. The faked
 * translation puts the language code before the text it was sent, so 'es one' tells both which
 * language was asked for and which words went out. Much of it guards one rule: work in one
 * language must not disturb the words, errors or wordings of another, even when a run is stopped
 * halfway.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { deleteDubSegment, undoDubEdit } from '#page/lib/dubbing/edit-history.ts';
import { applyDubQc, splitDubSegment } from '#page/lib/dubbing/line-edits.ts';
import { wordsIn } from '#page/lib/dubbing/line.ts';
import { restoreDubDraft } from '#page/lib/dubbing/restore-draft.ts';
import { setDubTarget } from '#page/lib/dubbing/session-settings.ts';
import { syncDubTranscript } from '#page/lib/dubbing/steps/export.ts';
import { generateDub, generateDubBatch, planDubIncremental } from '#page/lib/dubbing/steps/generate.ts';
import { cancelDub } from '#page/lib/dubbing/steps/stop.ts';
import { translateDub, translateDubBatch, translateDubWithAgent } from '#page/lib/dubbing/steps/translate.ts';
import { translationActivity } from '#page/lib/dubbing/translation-activity.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { linesOf, noAnswer, report } from '#tests/support/page/dub-backend.ts';
import { dubLine, openDub, shownLines, typeLine } from '#tests/support/page/dubbing.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';

const two = linesOf('one', 'two');
// The session and the activity list are stores that outlive a test, so both are put back before
// the next one. Tests that need other lines or settings call `openDub` again.
beforeEach(() => {
  openDub(two);
  translationActivity.setState({ runs: [], tab: 'output' });
});
// Undoes what was stubbed with `vi.stubGlobal`, so that one test's globals do not reach the next.
afterEach(() => vi.unstubAllGlobals());

const session = () => dubSession.getState();
const texts = () => shownLines().map(({ text }) => text);
const french = [{ lang: 'French', code: 'fr' }];
/**
 * Spanish is listed twice on purpose: a batch has to treat it as one language, which the count of
 * two translation requests checks.
 */
const targets = [
  { lang: 'Spanish', code: 'es' },
  { lang: 'French', code: 'fr' },
  { lang: 'Spanish', code: 'es' },
];

/**
 * The fields of the request body that the tests read. The body is cast to this shape, not checked.
 */
interface TranslateRequest {
  target_lang: string;
  dialect?: string;
  glossary?: object[];
  segments: { id: string; text: string }[];
}
/** Puts the language in front of each line. */
const translated = async (request: Request, change: (row: object, index: number) => object = (row) => row) => {
  const { target_lang: code, segments } = (await request.json()) as TranslateRequest;
  return {
    body: { translated: segments.map(({ id, text }, index) => change({ id, text: `${code} ${text}` }, index)) },
  };
};
/**
 * There is no answer here for the task stream. Tests that render add their own, because its report
 * decides how the render ends.
 */
const backend = {
  'GET /glossary/job': { body: [] },
  'POST /dub/translate': (request: Request) => translated(request),
  'POST /dub/generate/job': { body: { task_id: 'task' } },
  'POST /dub/abort/job': { body: {} },
  'POST /tasks/cancel/task': { body: {} },
};

/** For each moment, since it may be the last before a power cut: the same language shows, and none is lost. */
function watchLanguages() {
  const mixed: string[] = [];
  // The language is taken when the watch starts, so the dub must be open by then. From there on, a
  // state change that shows another language, or in which one of `targets` is neither the target
  // nor among the others, is noted. The notes are compared only when the returned function is
  // called, so a test that does not call it checks nothing.
  const { target: first } = session();
  const stop = dubSession.subscribe(({ target, multiTargets }) => {
    const named = [target, ...multiTargets.map(({ lang }) => lang)];
    if (target !== first || targets.some(({ lang }) => !named.includes(lang))) mixed.push(named.join());
  });
  return () => {
    stop();
    expect(mixed).toEqual([]);
  };
}

test('a translation that somebody has corrected stays when all lines are translated again', async () => {
  openDub(two, { target: 'Spanish' });
  answerRequests(backend);
  await translateDub('es', 'nllb');
  typeLine('l0', 'uno');
  typeLine('l1', '');
  // Passes the session through the restoring of a draft, as after a restart, and replaces the
  // whole state with the result. The mark that 'uno' was typed by hand has to survive this, or the
  // next translation would write 'es one' over it. The emptied line has nothing to keep and is
  // translated again.
  dubSession.setState(restoreDubDraft({ ...session(), segments: shownLines() }), true);
  await translateDub('es', 'nllb');
  expect(texts()).toEqual(['uno', 'es two']);
});

test('several languages are translated one after the other, and a failed one is told', async () => {
  openDub(two, { multiTargets: french });
  const check = watchLanguages();
  // Only the second French line comes back empty. Spanish rows pass through unchanged, so one
  // language completes and the other fails within the same run.
  const made = answerRequests({
    ...backend,
    'POST /dub/translate': (request) =>
      translated(request, (row, index) =>
        'text' in row && String(row.text).startsWith('fr') && index > 0 ? { ...row, text: '' } : row,
      ),
  });
  expect(await translateDubBatch(targets, 'nllb')).toEqual(['French']);
  check();
  expect(made.filter((line) => line === 'POST /dub/translate')).toHaveLength(2);
  expect(session()).toMatchObject({
    target: 'Spanish',
    phase: 'editing',
    multiTargets: french,
    batchProgress: undefined,
  });
  expect(texts()).toEqual(['es one', 'es two']);
  // The French error is kept under its own code on the line, although Spanish is the language that
  // shows.
  expect(shownLines()[1]).toMatchObject({ translate_errors: { fr: expect.any(String) as string } });
  expect(translationActivity.getState().runs.map(({ status }) => status)).toEqual(['complete', 'failed']);
});

test('after a run of several languages each has the shorter wordings that were made for it', async () => {
  // The suggestion repeats the translated text with an exclamation mark, so a wording filed under
  // the wrong language would show its wrong code. French finishes last, yet Spanish must show its
  // own until the target is switched.
  answerRequests({
    ...backend,
    'POST /dub/translate': (request) =>
      translated(request, (row) => ({ ...row, plan: { suggested_text: 'text' in row && `${String(row.text)}!` } })),
  });
  await translateDubBatch(targets, 'nllb');
  const shorter = () => shownLines().map(({ plan }) => plan?.suggested_text);
  expect(shorter()).toEqual(['es one!', 'es two!']);
  setDubTarget('French');
  expect(shorter()).toEqual(['fr one!', 'fr two!']);
});

// The two requests stand for the two places where a batch can wait: while translating, and while
// following a render.
test.each(['POST /dub/translate', 'GET /tasks/stream/task'])(
  'a run that is stopped in its second language, at %s, goes back to the first',
  async (silent) => {
    openDub(two, { multiTargets: french });
    const check = watchLanguages();
    let calls = 0;
    const answers: Record<string, (request: Request) => Answer | Promise<Answer>> = {
      'POST /dub/translate': translated,
      'GET /tasks/stream/task': () => report({ type: 'done', tracks: ['es'], sync_scores: [1, 1] }),
    };
    // The normal answer is kept aside, since the table below puts the silent version under the
    // same key.
    const once = answers[silent]!;
    const table = {
      ...backend,
      ...answers,
      // The first call finds `calls` at 0 and gets the normal answer, so Spanish goes through. The
      // second, for French, gets `noAnswer`, which leaves the run waiting.
      [silent]: (request: Request) => (calls++ ? noAnswer(request) : once(request)),
    };
    answerRequests(table);
    const run = generateDubBatch(targets, 'nllb');
    // Cancelling before the second request is out would stop the run in its first language and
    // miss the case.
    await expect.poll(() => calls).toBe(2);
    await cancelDub();
    // A stopped batch gives null, not a list of failed languages, so a caller can tell it from a
    // run that ended with `[]` or with names.
    expect(await run).toBeNull();
    check();
    expect(session()).toMatchObject({
      target: 'Spanish',
      phase: 'editing',
      recovery: null,
      multiTargets: french,
      batchProgress: undefined,
    });
    expect(texts()).toEqual(['es one', 'es two']);
  },
);

test('a failed line is told, and translated again alone', async () => {
  // Two terms for the same word, one of them bound to French. The Spanish request further down may
  // carry only 'dos'.
  const terms = [
    { source: 'two', target: 'dos', id: 4 },
    { source: 'two', target: 'deux', id: 5, target_lang: 'fr' },
  ];
  const table = { ...backend, 'GET /glossary/job': { body: terms } };
  answerRequests({
    ...table,
    'POST /dub/translate': (request) =>
      translated(request, (row, index) => (index ? { ...row, text: 'x', error: 'Too long' } : row)),
  });
  expect(await translateDub('es', 'nllb')).toBe('failed');
  expect(session()).toMatchObject({ phase: 'editing', error: 'Some translation segments failed' });
  expect(shownLines()[1]).toMatchObject({ text: 'two', translate_errors: { es: 'Too long' } });

  let sent: TranslateRequest | undefined;
  const remember = async (request: Request) => {
    // A request body can be read only once, and `translated` reads it too, so this reads a clone.
    sent = (await request.clone().json()) as TranslateRequest;
    return translated(request);
  };
  answerRequests({ ...table, 'POST /dub/translate': remember });
  // The retry of the failed run sends 'l1' alone; the line that succeeded is not asked for again.
  translationActivity.getState().runs[0]?.retry?.();
  await expect.poll(() => texts()).toEqual(['es one', 'es two']);
  expect(sent?.segments.map(({ id }) => id)).toEqual(['l1']);
  expect(sent?.glossary).toEqual([{ source: 'two', target: 'dos', note: '' }]);
  expect(shownLines()[1]?.translate_errors).toBeUndefined();
  // With no failed line left, asking for failed ones only counts as complete, not as an error.
  expect(await translateDub('es', 'nllb', { only: 'failed' })).toBe('complete');
});

test('a run of several languages adds what is missing, and one step back takes all of it away', async () => {
  // The first line already has a Spanish translation, 'Uno', but none in French. That is why the
  // requests name 'l1,l2' for Spanish and all three lines for French.
  const byHand = linesOf('one', 'two', 'three').map((line, index) =>
    index ? line : { ...line, text: 'Uno', translations: { es: 'Uno' } },
  );
  openDub(byHand, { multiTargets: french });
  const asked: string[] = [];
  const note = async (request: Request) => {
    const { target_lang: code, segments } = (await request.clone().json()) as TranslateRequest;
    asked.push(`${code} ${segments.map(({ id }) => id).join()}`);
    return translated(request);
  };
  const done = report({ type: 'done', tracks: ['es'], sync_scores: [] });
  answerRequests({ ...backend, 'POST /dub/translate': note, 'GET /tasks/stream/task': done });
  await translateDubBatch(targets, 'nllb');
  expect(texts()).toEqual(['Uno', 'es two', 'es three']);
  // One undo has to bring back the lines as they were before both languages ran. Comparing whole
  // lines also catches French words left behind where they do not show.
  undoDubEdit();
  expect(shownLines()).toEqual(byHand);

  // Rendering with an engine given first fills the same gaps that the undo reopened, so the list
  // of requests holds the same pair twice.
  await generateDubBatch(targets, 'nllb');
  expect(texts()).toEqual(['Uno', 'es two', 'es three']);
  expect(asked).toEqual(['es l1,l2', 'fr l0,l1,l2', 'es l1,l2', 'fr l0,l1,l2']);
  // By now no line lacks words in either language, and the same call translates anew: 'es one'
  // replaces 'Uno'. It is made from the source 'one', not from the words that were showing.
  await translateDubBatch(targets, 'nllb');
  expect(texts()).toEqual(['es one', 'es two', 'es three']);
});

test('a dub in five languages, worked on in turn, has every word where it belongs', async () => {
  const named = { Spanish: 'es', French: 'fr', German: 'de', Italian: 'it', Dutch: 'nl' };
  const five = Object.entries(named).map(([lang, code]) => ({ lang, code }));
  // Spanish is the shown target, so only the other four go into `multiTargets`.
  openDub(linesOf('one', 'two three'), { multiTargets: five.slice(1) });
  const spoken: unknown[] = [];
  const exported: unknown[] = [];
  const textsOf = (lines: { text?: string | undefined }[]) => lines.map(({ text }) => text).join(' | ');
  // Carries the language from the render request to the task report, which has no body to read it
  // from. The report thus names the language that was asked for last.
  let language = '';
  answerRequests({
    ...backend,
    'POST /dub/generate/job': async (request) => {
      const asked = (await request.json()) as { language_code: string; segments: { text: string }[] };
      language = asked.language_code;
      spoken.push(textsOf(asked.segments));
      return { body: { task_id: 'task' } };
    },
    'GET /tasks/stream/task': () =>
      report({ type: 'done', tracks: Object.values(named), language_code: language, sync_scores: [language.length] }),
    'POST /dub/sync-transcript/job': async (request) => {
      exported.push(textsOf(((await request.json()) as { segments: { text: string }[] }).segments));
      return { body: {} };
    },
  });
  await translateDubBatch(five, 'nllb');
  for (const { lang, code } of five) {
    // `typeLine` edits the language that shows, so the target is switched first. The loop ends on
    // Dutch, which is why the split after it is given a position in the Dutch text.
    setDubTarget(lang);
    typeLine('l0', `${code} ONE`);
  }
  // Cuts 'nl two three' after its sixth character. The other languages must be divided at the
  // matching place too, giving 'es two' and 'three', although only the Dutch position is given.
  splitDubSegment('l1', 'nl', 'nl two'.length);
  // Deleting and undoing must return the line with the typed words of all five languages, not just
  // those that show.
  deleteDubSegment('l0');
  undoDubEdit();
  await generateDubBatch(five);
  const right = five.map(({ code }) => `${code} ONE | ${code} two | three`);
  expect(spoken).toEqual(right);
  // The shown language is not switched in this loop, so the words have to come from the code that
  // is passed in.
  for (const { code } of five) await syncDubTranscript(code);
  expect(exported).toEqual(right);
  // A backend without words for a dub says so in its own way; its subtitles are still those of the dub.
  answerRequests({ 'POST /dub/sync-transcript/job': { status: 400, body: { detail: 'Already dubbed' } } });
  await syncDubTranscript('es');

  // The halves of the split line must also keep their own source words, 'two' and 'three', through
  // a restart; a later translation starts from these.
  const restarted = restoreDubDraft({ ...session(), segments: shownLines() });
  expect(restarted.segments).toEqual(session().segments);
  expect(restarted.segments.map(({ source }) => source)).toEqual(['one', 'two', 'three']);
});

test('half of a split line keeps what only its translation says, whatever is translated anew', async () => {
  // The source is the single word 'sure' while the translation has three, so a split leaves one
  // half without any source. That half keeps 'claro', having nothing to be translated from, and
  // the other is made anew as 'es sure'. The texts are sorted before comparing, so the order of
  // the halves is not part of this check.
  openDub([dubLine('l0', 'claro que sí', { text_original: 'sure', translations: { es: 'claro que sí' } })]);
  splitDubSegment('l0', 'es', 'claro'.length);
  answerRequests(backend);
  expect(await translateDub('es', 'nllb')).toBe('complete');
  expect(texts().toSorted()).toEqual(['claro', 'es sure']);
});

test('a dialect goes with its own language only, to engines and agents alike', async () => {
  const dialects: unknown[] = [];
  openDub(two, { dialect: 'pt-BR', target: 'Portuguese' });
  const note = async (request: Request) => {
    dialects.push(((await request.clone().json()) as TranslateRequest).dialect);
    return translated(request);
  };
  answerRequests({ ...backend, 'POST /dub/translate': note });
  bridgeDouble({
    repair: {
      // Engine and agent write to the same list, so its order is the order of the four calls:
      // 'pt-BR' for Portuguese and nothing for Spanish, in both ways of translating.
      translate: ({ agent, dialect, segments }) => {
        dialects.push(dialect);
        return Promise.resolve({ agent, translations: segments.map(({ id }) => ({ id, text: 'x' })) });
      },
    },
  });
  await translateDub('pt', 'nllb');
  await translateDub('es', 'nllb');
  await translateDubWithAgent('pt', 'codex', 'Portuguese');
  await translateDubWithAgent('es', 'codex', 'Spanish');
  expect(dialects).toEqual(['pt-BR', undefined, 'pt-BR', undefined]);
});

test('without a language model the quality falls back, and a translation by an agent has failed', async () => {
  // The rows are translated as usual, but the answer also says that the language model was
  // skipped. Whether this counts as a failure depends on the chosen quality: 'cinematic' completes
  // and drops to 'fast', while 'agent' fails and stays as chosen.
  const withoutModel = async (request: Request) => {
    const { body } = await translated(request);
    return { body: { ...body, cinematic_skipped: 'no-llm-configured' } };
  };
  answerRequests({ ...backend, 'POST /dub/translate': withoutModel });
  openDub(two, { quality: 'cinematic' });
  expect(await translateDub('es', 'nllb')).toBe('complete');
  expect(session()).toMatchObject({ quality: 'fast', translationFallback: true });
  openDub(two, { quality: 'agent' });
  expect(await translateDub('es', 'nllb')).toBe('failed');
  expect(session().quality).toBe('agent');
});

test('an agent program translates, shows what it prints, and rewords what came out too long', async () => {
  // One row per render, with a score for each of the two lines. 1.2 and 1.1 both send 'l0' back
  // for rewording, but 1.3 after the second rewording does not, so the rounds have an end. The 0.3
  // of 'l1' shows that a low score asks for no rewording.
  const scores = [
    [1.2, 0.3],
    [1.1, 1],
    [1.3, 1],
  ];
  const asked: unknown[] = [];
  const host = bridgeDouble({
    repair: {
      translate: ({ requestId, purpose, agent, segments }) => {
        // An event under another request id must stay out of the log, which ends up as 'working'
        // alone.
        host.push('repair:translationEvent', { requestId: 'another', text: 'no' });
        host.push('repair:translationEvent', { requestId, text: 'working' });
        asked.push([purpose, ...segments.map(({ id }) => id)]);
        // The count is taken after the push above. The translation is call 1, so the rewordings
        // are 'short 2' and 'short 3', and the last one is what the line shows.
        const text = purpose === 'fit' ? `short ${asked.length}` : 'long';
        return Promise.resolve({ agent, translations: segments.map(({ id }) => ({ id, text })) });
      },
    },
  });
  const regenerated: unknown[] = [];
  answerRequests({
    ...backend,
    'POST /dub/generate/job': async (request) => {
      regenerated.push(((await request.json()) as { regen_only: unknown }).regen_only);
      return { body: { task_id: 'task' } };
    },
    'GET /tasks/stream/task': () =>
      report({ type: 'done', tracks: ['es'], sync_scores: scores[regenerated.length - 1] }),
  });
  expect(await translateDubWithAgent('es', 'codex', 'Spanish')).toBe('complete');
  expect(translationActivity.getState()).toMatchObject({
    tab: 'logs',
    runs: [{ logs: 'working', status: 'complete' }],
  });
  expect(await generateDub('Spanish', 'es')).toBe('complete');
  expect(asked).toEqual([
    ['translate', 'l0', 'l1'],
    ['fit', 'l0'],
    ['fit', 'l0'],
  ]);
  // Null stands for a render of all lines. The two after it redo only the line that was reworded.
  expect(regenerated).toEqual([null, ['l0'], ['l0']]);
  expect(texts()).toEqual(['short 3', 'long']);
  expect(session()).toMatchObject({ phase: 'done', agentPass: undefined });
  // The run must let go of its event listener when it ends, or later runs would add to the number.
  expect(host.subscribers('repair:translationEvent')).toBe(0);
});

test('an agent translates a long dub in parts, and after a failure only what is missing', async () => {
  // 1001 lines go out as 501 and 500. The second part is refused, yet the first stays in the dub,
  // so the retry sends 500 lines and not all 1001.
  openDub(linesOf(...Array.from({ length: 1001 }, (_, at) => `line ${at}`)));
  answerRequests(backend);
  const asked: number[] = [];
  bridgeDouble({
    repair: {
      translate: ({ agent, segments }) => {
        asked.push(segments.length);
        if (asked.length === 2) return Promise.reject(new Error('An agent is already running'));
        return Promise.resolve({ agent, translations: segments.map(({ id }) => ({ id, text: `es ${id}` })) });
      },
    },
  });
  expect(await translateDubWithAgent('es', 'codex')).toBe('failed');
  expect(session().error).toBe('An agent is already running');
  expect([texts()[0], texts()[1000]]).toEqual(['es l0', 'line 1000']);
  translationActivity.getState().runs[0]!.retry!();
  await expect.poll(() => texts()[1000]).toBe('es l1000');
  expect(asked).toEqual([501, 500, 500]);
});

test('a cancelled agent is stopped, and a missing one is named', async () => {
  answerRequests(backend);
  // No bridge has been set up in this test yet, so there is no agent to call and the failure is
  // given as a code.
  expect(await translateDubWithAgent('es', 'codex')).toBe('failed');
  expect(session().error).toBe('LOCAL_TRANSLATION_AGENT_UNAVAILABLE');

  // Does nothing until `translate` is called and puts the real reject function here. The poll
  // below waits for that call; a stop before it would leave the promise open and the test hanging.
  let refuse: (reason: Error) => void = () => undefined;
  const translate = vi.fn(() => new Promise<never>((_, reject) => (refuse = reject)));
  const stopTranslation = vi.fn(() => Promise.resolve(refuse(new Error('Agent translation was stopped'))));
  bridgeDouble({ repair: { translate, stopTranslation } });
  const ended = translateDubWithAgent('es', 'codex');
  await expect.poll(() => translate).toHaveBeenCalled();
  await cancelDub();
  // Stopping makes the pending call reject, but this rejection must read as 'cancelled' and leave
  // no error in the session.
  expect(await ended).toBe('cancelled');
  expect(stopTranslation).toHaveBeenCalledOnce();
  expect(translationActivity.getState().runs).toMatchObject([{ status: 'cancelled' }]);
  expect(session()).toMatchObject({ error: null, phase: 'editing' });
});

test('a render remembers what it was made from, and points to the line that it could not speak', async () => {
  openDub(linesOf('one', 'two', 'three'), { timingStrategy: 'smart_fit', fitOptions: { gap_guard_s: 1 } });
  const done = {
    type: 'done',
    tracks: ['es'],
    sync_scores: [1],
    language_code: 'es',
    seg_hashes: { l0: 'a', l1: 'b', l2: 1 },
  };
  const bodies: unknown[] = [];
  const ask = async (request: Request) => {
    bodies.push(await request.json());
    // One answer serves both addresses: the render reads the task id, the plan reads the two
    // lists. 'gone' is no line of this dub and must not reach the plan.
    return { body: { task_id: 'task', stale: ['l1', 'gone'], fresh: ['l0'] } };
  };
  const table = { ...backend, 'POST /dub/generate/job': ask, 'POST /tools/incremental': ask };
  answerRequests({ ...table, 'GET /tasks/stream/task': report(done) });
  // Before the first render there are no fingerprints to compare. The result is null without a
  // request, as `bodies` holds just two entries later on.
  expect(await planDubIncremental('es')).toBeNull();
  await generateDub('Spanish', 'es');
  expect(session()).toMatchObject({
    generatedTiming: 'smart_fit',
    timingByLang: { es: 'smart_fit' },
    fingerprintsByLang: { es: { l0: 'a', l1: 'b' } },
  });
  expect(await planDubIncremental('es')).toEqual({ stale: ['l1'], fresh: ['l0'], removed: 0 });
  expect(bodies).toMatchObject([
    { regen_only: null, guidance_scale: 2, speed: 1, fit_options: { gap_guard_s: 1 }, segment_ids: ['l0', 'l1', 'l2'] },
    { stored_hashes: { l0: 'a', l1: 'b' }, lang: 'es', voice_match: 'per_line' },
  ]);
  // What a check has found stays with the lines that sound as they did.
  const flagged = () => session().segments.map((one) => wordsIn(one, 'es').qc_flagged);
  applyDubQc(
    ['l0', 'l1'].map((seg_id) => ({ seg_id, flagged: true })),
    'es',
  );
  // Rendering 'l1' again changes its sound, so its flag goes, while the flag on 'l0' stays.
  await generateDub('Spanish', 'es', { regenOnly: ['l1'] });
  expect(flagged()).toEqual([true, undefined, undefined]);
  deleteDubSegment('l0');
  // The fingerprint of the deleted 'l0' remains from the render, so it counts as removed, and it
  // leaves the fresh list although the backend still names it.
  expect(await planDubIncremental('es')).toEqual({ stale: ['l1'], fresh: [], removed: 1 });
  undoDubEdit();

  // The backend gives the place of the line, counted from 0 over the whole dub and not within
  // `regenOnly`. Place 2 becomes the id 'l2', which still points to the right line after others
  // are added or removed.
  const missing = { type: 'error', error_code: 'dub_speech_missing', segment: 2 };
  answerRequests({ ...table, 'GET /tasks/stream/task': report(missing) });
  expect(await generateDub('Spanish', 'es', { regenOnly: ['l2'] })).toBe('failed');
  expect(session()).toMatchObject({ event: { segment_id: 'l2' }, taskId: null, recovery: null, phase: 'editing' });
});
