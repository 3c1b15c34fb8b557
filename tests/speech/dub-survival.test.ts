import { clipsOf, hear, type Line, order, upload } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { type Speech, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

/** Reads a stream until something is told that ends the service. */
async function killAt(speech: Speech, path: string, moment: (heard: string) => boolean) {
  const answer = await speech.fetch(path);
  const reader = answer.body!.getReader();
  let heard = '';
  while (!moment(heard)) heard += new TextDecoder().decode((await reader.read()).value);
  speech.process.kill('SIGKILL');
  await speech.ended;
}

test('preparing, transcribing and speaking go on where the end of the service cut them off', async () => {
  let speech = await startSpeech();
  const { dataDir } = speech;
  const { film } = await makeFilm(speech, [
    ['Ada', 'Good morning. Did you sleep well?'],
    ['Bruno', 'Not at all, the rain was far too loud.'],
    ['Ada', 'Then let us stay here for another day.'],
  ]);
  const { job_id: id, task_id: preparing } = await upload(speech, film);
  await killAt(speech, `/tasks/stream/${preparing}`, (heard) => heard.includes('extract_done'));

  speech = await startSpeech({ dataDir });
  expect((await speech.fetch(`/jobs/${preparing}`)).status).toBe(200);
  expect((await hear(speech, `/tasks/stream/${preparing}`)).at(-1)).toMatchObject({ type: 'ready' });
  await killAt(speech, `/dub/transcribe-stream/${id}`, () => true);

  speech = await startSpeech({ dataDir });
  const told = await hear(speech, `/dub/transcribe-stream/${id}`);
  const lines = told.find(({ type }) => type === 'final')!['segments'] as Line[];
  expect(lines.map(({ speaker_id }) => speaker_id)).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);

  const spoken = lines.map((line) => ({ ...line, profile_id: 'auto:speaker_1' }));
  const task = await order(speech, id, spoken);
  await killAt(speech, `/tasks/stream/${task}`, (heard) => heard.includes('"current":2'));
  speech = await startSpeech({ dataDir });
  const before = await clipsOf(speech, id);
  expect(before.size).toBeGreaterThanOrEqual(2);
  expect((await hear(speech, `/tasks/stream/${task}`)).at(-1)).toMatchObject({ type: 'done', tracks: ['es'] });
  const after = await clipsOf(speech, id);
  expect(after.size).toBe(3);
  const kept = [...before].filter(([name, sound]) => after.get(name)?.equals(sound));
  expect(kept.length).toBeGreaterThanOrEqual(2);
  expect((await speech.fetch(`/jobs/generate-7-${id}`)).status).toBe(404);
}, 120_000);

test('a saved dub is there again after a restart, as it was last saved', async () => {
  let speech = await startSpeech();
  const project = { name: 'Film', video_path: 'film.mp4', audio_path: null, duration: 3, state: { dubSegments: [] } };
  const { id } = (await (await speech.post('/projects', project)).json()) as { id: string };
  await speech.post(`/projects/${id}`, { ...project, name: 'Film 2', state: { dubLang: 'Spanish' } }, 'PUT');
  await speech.stop();
  speech = await startSpeech({ dataDir: speech.dataDir });
  expect(await speech.json('/projects')).toEqual([expect.objectContaining({ id, name: 'Film 2' })]);
  expect(await speech.json(`/projects/${id}`)).toMatchObject({ video_path: 'film.mp4', state: { dubLang: 'Spanish' } });
  await speech.fetch(`/projects/${id}`, { method: 'DELETE' });
  expect((await speech.fetch(`/projects/${id}`)).status).toBe(404);
});
