/*
 * Drives a running speech service over HTTP through its batch queue. Films go in through one
 * helper, get their actions through another, and are followed by polling the lists by status until
 * the expected state shows. Two of the tests kill the process and start it again on the same data
 * directory, so the queue they find afterwards has come from disk. The third puts a scripted
 * language model behind the translator to choose which request fails.
 */
import type { BatchJob } from '#shared/wire/batch.ts';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { makeFilm } from '#tests/support/film.ts';
import { probe } from '#tests/support/recording.ts';
import { formOf, type Speech, startSpeech } from '#tests/support/speech.ts';
import { startWayStation } from '#tests/support/way-station.ts';
import { expect, test, vi } from 'vitest';

const listed = (speech: Speech, status: string) => speech.json<BatchJob[]>(`/batch/jobs?status=${status}&limit=100`);

/**
 * Wraps the film in a new File, so that one recording can be queued under several names, and gives
 * the id that the later requests need.
 */
async function enqueue(speech: Speech, film: File, name: string, langs = 'es,fr', voice_id = '') {
  const video = new File([film], name);
  const answer = await speech.post('/batch/enqueue', formOf({ video, langs, voice_id, preserve_bg: 'true' }));
  expect(answer.ok, name).toBe(true);
  return ((await answer.json()) as { id: string }).id;
}

const act = (speech: Speech, id: string, action: string) => speech.post(`/batch/jobs/${id}/${action}`, {});
const waiting = { timeout: 100_000, interval: 200 };

test('of several films one fails and one is cancelled, the service ends in the middle, and the rest is dubbed', async () => {
  let speech = await startSpeech();
  const { dataDir } = speech;
  const { film } = await makeFilm(speech, [['Ada', 'Good morning. Did you sleep well?']]);
  const first = await enqueue(speech, film, 'first.mp4');
  await vi.waitFor(async () => expect(await listed(speech, 'active')).toMatchObject([{ status: 'running' }]), waiting);
  expect((await act(speech, first, 'cancel')).ok).toBe(true);
  expect(await listed(speech, 'retryable')).toMatchObject([{ id: first, status: 'cancelled' }]);
  // The job counts as cancelled before it may be retried: the status is there at once, while
  // retry_ready has to be polled for.
  await vi.waitFor(
    async () => expect(await listed(speech, 'retryable')).toMatchObject([{ retry_ready: true }]),
    waiting,
  );
  expect((await act(speech, first, 'retry')).ok).toBe(true);

  const broken = await enqueue(speech, new File(['no film'], 'x'), 'broken.mp4');
  const unwanted = await enqueue(speech, film, 'unwanted.mp4');
  const last = await enqueue(speech, film, 'last.mkv', 'es,de');
  // Reads the variable speech at each call, so after the restart below the same helper asks the
  // new process and not the one that was killed.
  const ids = async (status: string) => (await listed(speech, status)).map(({ id }) => id);
  expect(await ids('active')).toEqual([first, broken, unwanted, last]);
  expect((await act(speech, unwanted, 'cancel')).ok).toBe(true);
  expect((await speech.fetch(`/batch/jobs/${last}`, { method: 'DELETE' })).status).toBe(409);

  // Spanish is finished and French is still owed at this point, so the kill lands between two
  // languages of one film.
  await vi.waitFor(async () => expect((await listed(speech, 'active'))[0]?.outputs).toHaveProperty('es'), waiting);
  speech.process.kill('SIGKILL');
  await speech.ended;
  const order = JSON.parse(readFileSync(join(dataDir, 'dub_jobs', `batch-${first}`, 'order.json'), 'utf8')) as object;
  expect(order, 'everybody keeps their own voice').toMatchObject({ lines: [{ profile_id: 'auto:speaker_1' }] });
  speech = await startSpeech({ dataDir });
  expect(await ids('active')).toEqual([first, broken, last]);
  await vi.waitFor(async () => expect(await ids('active')).toEqual([]), waiting);

  // Nothing can be installed that knows German: without it the film is finished.
  expect(await listed(speech, 'retryable')).toMatchObject([
    { id: last, status: 'failed', unreachable_langs: ['de'], setup_required: null },
    { id: unwanted },
    { id: broken },
  ]);
  expect((await act(speech, last, 'retry?without=de')).ok).toBe(true);
  // There is no polling here: dropping the one language that can't be had leaves nothing to dub,
  // so the job has to be done by the time the retry has answered.
  expect(await ids('done')).toEqual([last, first]);
  const ended = await listed(speech, 'retryable');
  expect(ended.map(({ id, status, docs_topic }) => [id, status, docs_topic])).toEqual([
    [unwanted, 'cancelled', undefined],
    [broken, 'failed', 'INVALID_MEDIA_FILE'],
  ]);
  for (const [id, lang] of [
    [first, 'es'],
    [first, 'fr'],
    [last, 'es'],
  ]) {
    const dub = Buffer.from(await (await speech.fetch(`/batch/download/${id}/${lang}`)).arrayBuffer());
    const { streams } = await probe(dub);
    expect(streams.map(({ codec_name }) => codec_name)).toEqual(['h264', 'aac']);
  }
  expect((await speech.fetch(`/batch/jobs/${first}`, { method: 'DELETE' })).ok).toBe(true);
  expect(existsSync(join(dataDir, 'batch', first))).toBe(false);
}, 300_000);

