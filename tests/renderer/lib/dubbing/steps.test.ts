/*
 * Runs the steps of a dub, from taking in a film to rendering speech, against a table of canned
 * answers and checks the session that each one leaves. A step sends a request and, if it is a long
 * one, follows a stream of reports until that says how it ended. The outcome decides between
 * phase, error and recovery: a failure is told and over, while a stream that ends without a result
 * leaves a way back to the job. Cancelling, resuming and undoing are tried on the same session,
 * which is opened afresh before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dubSession, patch } from '#page/lib/dubbing/dub-session.ts';
import { initial, type DubSession } from '#page/lib/dubbing/session-fields.ts';
import { generateDub } from '#page/lib/dubbing/steps/generate.ts';
import { cleanupDubSegments, importDubSubtitles, mirrorDubSourceDelivery } from '#page/lib/dubbing/steps/in-place.ts';
import { ingestDubUrl, uploadDub } from '#page/lib/dubbing/steps/intake.ts';
import { DUB_REPLACED } from '#page/lib/dubbing/steps/run.ts';
import { cancelDub, discardDubRecovery, removeDubSource, resumeDub } from '#page/lib/dubbing/steps/stop.ts';
import { translateDub } from '#page/lib/dubbing/steps/translate.ts';
import { redoDubEdit, undoDubEdit } from '#page/lib/dubbing/edit-history.ts';
import { linesOf, noAnswer, quietAfter, report } from '#tests/support/page/dub-backend.ts';
import { openDub, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

const two = linesOf('one', 'two');
beforeEach(() => openDub(two));
afterEach(() => vi.unstubAllGlobals());

const session = () => dubSession.getState();
const texts = () => shownLines().map(({ text }) => text);
const film = new File(['film'], 'Harbour.mp4', { type: 'video/mp4' });
const job = { body: { job_id: 'job', task_id: 'task' } };
const transcript = {
  type: 'final',
  segments: [{ start: 0, end: 1, text: 'Hello', speaker_id: 'Speaker 1' }],
  cast_sources: { 'Speaker 1': { clip: 1 } },
  source_lang: 'en',
};
/**
 * The three answers that lead from a file to lines: the upload gives the ids, the task stream
 * reports the preparation, and the job stream delivers the transcript. Tests replace single
 * entries to make one stage fail or fall silent.
 */
const intake = {
  'POST /dub/upload': job,
  'GET /tasks/stream/task': report({ type: 'extract', percent: 5, duration: 90 }, { type: 'ready' }),
  'GET /dub/transcribe-stream/job': report(transcript, { type: 'done' }),
};

test('a film becomes lines, spoken by their own speakers, and what somebody has chosen before stays', async () => {
  openDub(two, {
    target: 'German',
    speed: 1.2,
    sourceLanguage: 'en',
    numSpeakers: 2,
    exportOptions: { format: 'srt' },
  });
  let sent = new FormData();
  const upload = async (request: Request) => {
    sent = await request.formData();
    return job;
  };
  const lines = intake['GET /dub/transcribe-stream/job'];
  // The answer sits under an address with the query, so the transcription only succeeds if the
  // chosen number of speakers is sent along.
  answerRequests({ ...intake, 'POST /dub/upload': upload, 'GET /dub/transcribe-stream/job?num_speakers=2': lines });
  await uploadDub(new File(['sound'], 'Talk.MP3'));
  // The type of the input is found from the file name, whatever its case, as this file has no MIME
  // type.
  expect(Object.fromEntries(sent)).toMatchObject({
    input_type: 'audio',
    source_lang: 'en',
    video: { name: 'Talk.MP3' },
  });
  expect(session()).toMatchObject({
    phase: 'editing',
    duration: 90,
    sourceLang: 'en',
    taskId: null,
    recovery: null,
    target: 'German',
    speed: 1.2,
    segments: [{ id: '0', source: 'Hello', profile_id: 'auto:speaker_1' }],
  });
  // Choices for the export belonged to the tracks of the former dub; target and speed are settings
  // and stay.
  expect(session().exportOptions).toEqual({});
});

