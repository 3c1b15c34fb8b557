/*
 * Drives the dubbing page through a real browser with a prepared session and a table of backend
 * answers. Most tests call show, act by role and label as a user would, and then check the page,
 * the session store or the list of requests made. The session store, edit history and query cache
 * are shared by all tests, so they are cleared or replaced before the page is drawn. Changing the
 * store directly in the middle of a test stands for a step that starts, ends or is cut off.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { dubCancelling, dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import { initial, type DubSession } from '#page/lib/dubbing/session-fields.ts';
import { clearDubEditHistory } from '#page/lib/dubbing/edit-history.ts';
import { typeDubSegment } from '#page/lib/dubbing/line-edits.ts';
import { switchEditingLanguage } from '#page/lib/dubbing/session-settings.ts';
import { longformSession, replaceLongform } from '#page/lib/longform/longform-session.ts';
import { REPAIR_AGENT_OPEN_EVENT } from '#page/lib/repair-request.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { report } from '#tests/support/page/dub-backend.ts';
import { linesIn, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

// The query cache and the undo steps live outside the page, so without this an answer or an edit
// of one test would reach the next.
beforeEach(() => {
  queryClient.clear();
  clearDubEditHistory();
});
afterEach(() => vi.unstubAllGlobals());

const line = (id: string, text: string, more: Partial<DubSegment> = {}): DubSegment => {
  const at = Number(id);
  return { id, start: at * 4, end: at * 4 + 3, text, speaker_id: 'Speaker 1', ...more };
};

/**
 * Sets the session and the answers before the page is drawn, because the page may ask as soon as
 * it mounts. Returns the requests made, as text such as "POST /dub/upload", in a list that goes on
 * growing while the test runs.
 */
async function show(
  { segments = [], ...session }: Partial<Omit<DubSession, 'segments'>> & { segments?: DubSegment[] },
  answers: Parameters<typeof answerRequests>[0] = {},
) {
  const film = { jobId: 'film', filename: 'film.mp4', phase: 'editing', segments: linesIn(segments) } as const;
  // Later spreads win: a test's own fields replace those of the film, and these the initial ones.
  // The true replaces the whole state, so nothing of an earlier session remains.
  dubSession.setState({ ...initial, ...film, ...session }, true);
  const requests = answerRequests({ 'GET /profiles': { body: [voice('Ida')] }, ...answers });
  await showStudio({ pages: { '/dub': DubPage } });
  return requests;
}
const texts = () => shownLines().map(({ text }) => text);
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Counts from 1 by position in the list, not by id, so after a split the second half is editor 2.
 */
const editor = (number: number) => page.getByRole('textbox', { name: `${tr('clone.text_label')} ${number}` });

test('by keyboard lines are written, split, merged and undone, and the caret goes on where the work does', async () => {
  await show({ segments: [line('1', 'One two'), line('2', 'Three'), line('3', 'Four')] });
  // A line is a button showing its text until it is opened; Enter turns it into a text field.
  (await button('One two').findElement()).focus();
  await userEvent.keyboard('{Enter}!');
  expect(texts()[0]).toBe('One two!');
  await userEvent.keyboard('{Tab}');
  await expect.element(editor(2)).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Home}{ArrowRight}{ArrowRight}{ArrowRight}{Control>}d{/Control}');
  expect(texts()).toEqual(['One', 'two!', 'Three', 'Four']);
  await expect.element(editor(2)).toHaveFocus();
  await userEvent.keyboard('{Control>}m{/Control}');
  expect(texts()).toEqual(['One', 'two! Three', 'Four']);
  await expect.element(editor(2)).toHaveFocus();
  // One letter: how many steps a slowly typed word makes depends on the machine.
  await userEvent.keyboard('x');
  // The letter lands between the two joined texts, which shows that the caret was left at the seam
  // and not at the end.
  expect(texts()[1]).toBe('two! xThree');

  // Escape leaves the text field first, so that undo means the list. The four steps taken back are
  // the x, the merge, the split and the exclamation mark.
  await userEvent.keyboard('{Escape}{Control>}zzzz{/Control}');
  expect(texts()).toEqual(['One two', 'Three', 'Four']);
  await userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}');
  expect(texts()[0]).toBe('One two!');
});

