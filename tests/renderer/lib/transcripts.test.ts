/*
 * Checks how finished transcripts are worded and exported, and how one transcription job runs from
 * the readiness request through the upload to a saved entry, a toast or an error. Requests are
 * answered by doubles, so each test decides what the backend says and reads the outcome from the
 * returned word, the job's state, the stored history and the toasts. The job, the toast spy and
 * localStorage are shared by the tests, which is why a hook resets part of them after each one.
 * Within a test the order of the steps matters, because later expectations count calls made
 * earlier.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { i18n } from '#page/i18n/index.ts';
import { useNews } from '#page/lib/announce.ts';
import { formatBreadcrumbs } from '#page/lib/diagnostics/breadcrumbs.ts';
import { loadTranscriptions } from '#page/lib/dictation/transcription-history.ts';
import { waitingSpeech } from '#page/lib/recording/waiting-sounds.ts';
import { toastManager } from '#page/lib/toast.ts';
import { exportTranscripts } from '#page/lib/transcripts/export-transcripts.ts';
import {
  formatTranscriptExport,
  preferredTranscript,
  segTimeRange,
  speakerTranscript,
} from '#page/lib/transcripts/transcript-text.ts';
import {
  cancelTranscription,
  saveUnsaved,
  setTranscriptionsViewing,
  startTranscription,
  transcriptionJob,
} from '#page/lib/transcripts/transcription-job.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { noAnswer } from '#tests/support/page/dub-backend.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

const file = new File(['sound'], 'interview.mp3');
const ready = { body: { ready: true } };
/**
 * The spy lets the real toast through and records each call. One spy serves the whole file, so its
 * calls have to be cleared between tests, or counts such as toHaveBeenCalledOnce would include
 * older toasts.
 */
const told = vi.spyOn(toastManager, 'add');

afterEach(() => {
  vi.unstubAllGlobals();
  told.mockClear();
  localStorage.removeItem('kstr_transcriptions');
  setTranscriptionsViewing(false);
});

test('the words of a transcript: cleaned up where they were, and by speaker', () => {
  // A refined text of nothing but spaces counts as missing, and the raw text then comes back with
  // its own spaces untouched.
  expect(preferredTranscript({ text: ' as said ', refined_text: ' ' })).toBe(' as said ');
  const segments = [
    { start: 0, end: 1, text: 'Who is', speaker: 'Ann' },
    { start: 1, end: 2, text: ' there? ', speaker: 'Ann' },
    { start: 2, end: 3, text: ' ' },
    { start: 3, end: 4, text: 'A fox.' },
    { start: 4, end: 5, text: 'It left.' },
  ];
  // Neighbouring segments of one speaker become one line, trimmed and joined by a single space.
  // The blank third segment leaves no trace, and the last two, which have no speaker, share a line
  // without a label.
  expect(speakerTranscript({ segments })).toBe('Ann: Who is there?\nA fox. It left.');
  // From the third segment on nobody is named, so there is no transcript by speaker at all: null,
  // not unlabelled text.
  expect(speakerTranscript({ segments: segments.slice(2) })).toBeNull();
  const said = (speaker: string, text: string) => ({ start: 0, end: 1, text, speaker });
  const interview = [
    said('Eve', 'She left.'),
    said('Ann', ''),
    said('Eve', 'On'),
    said('Eve', ''),
    said('Eve', 'foot.'),
  ];
  // Ann's empty segment gets no line of its own but still ends Eve's first one. Eve's own empty
  // segment does not split "On foot.".
  expect(speakerTranscript({ segments: interview })).toBe('Eve: She left.\nEve: On foot.');
  // Times are rounded to one decimal, so 5.44 reads 5.4. Without a start the end stands alone, and
  // without both the range is empty.
  expect([{ start: 3, end: 5.44 }, { end: 2 }, {}].map(segTimeRange)).toEqual(['3.0s – 5.4s', '2.0s', '']);

  const whole = { language: 'en', timestamp: 'never', text: 'raw', refined_text: 'Clean.', segments };
  // "never" is no date, so the brackets stay empty, as they do for a missing timestamp or
  // language. The refined text replaces the raw one, and the lines by speaker follow where there
  // are any.
  expect(formatTranscriptExport([whole, { text: 'Hello.' }])).toBe(
    '[] (en)\nClean.\n\nAnn: Who is there?\nA fox. It left.\n\n---\n\n[] ()\nHello.\n',
  );
});