test('a link brings its own captions, and is listened to where they are of no use', async () => {
  // The report names the captions that came with the download, which makes the step ask for them
  // before it listens to the film.
  const prepared = report({ type: 'download', youtube_subs: ['en'] }, { type: 'ready' });
  const table = { ...intake, 'POST /dub/ingest-url': job, 'GET /tasks/stream/task': prepared };
  const captions = { segments: [{ id: 7, start: 0, end: 1, text: 'Caption' }], source_lang: 'en', caption_lang: 'en' };
  answerRequests({ ...table, 'POST /dub/use-downloaded-captions/job': { body: captions } });
  await ingestDubUrl(' https://video.test/a ', null, true);
  expect(session()).toMatchObject({ filename: 'https://video.test/a', phase: 'editing', segments: [{ id: '7' }] });

  // An answer without segments isn't an error: the step goes on to the transcription, whose
  // 'Hello' becomes the line.
  answerRequests({ ...table, 'POST /dub/use-downloaded-captions/job': { body: { segments: [] } } });
  await ingestDubUrl('https://video.test/b', null, true);
  expect(texts()).toEqual(['Hello']);
  // A link with the file scheme starts nothing, so the session still has the link before it.
  await ingestDubUrl('file:///etc/passwd');
  expect(session().filename).toBe('https://video.test/b');
});

const broken = { type: 'error', stage: 'Listening', reason: 'No memory' };

// A report with no events is a stream that closed without telling the outcome. The job may still
// be running then, so a recovery stays; after a reported error there is nothing to return to. The
// missing model is the exception, since the transcription can be tried again once there is one.
test.each<[what: string, table: Parameters<typeof answerRequests>[0], left: Partial<DubSession>]>([
  ['an empty file', {}, { inputIssue: 'empty' }],
  ['a refused upload', { 'POST /dub/upload': { status: 500, body: { detail: 'Full' } } }, { error: 'Full' }],
  ['a preparation out of sight', { 'GET /tasks/stream/task': report() }, { recovery: 'preparing', taskId: 'task' }],
  [
    'a failed preparation',
    { 'GET /tasks/stream/task': report(broken) },
    { error: 'Listening: No memory', taskId: null },
  ],
  ['a transcription out of sight', { 'GET /dub/transcribe-stream/job': report() }, { recovery: 'transcribing' }],
  [
    'a film without a word',
    { 'GET /dub/transcribe-stream/job': report({ type: 'final', segments: [] }, { type: 'done' }) },
    { error: 'No speech was found in this file.' },
  ],
  [
    'no model to listen with',
    { 'GET /dub/transcribe-stream/job': report({ type: 'error', error: 'asr_model_missing' }) },
    { recovery: 'transcribing', asrModelMissing: { type: 'error', error: 'asr_model_missing' } },
  ],
])('%s leaves the session ready for what comes next', async (what, table, left) => {
  const made = answerRequests({ ...intake, ...table });
  await uploadDub(what === 'an empty file' ? new File([], 'Empty.mp4') : film);
  const { phase, recovery, error, inputIssue, asrModelMissing } = session();
  // Fields that a case doesn't name have to be at rest, so leftovers show up. Error and task id
  // are left out here, because further cases set them without saying so.
  expect({ phase, recovery, inputIssue, asrModelMissing }).toEqual({
    phase: 'idle',
    recovery: null,
    inputIssue: null,
    asrModelMissing: null,
    ...Object.fromEntries(Object.entries(left).filter(([field]) => field !== 'error' && field !== 'taskId')),
  });
  expect(session()).toMatchObject(left);
  // An empty file is turned down before anything is sent. The missing model has a field of its own
  // instead of an error text.
  if (left.inputIssue) expect(made).toEqual([]);
  else expect(Boolean(error)).toBe(!asrModelMissing);
});

// As with intake, only a render whose stream ends without a result keeps its task and a recovery.
// A cancellation counts as an error here because this window didn't ask for it, and one with the
// reason 'replaced' gets its own message.
test.each<[what: string, table: Parameters<typeof answerRequests>[0], left: Partial<DubSession>]>([
  [
    'a refused translation',
    {
      'POST /dub/translate': { status: 422, body: { code: 'unsupported_translation_language', languages: ['Kabyle'] } },
    },
    { error: expect.stringContaining('Kabyle') as string, recovery: null },
  ],
  ['a refused render', { 'POST /dub/generate/job': { status: 500, body: { detail: 'Full' } } }, { error: 'Full' }],
  ['a render out of sight', { 'GET /tasks/stream/task': report() }, { recovery: 'generating', taskId: 'task' }],
  [
    'a render that failed',
    { 'GET /tasks/stream/task': report(broken) },
    { recovery: null, failure: { reason: 'No memory' } },
  ],
  [
    'a render that was stopped elsewhere',
    { 'GET /tasks/stream/task': report({ type: 'cancelled' }) },
    { error: 'Cancelled' },
  ],
  [
    'a render whose place another one took',
    { 'GET /tasks/stream/task': report({ type: 'cancelled', reason: 'replaced' }) },
    { error: DUB_REPLACED, recovery: null },
  ],
])('%s leaves the lines as they were, and is told', async (what, table, left) => {
  // The glossary has to be answered as well, or a step could fail for want of it and not for the
  // reason under test.
  const render = { 'POST /dub/generate/job': { body: { task_id: 'task' } }, 'GET /glossary/job': { body: [] } };
  answerRequests({ ...render, ...table });
  const complete = what.includes('translation') ? translateDub('es', 'nllb') : generateDub('Spanish', 'es');
  expect(await complete).toBe('failed');
  expect(session()).toMatchObject({ phase: 'editing', ...left });
  // A failed step must not leave half of its work in the lines.
  expect(shownLines()).toEqual(two);
  expect(session().error).toBeTruthy();
});