test('the keyboard stays where it is when a split is undone, and while a step works', async () => {
  await show({ segments: [line('1', 'One two')] });
  (await button('One two').findElement()).focus();
  await userEvent.keyboard('{Enter}{Home}{ArrowRight}{ArrowRight}{ArrowRight}{Control>}d{/Control}');
  await expect.element(editor(2)).toHaveFocus();
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(editor(1)).toHaveFocus();

  (await button(tr('dub.generate_dub')).findElement()).focus();
  // The focused button gives way to the progress of the step. The focus must follow it there and
  // come back afterwards, or someone at the keyboard would be thrown to the top of the page.
  patch({ phase: 'generating' });
  await expect.poll(() => document.activeElement?.textContent).toBe(tr('dub_workflow.generating_dub'));
  patch({ phase: 'done' });
  await expect.element(button(tr('dub.generate_dub'))).toHaveFocus();
});

test('a source whose recognition was cancelled can be listened to again; what is said of its lines goes with them', async () => {
  const events = [
    { type: 'warning', detail: 'To write: 1' },
    { type: 'final', segments: [line('1', 'One')] },
  ];
  await show(
    { phase: 'idle' },
    {
      'GET /dub/transcribe-stream/film': report(...events, { type: 'done' }),
      'POST /dub/import-srt/film': { body: { segments: [line('1', 'Cue')], stats: {} } },
    },
  );
  await button(tr('dub.transcribe')).click();
  await expect.element(button('One')).toBeVisible();
  const notice = page.getByText('To write: 1').first();
  // Under the pointer it doesn't go by itself.
  await userEvent.hover(notice);
  // The contents don't matter here, as the lines come from the prepared answer.
  const cues = new File(['1'], 'Good.srt');
  await page.getByLabelText(tr('dub.import_srt')).first().upload(cues);
  await expect.element(button('Cue')).toBeVisible();
  // The warning was about the recognised lines. Once the cue has replaced them it has to go, even
  // though the pointer still holds it open.
  await expect.element(notice).not.toBeInTheDocument();
});

test('subtitles bring a film in anew that was cancelled before it was ready, and are not lost on the way', async () => {
  // Used up in order by the import into the new job: the first try fails, the retry succeeds.
  const answers = [{ status: 500, body: { detail: 'Not now' } }, { body: { segments: [line('1', 'Cue')], stats: {} } }];
  const made = await show(
    { phase: 'idle', filename: 'https://film.invalid/1' },
    {
      'POST /dub/import-srt/film': { status: 404, body: { detail: 'Dub not found' } },
      'POST /dub/ingest-url': { body: { job_id: 'anew', task_id: 'task' } },
      'GET /tasks/stream/task': report({ type: 'ready' }),
      'POST /dub/import-srt/anew': () => answers.shift()!,
    },
  );
  await page
    .getByLabelText(tr('dub.import_srt'))
    .first()
    .upload(new File(['1'], 'Good.srt'));
  await button(tr('common.retry')).click();
  await expect.element(button('Cue')).toBeVisible();
  // The retry repeats the import alone. A second ingest would fetch the film twice, and a
  // transcription would be wasted on lines that the subtitles replace.
  expect(made.filter((request) => /transcribe|ingest/.test(request))).toEqual(['POST /dub/ingest-url']);
});

const lines = [line('1', 'One'), line('2', 'Two', { speaker_id: 'Speaker 2' }), line('3', 'Three')];
const segments = () => dubSession.getState().segments;

test('ticked lines change together, in one step', async () => {
  await show({ segments: lines });
  for (const number of [1, 3])
    await page.getByRole('checkbox', { name: `${tr('modelSettings.select')} ${number}` }).click();
  const choose = async (menu: string, item: string) => {
    await button(menu).click();
    await page.getByRole('menuitem', { name: item }).click();
  };
  await expect.element(button(joinFacts(['Speaker 2', tr('dub.default')]))).toBeVisible();
  await choose(tr('dub.set_speaker'), tr('dub.new_speaker'));
  await choose(tr('dub.set_voice'), tr('dub.clear_voice'));
  expect(segments().map((one) => one.profile_id)).toEqual(['auto:speaker_3', undefined, 'auto:speaker_3']);
  await choose(tr('dub.set_voice'), 'Ida');
  expect(segments().map((one) => [one.speaker_id, one.profile_id])).toEqual([
    ['Speaker 3', 'Ida'],
    ['Speaker 2', undefined],
    ['Speaker 3', 'Ida'],
  ]);
  await button(tr('dub.delete_selected')).click();
  expect(texts()).toEqual(['Two']);
  // The selection has to end with its lines, or its tools would go on working on ids that are
  // gone.
  await expect.element(button(tr('dub.clear_selection'))).not.toBeInTheDocument();
  await button(tr('segmentEditing.undo')).click();
  // A single undo brings both lines back, each in its old place.
  expect(texts()).toEqual(['One', 'Two', 'Three']);
});

