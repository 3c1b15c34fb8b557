/*
 * Runs compiled workflows with fake operations and an IndexedDB store, then checks what was made,
 * what was kept and what a later run takes over. `go` reads the stored run, has `prepareRun` fit
 * it to the plan and passes it to `executeWorkflow`, which reports its progress through `keep`.
 * Runs kept this way share one id, so what one test leaves is there for the next unless it is
 * deleted first. The last tests check the conditions, the names and the real `workflowOperations`
 * against answered requests.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  deleteWorkflowRun,
  loadWorkflowMedia,
  saveWorkflowMedia,
  withStore,
} from '#page/features/workflows/document/artifacts.ts';
import { compileWorkflow } from '#page/features/workflows/document/compile.ts';
import { makeProcessingWorkflow, makeSpeechWorkflow } from '#page/features/workflows/document/make.ts';
import type { WorkflowStep } from '#page/features/workflows/document/workflow.ts';
import { executeWorkflow, type WorkflowOperations } from '#page/features/workflows/run/execute-workflow.ts';
import { matchesCondition } from '#page/features/workflows/run/matches-condition.ts';
import { outputName } from '#page/features/workflows/run/output-name.ts';
import { prepareRun, resultsLost, runOf } from '#page/features/workflows/run/prepare-run.ts';
import { readWorkflowRun, writeWorkflowRun } from '#page/features/workflows/run/run-store.ts';
import { languageCode, workflowOperations } from '#page/features/workflows/run/workflow-operations.ts';
import type { WorkflowRun } from '#page/features/workflows/run/workflow-run.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { clearStored } from '#page/lib/storage/clear-stored.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const ID = 'three';
/**
 * Three inputs that are each spoken and then normalized; the last argument adds the normalize
 * step. The steps are therefore start, speak, normalize, end.
 */
const scripts = makeSpeechWorkflow('Three', 'One\n---\nTwo\n---\nThree', true);
scripts.steps[1]!.voiceId = 'mara';
const plan = compileWorkflow(scripts);

/** Notes what is made; each sound says how it came about. */
function operations(made: string[], more: Partial<WorkflowOperations> = {}): WorkflowOperations {
  // An operation that a test hasn't supplied fails its step, so an unexpected call can't pass
  // unnoticed.
  const none = () => Promise.reject(new Error('Nobody asked for this'));
  const speak = (text: string) => {
    made.push(`speak ${text}`);
    return Promise.resolve(new Blob([`speech of ${text}`]));
  };
  const normalize = async (sound: Blob) => {
    made.push(`normalize ${await sound.text()}`);
    return new Blob([`even ${await sound.text()}`]);
  };
  return {
    loadAudio: none,
    loadKept: none,
    transcribe: none,
    translate: none,
    convert: none,
    speak,
    normalize,
    ...more,
  };
}

const keep = (run: WorkflowRun) => writeWorkflowRun(ID, run);
/**
 * Calling this again continues the stored run, as a reopened window would. Without a signal of its
 * own it gets one that nobody aborts.
 */
const go = async (work: WorkflowOperations, signal = new AbortController().signal) =>
  executeWorkflow(plan, prepareRun(plan, await readWorkflowRun(ID)), work, signal, keep);
const states = (run: WorkflowRun | null) => run?.items.map(({ state }) => state);

test('a step that fails ends the run; it goes on with that step alone, and nothing is made twice', async () => {
  const made: string[] = [];
  const usual = operations(made);
  // Calls are answered in turn: One is normalized, Two is refused. Without this first answer the
  // refusal would hit One.
  const failsOnce = vi.fn(usual.normalize).mockImplementationOnce(usual.normalize);
  failsOnce.mockImplementationOnce(() => Promise.reject(new Error('Out of memory')));
  await go({ ...usual, normalize: failsOnce });
  const stopped = await readWorkflowRun(ID);
  expect(states(stopped)).toEqual(['done', 'failed', 'ready']);
  expect(stopped?.items[1]?.error).toBe('Out of memory');

  await go(usual);
  const finished = await readWorkflowRun(ID);
  expect(states(finished)).toEqual(['done', 'done', 'done']);
  expect(finished?.items[1]?.error).toBeUndefined();
  // Inputs are worked off one after the other. `speak Two` appears once although that input was
  // run twice: its speech was stored before normalizing failed.
  expect(made).toEqual(['One', 'Two', 'Three'].flatMap((text) => [`speak ${text}`, `normalize speech of ${text}`]));
  const results = finished!.items.map(({ audio, outputStep }) => audio[outputStep!]!.text());
  expect(await Promise.all(results)).toEqual(['even speech of One', 'even speech of Two', 'even speech of Three']);
});