const spoken = { type: 'done', tracks: ['es'], sync_scores: [1, 1] };
/**
 * For each step: how to start it, the request it opens with, the stream it then reports on, and
 * the recovery that remains if it can't be stopped. The last two are null for steps whose result
 * comes in the answer itself.
 */
const steps: Record<
  string,
  [start: () => Promise<unknown>, request: string, stream: string | null, left: string | null]
> = {
  preparation: [() => uploadDub(film), 'POST /dub/upload', 'GET /tasks/stream/task', 'preparing'],
  transcription: [() => uploadDub(film), 'POST /dub/upload', 'GET /dub/transcribe-stream/job', 'transcribing'],
  translation: [() => translateDub('es', 'nllb'), 'POST /dub/translate', null, null],
  generation: [() => generateDub('Spanish', 'es'), 'POST /dub/generate/job', 'GET /tasks/stream/task', 'generating'],
  'subtitle import': [() => importDubSubtitles(film), 'POST /dub/import-srt/job', null, null],
  'clean-up': [() => cleanupDubSegments(), 'POST /dub/cleanup-segments/job', null, null],
};

test.each(Object.entries(steps))('%s can be cancelled while it is asked for and while it reports', async (_, step) => {
  const [start, request, stream, interrupted] = step;
  const table = {
    ...intake,
    'GET /glossary/job': { body: [] },
    'POST /dub/generate/job': { body: { task_id: 'task' } },
    'POST /dub/abort/job': { body: {} },
    'POST /tasks/cancel/task': { status: 404, body: { detail: 'No such task' } },
  };
  // Silences the request in one round and the stream in the next. Steps without a stream have one
  // round only.
  for (const silent of [request, stream].filter((line) => line !== null)) {
    openDub(two);
    const answer = silent === stream ? quietAfter({ type: 'extract', percent: 1 }) : noAnswer;
    const made = answerRequests({ ...table, [silent]: answer });
    // Isn't awaited yet, as the silenced answer never comes and only cancelling can end the step.
    const ended = start();
    // Cancelling sooner would test a step that hasn't sent anything.
    await expect.poll(() => made).toContain(silent);
    // Two cancellations at once share one request to the backend, as the count of aborts below
    // shows.
    await Promise.all([cancelDub(), cancelDub(), ended]);
    expect(session()).toMatchObject({ recovery: null, taskId: null, error: null });
    expect(['idle', 'editing']).toContain(session().phase);
    expect(made.filter((line) => line.startsWith('POST /dub/abort/'))).toHaveLength(1);
  }

  // Without a stream there is no job that could go on unseen, and so nothing to resume.
  if (!stream) return;
  // A backend that doesn't say that it has stopped may go on: the way back to it stays.
  openDub(two);
  const made = answerRequests({
    ...table,
    [stream]: quietAfter({ type: 'extract' }),
    'POST /dub/abort/job': { status: 500, body: {} },
  });
  const ended = start();
  await expect.poll(() => made).toContain(stream);
  await Promise.all([cancelDub(), ended]);
  expect(session()).toMatchObject({ recovery: interrupted, error: 'DUB_STOP_FAILED' });
  // The source has to stay while a job that wasn't stopped may still be using it.
  expect(await removeDubSource()).toBe(false);

  const goesOn = { ...table, 'GET /jobs/task': { body: {} } };
  // A resumed generation needs a stream that ends in tracks. The other two go on with the intake
  // answers, so a resumed preparation runs through the transcription as well and ends in
  // 'editing'.
  answerRequests(interrupted === 'generating' ? { ...goesOn, 'GET /tasks/stream/task': report(spoken) } : goesOn);
  await resumeDub();
  expect(session()).toMatchObject({
    recovery: null,
    error: null,
    phase: interrupted === 'generating' ? 'done' : 'editing',
  });
});