test('a line’s options keep to their limits, and its times to the neighbours', async () => {
  await show({ segments: lines, duration: 16 });
  await button(joinFacts(['Speaker 2', tr('dub.default')])).click();
  const setting = (name: string) => page.getByRole('spinbutton', { name, exact: true });
  const time = (name: 'start' | 'end') => page.getByRole('textbox', { name: tr(`dubWorkspace.${name}`), exact: true });

  await setting(tr('clone.speed')).fill('2.5');
  // 2.5 is beyond the limit and isn't stored at all: the speed stays undefined instead of being
  // cut down to the largest allowed value.
  expect(segments()[1]?.speed).toBeUndefined();
  await setting(tr('clone.speed')).fill('1.5');
  await setting(tr('player.volume')).fill('0.5');
  expect(segments()[1]).toMatchObject({ speed: 1.5, gain: 0.5 });

  await time('end').fill('99');
  await userEvent.keyboard('{Enter}');
  expect(segments()[1]?.end).toBe(12);
  await expect.element(time('end')).toHaveValue('12.00');
  await time('start').fill('1');
  await userEvent.keyboard('{Escape}');
  // Escape drops what was typed, in the line as well as in the field.
  expect(segments()[1]?.start).toBe(8);
  await expect.element(time('start')).toHaveValue('8.00');
  // As the list shows it.
  await time('start').fill('0:08.5');
  // Each arrow moves the time by a hundredth: 8.50 goes up to 8.52, back down to 8.51, and Enter
  // stores it.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowDown}{Enter}');
  expect(segments()[1]).toMatchObject({ start: 8.51, end: 12 });
});

test('a deleted line hands the focus to its neighbour, and a text field keeps its own undo', async () => {
  await show({ segments: lines });
  const second = page.getByRole('group', { name: '0:08.0' });
  (await second.getByRole('button', { name: tr('common.delete') }).findElement()).focus();
  await userEvent.keyboard('{Enter}');
  expect(texts()).toEqual(['One', 'Three']);
  // The pressed button disappears with its row. The focus goes to the line that moved up into its
  // place.
  await expect.element(button('Three')).toHaveFocus();

  await page.getByText(tr('clone.production_overrides')).click();
  await page.getByRole('textbox', { name: tr('dub.style') }).fill('Calm');
  await userEvent.keyboard('{Control>}z{/Control}');
  // Had the shortcut reached the list, the deleted line "Two" would be back.
  expect(texts()).toEqual(['One', 'Three']);
});

test('while a step works it is followed and can be cancelled, and nothing can be changed', async () => {
  await show({
    segments: lines,
    phase: 'generating',
    event: { type: 'progress', current: 1, total: 4 },
    batchProgress: { current: 2, total: 3, language: 'German' },
  });
  // The languages come first, as 2 of 3, then the progress within the current one: 1 of 4 is 25%.
  const status = `2/3 · German · ${tr('dub_workflow.generating_dub')} 25%`;
  await expect.element(page.getByText(status)).toBeVisible();
  await expect.element(button(tr('common.cancel'))).toBeEnabled();
  // Of a double click on the button that stood there before.
  (await button(tr('common.cancel')).findElement()).dispatchEvent(
    new MouseEvent('click', { detail: 2, bubbles: true }),
  );
  expect(dubCancelling.getState()).toBe(false);
  for (const name of ['One', tr('segmentEditing.undo'), tr('segmentEditing.more')])
    await expect.element(button(name).first()).toBeDisabled();

  // The step has ended here, but the backend hasn't said yet that it stopped.
  dubCancelling.setState(true, true);
  dubSession.setState({ phase: 'editing', batchProgress: undefined });
  await expect.element(button(tr('common.cancel'))).toBeDisabled();
  await expect.element(button('One')).toBeDisabled();
  dubCancelling.setState(false, true);
  await expect.element(button('One')).toBeEnabled();
});

