/*
 * Feeds the API client with prepared answers and checks the error that callers get: one readable
 * text, a status, and the licence event where terms are missing. Failures without any answer are
 * told apart as well: a silent backend, a cancelled request and a file that can't be read any
 * more. The rest covers the language header and the addresses of sounds.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { i18n, tr } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { fetchAddress } from '#page/lib/api/client.ts';
import { audioMp3Url, profileAudioUrl } from '#page/lib/api/sound-addresses.ts';
import { MODEL_LICENCE_REQUIRED_EVENT } from '#page/lib/models/model-licence.ts';
import { UNREACHABLE_HEADER } from '#shared/utils/unreachable-header.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const licence = { code: 'model_licence_required', models: [{ repo_id: 'a/b', fingerprint: 'f' }] };
/**
 * This header marks an answer as the backend's own, which a proxy in between would not set.
 */
const ours = { 'x-kestrane-backend': '1' };
const html = '<html>Bad gateway</html>';

/**
 * Several rows differ in one detail. The same 502 page is a proxy's without our header, but is
 * shown as it stands with it. A 404 means an unknown route if "Not Found" is its whole body; one
 * more field makes it a missing thing. A detail that is no text is shown as JSON. "constructor" is
 * a name that plain objects inherit, so looking up the class must not find it, and the trimmed
 * error text is used instead.
 */
const refusals: [what: string, answer: Answer, text: string][] = [
  ['a plain refusal', { status: 400, body: { detail: 'Text is empty' } }, 'Text is empty'],
  ['a proxy’s page', { status: 502, body: html }, tr('tts_errors.proxy_gateway_error', { status: 502 })],
  ['the backend’s own page', { status: 502, body: html, headers: ours }, html],
  [
    'the host’s answer for a backend that ended',
    { status: 503, body: { detail: 'Backend unreachable: socket hang up' } },
    tr('tts_errors.backend_unreachable'),
  ],
  ['an empty gateway answer', { status: 502, body: '' }, 'HTTP 502'],
  [
    'an unknown route',
    { status: 404, body: { detail: 'Not Found' } },
    tr('tts_errors.route_not_found', { route: '/api/x' }),
  ],
  ['a missing thing', { status: 404, body: { detail: 'Not Found', id: 1 } }, 'Not Found'],
  ['a list of faults', { status: 422, body: { detail: [{ loc: ['text'] }] } }, '[{"loc":["text"]}]'],
  ['licence terms', { status: 403, body: { detail: licence } }, tr('modelLicense.requiredError')],
  ['a diagnosed failure', { status: 500, body: { docs_topic: 'DISK_FULL' } }, tr('tts_errors.disk_full')],
  ['a diagnosed detail', { status: 500, body: { detail: { docs_topic: 'DISK_FULL' } } }, tr('tts_errors.disk_full')],
  ['a made-up class', { status: 500, body: { docs_topic: 'constructor', error: ' Broken ' } }, 'Broken'],
  [
    'a voice without the language',
    { status: 400, body: { detail: { code: 'profile_language_rejected', language: 'Thai' } } },
    tr('tts_errors.profile_language_rejected', { language: 'Thai' }),
  ],
];

test.each(refusals)('%s becomes one readable text', async (_what, answer, text) => {
  answerRequests({ 'GET /x': answer });
  // The rejection is turned into a value. Should the request succeed by mistake, the value is no
  // ApiError and the next check fails.
  const error = await fetchAddress('/x').catch((caught: unknown) => caught);
  expect(error).toBeInstanceOf(ApiError);
  expect(error).toMatchObject({ detail: text, message: text, status: answer.status });
});

test('the backend hears in which language to answer', async () => {
  const heard: unknown[] = [];
  answerRequests({
    'GET /x': ({ headers }) => {
      heard.push(headers.get('accept-language'));
      return {};
    },
  });
  // English comes last so that the tests below go on in it.
  for (const language of ['de', 'en']) {
    await i18n.changeLanguage(language);
    await fetchAddress('/x');
  }
  expect(heard).toEqual(['de', 'en']);
});

test('a request that needs accepted terms opens the licence dialog once', async () => {
  const opened = vi.fn();
  addEventListener(MODEL_LICENCE_REQUIRED_EVENT, opened);
  answerRequests({ 'GET /x': { status: 403, body: { detail: licence } } });
  await expect(fetchAddress('/x')).rejects.toThrow();
  removeEventListener(MODEL_LICENCE_REQUIRED_EVENT, opened);
  expect(opened).toHaveBeenCalledOnce();
});

test('no connection is explained, a cancel stays a cancel', async () => {
  answerRequests({
    'GET /down': () => Promise.reject(new TypeError('Failed to fetch')),
    'GET /gone': { status: 503, headers: { [UNREACHABLE_HEADER]: '1' }, body: { detail: 'Backend unreachable: x' } },
  });
  // Both count as no answer and get status 0. The header decides for the second: the 503 in the
  // table above, which lacks it, keeps its status.
  for (const path of ['/down', '/gone'])
    await expect(fetchAddress(path)).rejects.toMatchObject({ status: 0, detail: tr('tts_errors.backend_unreachable') });
  // The signal is aborted before the request starts. Callers recognise a cancel by its name, so it
  // must not be wrapped in an ApiError.
  await expect(fetchAddress('/x', { signal: AbortSignal.abort() })).rejects.toMatchObject({ name: 'AbortError' });
});

test('a file that has gone since it was chosen is not taken for a silent backend', async () => {
  // The network error is the same in every case here, so reading the files is what tells a lost
  // one from a silent backend.
  answerRequests({ 'POST /x': () => Promise.reject(new TypeError('Failed to fetch')) });
  const there = new File(['sound'], 'there.wav');
  const gone = new File(['sound'], 'gone.wav');
  const unreadable = { arrayBuffer: () => Promise.reject(new DOMException('', 'NotFoundError')) };
  // The file object itself looks intact, with name and size; just reading a slice of it fails, so
  // the client has to try that.
  gone.slice = () => unreadable as unknown as Blob;
  // A text field is added to each form, as the search for lost files must pass over entries that
  // are no files.
  const form = (...files: File[]) => {
    const data = new FormData();
    for (const file of [...files, 'text']) data.append('part', file);
    return data;
  };
  const send = (body: BodyInit) => fetchAddress('/x', { method: 'POST', body });
  for (const body of [there, form(there)])
    await expect(send(body)).rejects.toMatchObject({ detail: tr('tts_errors.backend_unreachable') });
  // In the form the lost file follows a readable one, so looking at the first file would not be
  // enough.
  for (const body of [gone, form(there, gone)])
    await expect(send(body)).rejects.toMatchObject({ detail: tr('tts_errors.file_lost') });
});

test('addresses of sounds', () => {
  expect(audioMp3Url('0123abcd.wav')).toBe('/api/audio/0123abcd.mp3');
  // A name in capitals doesn't fit the expected pattern and gets no address.
  expect(audioMp3Url('0123ABCD.wav')).toBeUndefined();
  expect(profileAudioUrl('a b')).toBe('/api/profiles/a%20b/audio');
  // A path of the backend's own is kept with its query and put under /api; an address on another
  // site is dropped for the default one.
  expect(profileAudioUrl('a', '/profiles/a/audio?v=2')).toBe('/api/profiles/a/audio?v=2');
  expect(profileAudioUrl('a', 'https://elsewhere/x')).toBe('/api/profiles/a/audio');
});