test('what a window that was killed had finished is there for the next one', async () => {
  await deleteWorkflowRun(ID);
  const made: string[] = [];
  const dead = new AbortController();
  const reached = Promise.withResolvers<void>();
  const hangs = () => {
    reached.resolve();
    // Never settles, and `dead` is never aborted: the first run gets no chance to tidy up, just
    // like one in a killed window.
    return new Promise<Blob>(() => {});
  };
  void go(operations(made, { normalize: hangs }), dead.signal);
  await reached.promise;
  // The stored state still says running, and the next `go` has to take such an item up again.
  expect(states(await readWorkflowRun(ID))).toEqual(['running', 'ready', 'ready']);
  expect(states(await go(operations(made)))).toEqual(['done', 'done', 'done']);
  expect(made.filter((one) => one.startsWith('speak'))).toEqual(['speak One', 'speak Two', 'speak Three']);
});

test('a sound that was still on its way when the window ended is fetched, and made again only if it is gone', async () => {
  // What fetching the noted sound yields, and what is spoken in the second run: a blob saves
  // speaking One again, null means it is gone.
  for (const [kept, spoken] of [
    [new Blob(['speech of One']), ['speak Two', 'speak Three']],
    [null, ['speak One', 'speak Two', 'speak Three']],
  ] as const) {
    await deleteWorkflowRun(ID);
    const noted = Promise.withResolvers<void>();
    const speak: WorkflowOperations['speak'] = async (_text, _step, _signal, keptAt) => {
      // Awaited before `noted` resolves, so the path is in the store by the time the second run
      // reads it.
      await keptAt('/audio/one.wav');
      noted.resolve();
      return new Promise(() => {});
    };
    void go(operations([], { speak }));
    await noted.promise;

    const made: string[] = [];
    const loadKept = vi.fn(() => Promise.resolve(kept));
    const run = await go(operations(made, { loadKept }));
    expect(states(run)).toEqual(['done', 'done', 'done']);
    expect(loadKept).toHaveBeenCalledExactlyOnceWith('/audio/one.wav', expect.anything());
    expect(made.filter((one) => one.startsWith('speak'))).toEqual(spoken);
  }
});

test('a cancelled step is no failure; a result without content is one', async () => {
  await deleteWorkflowRun(ID);
  const cancel = new AbortController();
  const speak = () => {
    // The signal is aborted before the rejection; that is what tells this error from a real
    // failure.
    cancel.abort();
    return Promise.reject(new Error('aborted'));
  };
  const { items } = await go(operations([], { speak }), cancel.signal);
  expect(items[0]).toMatchObject({ state: 'cancelled' });
  expect(items[0]?.error).toBeUndefined();
  // An empty blob has size 0 and is treated as a failure although the operation resolved.
  const empty = await go(operations([], { speak: () => Promise.resolve(new Blob()) }));
  expect(empty.items[0]).toMatchObject({ state: 'failed', error: 'workflowRun.incomplete' });
});

test('another plan begins afresh, and the sounds of the old run go', async () => {
  await go(operations([]));
  const entries = () => withStore('readonly', (store) => store.count());
  // Three inputs with two sounds each, plus the record of the run: 3 × 2 + 1 = 7.
  expect(await entries()).toBe(7);
  const other = { ...plan, signature: 'other' };
  const fresh = prepareRun(other, await readWorkflowRun(ID));
  expect(states(fresh)).toEqual(['ready', 'ready', 'ready']);
  // Saving a run that refers to no sounds removes the six old ones and leaves the record.
  await keep(fresh);
  expect(await entries()).toBe(1);

  // `paused` is no known state, hence the cast; reading then discards the whole run.
  await keep({ ...fresh, items: [{ ...fresh.items[0]!, state: 'paused' as 'done' }] });
  expect(await readWorkflowRun(ID)).toBeNull();
});

test('results stay with their input, whatever others leave, join or move', async () => {
  await deleteWorkflowRun(ID);
  await go(operations([]));
  const changed = structuredClone(scripts);
  // One moves from first to third place, Three from third to second, Two drops out and Four is
  // new.
  changed.steps[0]!.text = 'Four\n---\nThree\n---\nOne';
  const next = compileWorkflow(changed);
  const before = (await readWorkflowRun(ID))!;
  expect(resultsLost(before, runOf(next, before)).map(({ text }) => text)).toEqual(['Two']);
  const made: string[] = [];
  await executeWorkflow(next, prepareRun(next, before), operations(made), new AbortController().signal, keep);
  expect(made).toEqual(['speak Four', 'normalize speech of Four']);
  const { items } = (await readWorkflowRun(ID))!;
  const results = items.map(async ({ name, audio, outputStep }) => [name, await audio[outputStep!]!.text()]);
  expect(await Promise.all(results)).toEqual([
    ['1', 'even speech of Four'],
    ['2', 'even speech of Three'],
    ['3', 'even speech of One'],
  ]);
});