test('another file takes the place of an interrupted job only once it is chosen, and after a question', async () => {
  const requests = await show(
    { segments: lines, recovery: 'generating' },
    { 'POST /dub/upload': { status: 502, body: {} } },
  );
  const change = button(tr('dub.change_file'));
  await change.click();
  // Pressing the button alone must not cost anything, since the file chooser can still be closed
  // without a choice.
  expect(texts()).toHaveLength(3);
  const chooser = page.getByLabelText(tr('settings.audio_tools_choose_file'));
  await chooser.upload(new File(['film'], 'Other.mp4'));
  const question = page.getByRole('dialog');
  await expect.element(question).toHaveTextContent(tr('dub.remove_interrupted_confirm'));
  expect(texts()).toHaveLength(3);
  await question.getByRole('button', { name: tr('dub.change_file') }).click();
  // The new file takes over the session before the upload has succeeded: the answer is a 502, yet
  // the old lines are gone and the name is the new one.
  await expect.poll(() => dubSession.getState()).toMatchObject({ filename: 'Other.mp4', segments: [], phase: 'idle' });
  expect(requests).toContain('POST /dub/upload');
});

test('a step that was cut off is offered again or let go of, with the model that it lacked', async () => {
  // Installed but not the one in use, so the page can offer to switch to it without a download.
  const model = { repo_id: 'Systran/faster-whisper-base', label: 'Whisper base', role: 'ASR', installed: true };
  const session = { recovery: 'transcribing', asrModelMissing: { type: 'error' }, phase: 'idle' } as const;
  const requests = await show(session, {
    'GET /models': { body: { models: [model] } },
    'POST /engines/select': { body: { active: 'faster-whisper' } },
    'GET /dub/transcribe-stream/film': { body: 'data: {"type":"done"}\n\n' },
  });
  await button(tr('asr_missing.use', { label: model.label })).click();
  // One press does both: it selects the engine and then starts the recognition that was cut off.
  await expect.poll(() => requests).toContain('GET /dub/transcribe-stream/film');
});

test('where no model can write down the film, an agent can be asked for one', async () => {
  bridgeDouble();
  await show(
    { recovery: 'transcribing', asrModelMissing: { type: 'error' }, phase: 'idle' },
    { 'GET /models': { body: { models: [] } } },
  );
  const asked = vi.fn<(event: Event) => void>();
  // Listens before the click, because an event sent earlier would be missed. With once the
  // listener removes itself and doesn't reach into later tests.
  window.addEventListener(REPAIR_AGENT_OPEN_EVENT, asked, { once: true });
  await button(tr('repairAgent.fix')).click();
  // The report is free text, so only its beginning and the mention of the job are held fast.
  const report = expect.stringMatching(/^ACTION_REQUEST: .*Dubbing job/);
  expect(asked.mock.calls[0]![0]).toMatchObject({ detail: { report, autoFix: true } });
});

test('lines that are only a draft are called that, until somebody has taken note of it', async () => {
  // The rough flag on the final event is what makes the page call these lines a draft.
  const final = { type: 'final', segments: [line('1', 'the harbour')], source_lang: 'en', rough: true };
  await show(
    { phase: 'idle', recovery: 'transcribing' },
    { 'GET /dub/transcribe-stream/film': report(final, { type: 'done' }) },
  );
  await button(tr('common.retry')).click();
  const notice = page.getByText('a rough draft');
  await expect.element(notice).toBeVisible();
  await button(tr('common.dismiss')).click();
  await expect.element(notice).not.toBeInTheDocument();
});

test('a failure names the silent line and leads there', async () => {
  const event = { type: 'error', error_code: 'dub_speech_missing', segment_id: '3' };
  await show({ segments: lines, error: 'A line is silent.', event });
  await button(tr('batch.seg', { current: 3, total: 3 })).click();
  await expect.element(page.getByRole('group', { name: '0:12.0' })).toHaveAttribute('aria-current', 'true');
  await button(tr('dub.dismiss_error')).click();
  await expect.element(page.getByText('A line is silent.')).not.toBeInTheDocument();
});