test('an exported transcript has its date in the language of the studio, whichever the browser speaks', async () => {
  // Registered before the language changes, so English comes back even if the expectation fails.
  // Later tests compare English messages.
  onTestFinished(() => void i18n.changeLanguage('en'));
  await i18n.changeLanguage('de');
  // The month may be written 3 or 03, as locale data differ on the leading zero.
  expect(formatTranscriptExport([{ timestamp: '2027-03-15T14:05:09', text: 'Hallo.' }])).toMatch(
    /^\[15\.0?3\.2027, 14:05:09\]/,
  );
});

test('an exported transcript is led to where it was saved; a closed dialog needs no answer', async () => {
  const path = '/home/mara/talk.txt';
  const revealPath = vi.fn(() => Promise.resolve());
  bridgeDouble({ files: { saveData: () => Promise.resolve({ canceled: false, path }), revealPath } });
  answerRequests({});
  await exportTranscripts([{ text: 'Hello.' }]);
  const [notice] = told.mock.lastCall!;
  expect(notice.title).toContain(path);
  bridgeDouble({ files: { saveData: () => Promise.resolve({ canceled: true }) } });
  await exportTranscripts([{ text: 'Hello.' }]);
  // One call in total: it comes from the first export, so the cancelled one added no toast.
  expect(told).toHaveBeenCalledOnce();
});

test('a file is written down as the mode says, one at a time', async () => {
  const forms: Record<string, unknown>[] = [];
  const answers = {
    'GET /dictation/readiness': ready,
    'GET /api/settings/dictation-refinement': { body: { auto: true } },
    'POST /transcribe': async (request: Request) => {
      // The file and its name are set aside, which leaves the plain fields that depend on the mode
      // and the settings.
      const { audio: _, name: __, ...fields } = Object.fromEntries(await request.formData());
      forms.push(fields);
      // The form is pushed before this is read, so the first answer carries false and the second
      // one the missing speaker engine.
      return { body: { text: 'Hello.', diarization_error: forms.length > 1 && 'No engine' } };
    },
  };
  answerRequests(answers);
  // Not awaited, so that the next call meets a running job. It is turned away as busy and leaves
  // no form behind: two are counted at the end, one for each saved job.
  const first = startTranscription(file, 'fast', { diarize: true });
  expect(await startTranscription(new File([], 'other'), 'accurate')).toBe('busy');
  expect(await first).toBe('saved');
  expect(transcriptionJob.getState()).toMatchObject({ running: false, file, savedId: loadTranscriptions()[0]!.id });
  expect(told).toHaveBeenLastCalledWith(expect.objectContaining({ type: 'success', description: 'interview.mp3' }));

  // The refinement setting now fails to load. The job goes on all the same and asks for no
  // refinement.
  answerRequests({ ...answers, 'GET /api/settings/dictation-refinement': { status: 500 } });
  setTranscriptionsViewing(true);
  told.mockClear();
  const { result: news } = await renderHook(useNews);
  expect(await startTranscription(file, 'accurate', { diarize: true })).toBe('saved');
  // Both jobs asked for speakers, but the fast form has no diarize field. The refine field follows
  // the setting: true where it was read, false where the request failed.
  expect(forms).toEqual([
    { mode: 'fast', refine: 'true' },
    { mode: 'accurate', diarize: 'true', refine: 'false' },
  ]);
  // The page itself shows the text, and it is read out: only the missing speakers are told of.
  await expect.poll(() => news.current.text).toBe('The transcript is ready');
  expect(told.mock.calls.map(([{ type }]) => type)).toEqual(['warning']);
});