test('an interrupted job that the backend has forgotten is let go, and one out of reach can be', async () => {
  openDub(two, { recovery: 'generating', taskId: 'task', exportOptions: { burn: true }, quality: 'cinematic' });
  answerRequests({ 'GET /jobs/task': { status: 404, body: { detail: 'No such job' } } });
  // A new film may not push aside a dub whose job waits to be taken up; the old job id shows that
  // it didn't.
  await uploadDub(film);
  expect(session().jobId).toBe('job');
  await resumeDub();
  // A 404 is a definite answer: the job is gone, so the recovery goes too and the backend's words
  // are shown as the error.
  expect(session()).toMatchObject({ recovery: null, taskId: null, phase: 'editing', error: 'No such job' });

  openDub(two, { recovery: 'transcribing', exportOptions: { burn: true }, quality: 'cinematic' });
  // Giving up an unfinished transcription clears the session, lines included, but keeps the
  // choices for export and quality. Nothing is asked of the backend, so it also works when that is
  // out of reach.
  discardDubRecovery();
  expect(session()).toEqual({ ...initial, exportOptions: { burn: true }, quality: 'cinematic' });
});

test('work on the lines that are there can be undone and keeps a finished dub finished', async () => {
  const subtitles = { segments: [{ start: 0, end: 2, text: 'Cue' }], stats: { imported: 1 }, source_lang: 'fr' };
  const dub: Partial<DubSession> = { phase: 'done', tracks: ['es'], fingerprintsByLang: { es: { l0: 'a' } } };
  const lines = linesOf('one', 'um', 'two');
  openDub(lines, dub);
  const made = answerRequests({
    'POST /dub/cleanup-segments/job': { body: { segments: linesOf('one', 'two') } },
    'POST /dub/import-srt/job': { body: { segments: [], stats: {} } },
  });
  // The result is the number of lines that were removed: three went in and two came back.
  expect(await cleanupDubSegments()).toBe(1);
  expect(session().phase).toBe('done');
  undoDubEdit();
  expect(texts()).toEqual(['one', 'um', 'two']);

  // A file without cues changes nothing, and the error names it so that the user knows which one
  // was meant.
  await importDubSubtitles(new File(['?'], 'Empty.srt'));
  expect(session().error).toContain('Empty.srt');
  expect(texts()).toEqual(['one', 'um', 'two']);
  // Opened again with its finished state, so that the next undo can be checked for bringing all of
  // it back.
  openDub(lines, dub);
  answerRequests({ 'POST /dub/import-srt/job': { body: subtitles } });
  await importDubSubtitles(new File(['1'], 'Good.srt'));
  // Imported lines replace the old ones, so the speech made from those no longer fits and the
  // tracks are emptied.
  expect(session()).toMatchObject({
    segments: [{ id: '0' }],
    subtitleImport: { file: 'Good.srt', stats: { imported: 1 } },
    phase: 'editing',
    tracks: [],
    sourceLang: 'fr',
  });
  undoDubEdit();
  expect(texts()).toEqual(['one', 'um', 'two']);
  // The import is one step for undo: the lines, the finished phase, the tracks and the
  // fingerprints return together.
  expect(session()).toMatchObject({ ...dub, subtitleImport: undefined });
  redoDubEdit();
  expect(session()).toMatchObject({ phase: 'editing', tracks: [], subtitleImport: { file: 'Good.srt' } });

  // Speech that was made of the subtitles has taken the place of the dub.
  patch({ phase: 'done', tracks: ['es'], rendersByLang: { es: 'task' }, fingerprintsByLang: { es: { 0: 'b' } } });
  undoDubEdit();
  expect(texts()).toEqual(['one', 'um', 'two']);
  // The lines go back, but the fingerprints must keep describing the speech that exists now. The
  // old ones would make lines look up to date although their speech has been replaced.
  expect(session().fingerprintsByLang).toEqual({ es: { 0: 'b' } });
  // This list belongs to the first table of answers: one clean-up and one empty import. Undoing
  // the clean-up sent nothing.
  expect(made).toHaveLength(2);
});

test('the delivery of the source is copied only where nobody has written another', async () => {
  const segments = linesOf('one', 'two', 'three').map((line, index) =>
    index === 0 ? { ...line, direction: 'sad' } : line,
  );
  openDub(segments);
  // One row for each way: l0 was measured but has a direction of its own, l1 gets its value
  // trimmed, and l2 wasn't measured. That makes two measured and one applied.
  const rows = [
    { id: 'l0', direction: 'loud', measured: true },
    { id: 'l1', direction: ' calm ', measured: true },
    { id: 'l2', direction: 'fast', measured: false },
  ];
  answerRequests({ 'POST /dub/prosody-mirror/job': { body: { segments: rows, source: 'voice' } } });
  expect(await mirrorDubSourceDelivery()).toEqual({ applied: 1, measured: 2, source: 'voice' });
  expect(session().segments.map(({ direction }) => direction)).toEqual(['sad', 'calm', undefined]);
});