test('a dub is checked by ear, and one changed line is spoken by itself or anew', async () => {
  const prints = { es: { 1: 'a', 2: 'b', 3: 'c' } };
  const asked: unknown[] = [];
  const requests = await show(
    { segments: lines, phase: 'done', tracks: ['es'], fingerprintsByLang: prints, inputType: 'audio' },
    {
      'POST /tools/incremental': { body: { stale: ['2'], fresh: ['1', '3'] } },
      'POST /dub/qc/film': { body: { segments: [{ seg_id: '2', flagged: true }], flagged_count: 1, total: 3 } },
      'POST /dub/preview-segment/film': async (request) => {
        asked.push(await request.json());
        return { status: 500, body: { detail: 'No voice' } };
      },
    },
  );
  await expect.element(button(tr('dub.regen_changed', { count: 1 }))).toBeVisible();
  // An export would have their old speech.
  await page.getByText(tr('exportModal.export_options')).click();
  // The same offer now stands twice, on the page and beside the export options.
  await expect.poll(() => button(tr('dub.regen_changed', { count: 1 })).elements()).toHaveLength(2);
  await button(tr('dub.verify')).click();
  await expect.element(page.getByText(tr('dub.qc_result', { flagged: 1, total: 3 }))).toBeVisible();
  expect(requests).toContain('POST /dub/qc/film?lang=es');
  expect(shownLines().map((one) => one.qc_flagged)).toEqual([undefined, true, undefined]);

  // A row shows its tools to whoever is at its line.
  await button('Two').click();
  await page
    .getByRole('group')
    .getByRole('button', { name: tr('dub.live_preview') })
    .click();
  await expect.element(page.getByText(tr('tts_errors.error_prefix', { message: 'No voice' })).first()).toBeVisible();
  expect(asked).toEqual([expect.objectContaining({ segment_id: '2', text: 'Two', language: 'es', duration: 3 })]);

  // The dub is older than its lines also where they were worked on since, or opened from a project.
  dubSession.setState({ phase: 'editing' });
  await expect.element(button(tr('dub.regen_changed', { count: 1 })).first()).toBeVisible();
});

test('whoever exports several languages is told which lines have changed in one that does not show, and has them spoken', async () => {
  const asked: unknown[] = [];
  const prints = { es: { 1: 'a' }, fr: { 1: 'b' } };
  await show(
    { segments: lines, phase: 'done', tracks: ['es', 'fr'], fingerprintsByLang: prints, inputType: 'video' },
    {
      'GET /engines': { body: { tts: { active: 'e', backends: [{ id: 'e', available: true }] } } },
      'POST /tools/incremental': async (request) => {
        const { lang } = (await request.json()) as { lang: string };
        return { body: lang === 'fr' ? { stale: ['2'], fresh: ['1', '3'] } : { stale: [], fresh: ['1', '2', '3'] } };
      },
      'POST /dub/generate/film': async (request) => {
        asked.push(await request.json());
        return { status: 500, body: {} };
      },
    },
  );
  await page.getByText(tr('exportModal.export_options')).click();
  await expect.element(page.getByText(joinFacts(['French', tr('dub.segments_changed', { count: 1 })]))).toBeVisible();
  await button(tr('dub.regen_changed', { count: 1 })).click();
  await expect
    .poll(() => asked)
    .toEqual([expect.objectContaining({ language: 'French', language_code: 'fr', regen_only: ['2'] })]);
});

test('a dub says that it is up to date only while the backend does, and asks again once it can', async () => {
  // Read anew at each request, so the test can change the backend's mind while the page is open.
  let answer: object = { body: { stale: [], fresh: ['1', '2', '3'] } };
  const prints = { es: { 1: 'a', 2: 'b', 3: 'c' } };
  await show(
    { segments: lines, phase: 'done', tracks: ['es'], fingerprintsByLang: prints },
    { 'POST /tools/incremental': () => answer },
  );
  const upToDate = page.getByText(tr('dub.all_up_to_date', { count: 3 }));
  await expect.element(upToDate).toBeVisible();
  answer = { status: 502 };
  window.dispatchEvent(new Event('offline'));
  // The edit makes the earlier answer out of date, and the 502 gives no new one. Not knowing must
  // not be shown as "up to date".
  typeDubSegment('2', 'Dos', 'es');
  await expect.element(upToDate).not.toBeInTheDocument();
  answer = { body: { stale: ['2'], fresh: ['1', '3'] } };
  window.dispatchEvent(new Event('online'));
  await expect.element(button(tr('dub.regen_changed', { count: 1 }))).toBeVisible();
});