test('a film that breaks the service down again and again lets the next one go on, as does one without its voice', async () => {
  let speech = await startSpeech();
  const { dataDir } = speech;
  const { film } = await makeFilm(speech, [['Ada', 'Good morning.']]);
  const design = formOf({ name: 'Mara', kind: 'design', instruct: 'female', seed: '7', language: 'English' });
  const { id: mara } = (await (await speech.post('/profiles', design)).json()) as { id: string };
  const deadly = await enqueue(speech, film, 'deadly.mp4');
  const mute = await enqueue(speech, film, 'mute.mp4', 'es', mara);
  await speech.fetch(`/profiles/${mara}`, { method: 'DELETE' });
  // Each round waits until the film is running again before the kill, so that the breakdown counts
  // against this job. After the third restart it is given up, and the next one gets its turn.
  for (let time = 0; time < 3; time++) {
    await vi.waitFor(
      async () => expect((await listed(speech, 'active'))[0]).toMatchObject({ id: deadly, status: 'running' }),
      waiting,
    );
    expect(await speech.json('/health')).toMatchObject({ unattended_work: true });
    speech.process.kill('SIGKILL');
    await speech.ended;
    speech = await startSpeech({ dataDir });
  }
  await vi.waitFor(async () => expect(await listed(speech, 'active')).toEqual([]), waiting);
  expect(await speech.json('/health')).toMatchObject({ unattended_work: false });
  expect(await listed(speech, 'retryable')).toMatchObject([
    { id: mute, status: 'failed', voice_gone: true, retry_ready: true },
    { id: deadly, status: 'failed', error: expect.stringContaining('broke down 3 times') as string },
  ]);
  // A plain retry would need the deleted voice again and is refused with 422; with voice_id in the
  // query the job goes back into the queue.
  expect((await act(speech, mute, 'retry')).status).toBe(422);
  expect((await act(speech, mute, 'retry?voice_id=')).ok).toBe(true);
  expect(await listed(speech, 'active')).toMatchObject([{ id: mute }]);
}, 300_000);

test('a film whose translator gives up in the middle has failed, instead of being half silent', async () => {
  const speech = await startSpeech();
  const talk = Array.from({ length: 21 }, (_, at) => ['Ada', `Number ${at} is here.`] as [string, string]);
  const { film } = await makeFilm(speech, talk);
  let asked = 0;
  let good = 0;
  let refusals = 2;
  const server = await startWayStation(({ body }) => {
    // The first request only asks whether it is there. That it takes no more for a moment costs nothing.
    if (asked === 1 && refusals-- > 0) return { status: 429 };
    // Only the request whose number equals good is answered, and the count moves on either way.
    // With good at 1, the requests numbered 1, 2 and 3 get an answer, 500 and 500; with good at 2
    // they get 500, an answer and 500.
    if (asked++ !== good) return { status: 500 };
    // The lines to translate are JSON inside a JSON string, so their quotes arrive escaped and the
    // pattern has to match the backslashes too.
    const ids = [...body.matchAll(/\\"id\\":\\"(\d+)/g)].map(([, id]) => id);
    return {
      json: { choices: [{ message: { content: JSON.stringify(ids.map((id) => ({ id, text: 'Aquí está.' }))) } }] },
    };
  });
  const provider = '/api/settings/llm-providers/local-server';
  await speech.post(provider, { base_url: `${server.url}/v1`, model: 'small' }, 'PUT');
  await speech.post(`${provider}/connect`, {});
  await speech.post('/engines/translation/select', { engine_id: 'openai' });
  // It never answers for the last lines, or for the first ones.
  for (good of [1, 2]) {
    asked = 1;
    const id = await enqueue(speech, film, `${good}.mp4`, 'es');
    await vi.waitFor(async () => expect(await listed(speech, 'active')).toEqual([]), waiting);
    const failed = { id, error: 'The language model has failed', outputs: {} };
    expect(await listed(speech, 'retryable')).toContainEqual(expect.objectContaining(failed));
    // From 1 to 4 makes three counted requests in either pass. The two 429 replies return before
    // the count goes up, so they don't show here.
    expect(asked).toBe(4);
  }
});