test('a job that is cancelled, fails or lacks its model saves nothing and says so', async () => {
  const requests = answerRequests({ 'GET /dictation/readiness': { body: { ready: false } } });
  expect(await startTranscription(file, 'fast')).toBe('not-ready');
  // The readiness answer ends the job before any of the file is uploaded.
  expect(requests).toEqual(['GET /dictation/readiness']);

  const sent = answerRequests({ 'GET /dictation/readiness': ready, 'POST /transcribe': noAnswer });
  const cancelled = startTranscription(file, 'fast');
  // Cancelling waits until the upload has been requested, so that a request under way is broken
  // off and not a job still asking for readiness.
  await expect.poll(() => sent).toContain('POST /transcribe');
  cancelTranscription();
  expect(await cancelled).toBe('cancelled');
  expect(transcriptionJob.getState().error).toBeNull();
  expect(formatBreadcrumbs()).toMatch(/transcribe:fast:cancel$/);
  // Nothing was cleared since the test began, so this covers the job without its model as well as
  // the cancelled one.
  expect(told).not.toHaveBeenCalled();

  const damaged = { detail: 'The file is damaged', docs_topic: 'INVALID_MEDIA_FILE' };
  answerRequests({ 'GET /dictation/readiness': ready, 'POST /transcribe': { status: 422, body: damaged } });
  expect(await startTranscription(file, 'fast')).toBe('failed');
  expect(transcriptionJob.getState()).toMatchObject({ file, error: { topic: 'INVALID_MEDIA_FILE' } });
  expect(told).toHaveBeenLastCalledWith(
    expect.objectContaining({ type: 'error', description: expect.stringContaining('damaged') }),
  );

  const gone = new File(['sound'], 'gone.mp3');
  // Reading any part of this file fails, as it would after the file was deleted. The upload fails
  // with a general network error too, yet the toast has to name the file as the cause.
  gone.slice = () => ({ arrayBuffer: () => Promise.reject(new Error('No such file')) }) as unknown as Blob;
  answerRequests({
    'GET /dictation/readiness': ready,
    'POST /transcribe': () => Promise.reject(new TypeError('Failed to fetch')),
  });
  expect(await startTranscription(gone, 'fast')).toBe('failed');
  expect(told).toHaveBeenLastCalledWith(
    expect.objectContaining({ title: expect.stringContaining('no longer be read') }),
  );

  // An answer without words counts as a failure even with status 200. The same answer marked rough
  // gives other guidance below and sets wordless.
  const unknown = { text: '', segments: [{ start: 0, end: 2, text: '' }], model_silent: true };
  answerRequests({ 'GET /dictation/readiness': ready, 'POST /transcribe': { body: unknown } });
  expect(await startTranscription(file, 'fast')).toBe('failed');
  expect(transcriptionJob.getState()).toMatchObject({
    file,
    error: { guidance: expect.stringContaining('make words') },
  });
  answerRequests({
    'GET /dictation/readiness': ready,
    'POST /transcribe': { body: { ...unknown, rough: true } },
  });
  expect(await startTranscription(file, 'fast')).toBe('failed');
  expect(transcriptionJob.getState()).toMatchObject({
    file,
    error: { wordless: true, guidance: expect.stringContaining('clear English') },
  });
  // Five jobs ended without a text by now, and none of them left an entry in the history.
  expect(loadTranscriptions()).toEqual([]);
});

test('a finished text outlives a full storage, and is saved once there is room', async () => {
  answerRequests({ 'GET /dictation/readiness': ready, 'POST /transcribe': { body: { text: 'Five hours of work.' } } });
  // Replacing the method on the prototype makes writes to localStorage fail the way a browser
  // reports a full storage.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  const recording = new File(['sound'], 'recording.wav');
  waitingSpeech.keep(recording);
  expect(await startTranscription(recording, 'fast')).toBe('failed');
  // Storage is still full, so this attempt must change nothing: the text stays among the unsaved
  // ones and the recording stays waiting.
  saveUnsaved();
  // A restart would take the text, but not what it was made from.
  expect(waitingSpeech.getAll()).toEqual([recording]);
  expect(transcriptionJob.getState().unsaved).toMatchObject([{ text: 'Five hours of work.' }]);
  full.mockRestore();
  saveUnsaved();
  // The recording is let go together with the unsaved text, once the text is really in the
  // history.
  expect([transcriptionJob.getState().unsaved, waitingSpeech.getAll()]).toEqual([[], []]);
  expect(loadTranscriptions()).toMatchObject([{ text: 'Five hours of work.' }]);
});