test.each([
  ['nobody has translated', lines],
  [
    'is translated but for two lines',
    [line('1', 'Uno', { text_original: 'One', translations: { es: 'Uno' } }), ...lines.slice(1)],
  ],
])('a film that %s is spoken in its own words only after a question', async (_, segments) => {
  const requests = await show(
    { segments, sourceLang: 'en' },
    {
      'GET /engines': { body: { tts: { active: 'e', backends: [{ id: 'e', available: true }] } } },
      'POST /dub/generate/film': { status: 500, body: {} },
    },
  );
  const generate = button(tr('dub.generate_dub'));
  await generate.click();
  const question = page.getByRole('dialog');
  // Compared by identity to tell the cases apart: the shared list has 3 untranslated lines, the
  // other has 2, as its first line carries a Spanish translation.
  await expect
    .element(question)
    .toHaveTextContent(tr('dub.untranslated_confirm', { count: segments === lines ? 3 : 2, language: 'Spanish' }));
  // Nothing may be sent while the question is still open.
  expect(requests).not.toContain('POST /dub/generate/film');
  await question.getByRole('button', { name: tr('dub.generate_dub') }).click();
  await expect.poll(() => requests).toContain('POST /dub/generate/film');
});

test('showing another of the languages asks nothing of the translator, and locks nothing', async () => {
  const french = { lang: 'French', code: 'fr' };
  const engines = [{ id: 'argos', display_name: 'Argos', category: 'offline', installed: true }];
  const packs = 'POST /engines/translation/argos/packs/status';
  const requests = await show(
    { segments: lines, multiTargets: [french] },
    { 'GET /engines/translation': { body: { active: 'argos', engines } }, [packs]: { body: { pairs: [] } } },
  );
  const translate = button(tr('dub.translate_all'));
  await expect.element(translate).toBeEnabled();
  switchEditingLanguage(french);
  await expect.element(translate).toBeEnabled();
  // French was among the targets from the start, so the first check covered it. Asking again on
  // each switch would lock the translate button for a moment.
  expect(requests.filter((request) => request === packs)).toHaveLength(1);
});

test('a language that the translator lacks is named, and can be added for who has its translation', async () => {
  const engines = [
    { id: 'nllb', display_name: 'NLLB', category: 'offline', installed: true, reach: { en: ['es', 'fr'], fr: ['de'] } },
  ];
  const multiTargets = [
    { lang: 'German', code: 'de' },
    { lang: 'French', code: 'fr' },
  ];
  await show(
    { segments: lines, sourceLang: 'en', multiTargets },
    { 'GET /engines/translation': { body: { active: 'nllb', engines } } },
  );
  await expect
    .element(page.getByText(tr('dub.translator_lacks', { engine: 'NLLB', languages: 'German' })))
    .toBeVisible();
  await expect.element(button(tr('dub.generate_dub_multi', { count: 2 }))).toBeVisible();
  await page.getByRole('button', { name: tr('dub.manage_languages') }).click();
  await page.getByRole('combobox', { name: tr('dub.manage_languages') }).fill('Italian');
  // Italian is out of the translator's reach too, but stays open to choice, since a translation
  // can also come from elsewhere.
  await expect.element(page.getByRole('option', { name: 'Italian' })).toBeEnabled();
});

test('an upright film leaves room for the settings of its dub', async () => {
  await show({ segments: lines });
  const panel = await page.getByRole('complementary', { name: tr('dubWorkspace.title') }).findElement();
  // The player may come later than its panel, so it is waited for before it is measured.
  await expect.poll(() => panel.querySelector('video')).not.toBeNull();
  const film = panel.querySelector('video')!;
  // Forces the upright shape by style, so no upright clip is needed. Unlimited, a film in 9 / 16
  // would be much taller than the panel is wide and push the settings out.
  film.style.aspectRatio = '9 / 16';
  expect(film.clientHeight).toBeGreaterThan(0);
  expect(film.clientHeight).toBeLessThan(panel.clientHeight * 0.7);
});