test('what version 0.1 has stored goes on, though an input has left since', async () => {
  const [, speak, , end] = scripts.steps;
  const items = ['Gone', 'Two'].map((text, index) => ({
    name: String(index + 1),
    text,
    texts: {},
    audio: {},
    state: 'done',
    stepId: end!.id,
    outputStep: speak!.id,
  }));
  const { steps, edges } = JSON.parse(plan.signature) as { steps: unknown; edges: unknown };
  // Differs from the engine compiled below by the `llm` entry, and the run still has to be carried
  // over.
  const engine = JSON.stringify([
    ['tts', 'a', null],
    ['llm', 'off', null],
  ]);
  const signature = JSON.stringify({ engine, steps, edges, scripts: items });
  await deleteWorkflowRun(ID);
  await withStore('readwrite', (store) => {
    // Sounds lie in the same store as the run, under a key that holds the run's id, the input's
    // index and the step. `old 1` thus belongs to Two.
    for (const index of items.keys()) store.put(new Blob([`old ${index}`]), ['sound', ID, index, speak!.id]);
    return store.put({ version: 1, signature, updatedAt: 1, items }, ID);
  });
  const made: string[] = [];
  const same = compileWorkflow(scripts, '[["tts","a",null]]');
  const { signal } = new AbortController();
  const { items: now } = await executeWorkflow(
    same,
    prepareRun(same, await readWorkflowRun(ID)),
    operations(made),
    signal,
    keep,
  );
  expect(made.filter((one) => one.startsWith('speak'))).toEqual(['speak One', 'speak Three']);
  expect(await now[1]!.audio[speak!.id]!.text()).toBe('old 1');
  // Read once more from the store, since dropping the sounds of Gone must not take this one along.
  expect(await (await readWorkflowRun(ID))!.items[1]!.audio[speak!.id]!.text()).toBe('old 1');
});

test('a translation is spoken in its language, unless the step names another', async () => {
  const document = makeProcessingWorkflow('', ['start', 'translate', 'speak', 'end']);
  Object.assign(document.steps[0]!, { text: 'Chat' });
  // `Auto` leaves the choice to the translation before it, whose target is Spanish here; a named
  // language wins.
  for (const [chosen, spoken] of [
    ['Auto', 'Spanish'],
    ['French', 'French'],
  ] as const) {
    Object.assign(document.steps[2]!, { voiceId: 'mara', language: chosen });
    const speak = vi.fn<WorkflowOperations['speak']>(() => Promise.resolve(new Blob(['speech'])));
    const translate = (text: string) => Promise.resolve(text);
    const translated = compileWorkflow(document);
    const { signal } = new AbortController();
    const nowhere = () => Promise.resolve();
    await executeWorkflow(
      translated,
      prepareRun(translated, null),
      operations([], { speak, translate }),
      signal,
      nowhere,
    );
    expect(speak.mock.calls[0]![1].language).toBe(spoken);
  }
});

test('clearing the content takes clips and runs along', async () => {
  await saveWorkflowMedia('clip', new Blob(['sound']));
  await keep(prepareRun(plan, null));
  expect(await (await loadWorkflowMedia('clip')).text()).toBe('sound');
  await clearStored('content');
  await expect(loadWorkflowMedia('clip')).rejects.toThrow('workflowRun.invalid_media');
  expect(await readWorkflowRun(ID)).toBeNull();
});

test('conditions compare without capitals; languages and files get the names that others expect', () => {
  const step = (match: WorkflowStep['match'], text = 'Hello') =>
    ({ ...makeProcessingWorkflow('', ['condition']).steps[0]!, text, match }) as WorkflowStep;
  // Surrounding spaces and capitals don't count, punctuation does: `hello!` does not equal
  // `Hello`. A match may lie inside a word, as in Othello’s.
  const cases = [
    ['starts', '  hello world', true],
    ['equals', 'hello!', false],
    ['equals', ' HELLO ', true],
    ['ends', 'Oh, hello', true],
    ['contains', 'Othello’s', true],
    ['contains', 'Good day', false],
  ] as const;
  for (const [match, value, holds] of cases)
    expect(matchesCondition(step(match), value), `${match} ${value}`).toBe(holds);

  // With `true` the region is kept where there is one; a name without a code comes back unchanged.
  expect(['Portuguese (Portugal)', 'German', 'Elvish'].map((name) => languageCode(name, true))).toEqual([
    'pt-PT',
    'de',
    'Elvish',
  ]);
  expect(languageCode('Portuguese (Brazil)')).toBe('pt');

  // Index 0 is written as 01, the colon and the slash become underscores, and the final dot of the
  // input's name goes.
  expect(outputName('Lesson: 1/2', 'intro.', 0)).toBe('Lesson_ 1_2-01-intro.wav');
  expect(outputName('', '...', 11, 'txt')).toBe('workflow-12-audio.txt');
});

test('each step asks the backend as it should, and says what came back incomplete', async () => {
  const wav = () => new Blob(['RIFF and the rest']);
  const asked: unknown[] = [];
  const note = async (request: Request) => void asked.push(Object.fromEntries(await request.formData()));
  // Read by the handler at the time of the request, so a later assignment changes the answer.
  let headers: Record<string, string> = { 'X-Audio-Path': 'take 1.wav' };
  answerRequests({
    'POST /generate': async (request) => (await note(request), { body: wav(), headers }),
    'POST /tools/normalize-speech': async (request) => (await note(request), { body: wav() }),
    'POST /convert': async (request) => (await note(request), { body: { id: 'a', audio_url: '/audio/a.wav' } }),
    'GET /audio/a.wav': { body: wav() },
    'GET /dictation/readiness?purpose=transcribe': { body: { ready: false } },
    'POST /dub/translate': async (request) => {
      // Recorded as JSON, since this request isn't a form like the others. The reply itself
      // succeeds; the error sits in the segment.
      asked.push(await request.json());
      return { body: { translated: [{ id: 'workflow', text: '', error: 'No model for this' }] } };
    },
  });
  const { signal } = new AbortController();
  const step: WorkflowStep = {
    ...makeProcessingWorkflow('', ['translate']).steps[0]!,
    voiceId: 'mara',
    language: 'Portuguese (Brazil)',
  };
  const { speak, normalize, convert, transcribe, translate } = workflowOperations;

  const keptAt = vi.fn(() => Promise.resolve());
  expect((await speak('Hello', step, signal, keptAt)).size).toBeGreaterThan(0);
  expect((await normalize(wav(), step, signal, keptAt)).size).toBeGreaterThan(0);
  expect((await convert(new File([wav()], 'talk.mp3'), step, signal, keptAt)).size).toBeGreaterThan(0);
  await expect(translate('Hello', step, signal, keptAt)).rejects.toThrow('No model for this');
  // The readiness reply says no, so transcribing is refused, and `asked` gets no entry for it.
  await expect(transcribe(wav(), step, signal, keptAt)).rejects.toThrow('workflowRun.asr_required');
  // Form values arrive as text, hence '1' and '-2'. A bare blob is sent as `workflow.wav`, a file
  // under its own name. The target language is a code with its region for the translation but the
  // full name for speech.
  expect(asked).toMatchObject([
    { text: 'Hello', profile_id: 'mara', language: 'Portuguese (Brazil)', speed: '1', by_workflow: 'true' },
    { audio: { name: 'workflow.wav' }, target_dbfs: '-2' },
    { audio: { name: 'talk.mp3' }, profile_id: 'mara', match_duration: '1', by_workflow: 'true' },
    { segments: [{ id: 'workflow', text: 'Hello' }], source_lang: 'en', target_lang: 'pt-BR', provider: 'argos' },
  ]);

  // The reply still has a body, but a dropped chunk reported in the header makes the speech count
  // as incomplete.
  headers = { 'X-Audio-Path': 'half.wav', 'X-Kestrane-Dropped-Chunks': '1' };
  await expect(speak('Hello', step, signal, keptAt)).rejects.toThrow('workflowRun.incomplete');
  // The refused `half.wav` was not noted, and the space in `take 1.wav` is encoded. Normalizing
  // notes no path.
  expect(keptAt.mock.calls).toEqual([['/audio/take%201.wav'], ['/audio/a.wav']]);
  // While the slot is held elsewhere, speaking is refused rather than queued.
  const release = acquireSynthesis();
  await expect(speak('Hello', step, signal, keptAt)).rejects.toThrow(/already/i);
  release?.();
});