test('a dub becomes a story, after a question where one is open', async () => {
  replaceLongform('stories', { importText: 'My own story' });
  const story = () => longformSession.getState().drafts.stories;
  // Sets the session by hand instead of through show, because this test needs a second page to
  // arrive at and the router to check it.
  dubSession.setState({ ...initial, jobId: 'film', phase: 'editing', segments: linesIn(lines) }, true);
  answerRequests({ 'GET /profiles': { body: [] } });
  const { router } = await showStudio({ pages: { '/dub': DubPage, '/stories': () => <h2>Stories</h2> } });
  const make = () => button(tr('dubWorkspace.createStory'));
  await make().click();
  await button(tr('common.cancel')).click();
  // Cancelling the question must leave the open story as it was.
  expect(story().importText).toBe('My own story');

  // While a longform job is active the button is locked, and its description says why, for those
  // who can't see the reason on the page.
  longformSession.setState({ active: 'audiobook' });
  await expect.element(make()).toBeDisabled();
  await expect.element(make()).toHaveAccessibleDescription(tr('dubWorkspace.storyBusy'));
  longformSession.setState({ active: null });

  await make().click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: tr('dubWorkspace.createStory') })
    .click();
  await expect.element(page.getByRole('heading', { name: 'Stories' })).toBeVisible();
  expect(router.state.location.pathname).toBe('/stories');
  expect(story().lines.map(({ character, text }) => [character, text])).toEqual([
    ['speaker-1', 'One'],
    ['speaker-2', 'Two'],
    ['speaker-1', 'Three'],
  ]);
});

test('between two long steps the next one is offered, until that is put away', async () => {
  // A translated line whose speech is too long for its slot. The same line serves the translation
  // step and, later, the timing check.
  const tooLong = { translations: { es: 'Uno' }, fit_status: { status: 'overflows' } };
  await show({ segments: [line('1', 'One')] });
  // Found by the words its titles share, so the same locator follows the banner from step to step.
  const banner = page.getByRole('status').filter({ hasText: /is ready/ });
  await expect.element(banner).toHaveTextContent(tr('checkpoint.asr_title'));
  await expect.element(button(tr('checkpoint.asr_cta'))).toBeDisabled();
  // Lines without any text leave nothing to translate, so subtitles are offered instead.
  dubSession.setState({ segments: linesIn([line('1', ''), line('2', '')]) });
  const wordless = page.getByRole('status').filter({ hasText: tr('checkpoint.wordless', { count: 2 }) });
  await expect.element(wordless.getByRole('button', { name: tr('dub.import_srt') })).toBeEnabled();
  dubSession.setState({ segments: linesIn([line('1', 'Uno', tooLong)]) });
  await expect.element(banner).toHaveTextContent(tr('checkpoint.translate_title'));
  dubSession.setState({ segments: linesIn([line('1', 'Uno', tooLong), line('2', 'Two')]) });
  // One of two lines still lacks its translation. The step isn't finished, so the count is named
  // and going on isn't offered.
  await expect.element(page.getByText(tr('checkpoint.untranslated', { count: 1 }))).toBeVisible();
  await expect.element(button(tr('checkpoint.translate_cta'))).not.toBeInTheDocument();
  dubSession.setState({ segments: linesIn([line('1', 'Uno', tooLong)]) });
  dubSession.setState({ phase: 'generating' });
  await expect.element(button(tr('checkpoint.translate_cta'))).toBeDisabled();
  dubSession.setState({ phase: 'editing' });
  // Putting it away holds for this step. The banner comes back below, when the dub is done and
  // there is something new to say.
  await button(tr('checkpoint.dismiss_title')).click();
  await expect.element(banner).not.toBeInTheDocument();
  dubSession.setState({ phase: 'done', tracks: ['es'] });
  // The count of 1 is the line marked as overflowing.
  await expect.element(banner).toHaveTextContent(tr('checkpoint.timing_review', { count: 1 }));
  // The dub of another language says nothing about this one.
  dubSession.setState({ tracks: ['fr'] });
  await expect.element(banner).not.toBeInTheDocument();
  dubSession.setState({ tracks: ['es'] });
  // The dub exists now, so the offer to make it must not return along with the banner.
  await expect.element(button(tr('checkpoint.translate_cta'))).not.toBeInTheDocument();
  // The banner's export button has to work from another tab as well, and bring the export choices
  // into view.
  await page.getByRole('tab', { name: tr('projects.title') }).click();
  await banner.getByRole('button', { name: tr('exportModal.export') }).click();
  await expect.element(page.getByRole('radio', { name: 'SRT' })).toBeVisible();
});
