/*
 * Checks that the work on a dub outlasts killed processes, restarts, damaged files and requests
 * that cross each other. Some tests end the service or one of its engines and start or ask again
 * on the same data folder, which is all that connects one run with the next. Others build the
 * classes for films, projects and mixing directly, with just as much of a service as they need.
 * Several change a stored file by hand, so that the answer shows whether it was read from the disk
 * or worked out anew.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DubProject } from '#shared/wire/projects.ts';
import { WHISPER_BASE } from '#shared/utils/models-and-engines.ts';
import { LEARNT } from '#speech/dubbing/cast-film.ts';
import { Dub, Dubs } from '#speech/dubbing/dubs.ts';
import { completeCast } from '#speech/dubbing/line-voices.ts';
import { layVoices } from '#speech/dubbing/mix.ts';
import { SOUND } from '#speech/dubbing/prepare.ts';
import { StretchedTime } from '#speech/dubbing/stretched-time.ts';
import { track } from '#speech/dubbing/track.ts';
import type { Service } from '#speech/service.ts';
import { formatOf, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { Projects } from '#speech/state/projects.ts';
import { Workshop } from '#speech/workshop.ts';
import { clipsOf, hear, type Line, order, takeIn, upload } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { processesWith } from '#tests/support/processes.ts';
import { type Speech, startSpeech } from '#tests/support/speech.ts';
import { layToyDiariser } from '#tests/support/toy-diariser.ts';
import { layToyModel, sayTones } from '#tests/support/toy-listeners.ts';
import * as v from 'valibot';
import { expect, onTestFinished, test } from 'vitest';

/** Reads a stream until something is told that ends the service. */
async function killAt(speech: Speech, path: string, moment: (heard: string) => boolean) {
  const answer = await speech.fetch(path);
  const reader = answer.body!.getReader();
  let heard = '';
  // The text is gathered over all pieces, because what is waited for may be split between two of
  // them.
  while (!moment(heard)) heard += new TextDecoder().decode((await reader.read()).value);
  // This signal cannot be caught, so the service gets no chance to save or tidy up. Waiting for
  // its end keeps two services from working in the same data folder.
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
  // The task id was given out by the service that was killed. The new one must know it from the
  // disk, and the same stream then leads on to the end of the preparing.
  expect((await speech.fetch(`/jobs/${preparing}`)).status).toBe(200);
  expect((await hear(speech, `/tasks/stream/${preparing}`)).at(-1)).toMatchObject({ type: 'ready' });
  // The moment is true at once, so the service dies as soon as the answer has begun, before any of
  // it is read.
  await killAt(speech, `/dub/transcribe-stream/${id}`, () => true);

  speech = await startSpeech({ dataDir });
  const told = await hear(speech, `/dub/transcribe-stream/${id}`);
  const lines = told.find(({ type }) => type === 'final')!['segments'] as Line[];
  expect(lines.map(({ speaker_id }) => speaker_id)).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);

  const spoken = lines.map((line) => ({ ...line, profile_id: 'auto:speaker_1' }));
  const task = await order(speech, id, spoken);
  // The kill comes when progress tells of the second of three lines, so some clips are finished
  // and the task is not.
  await killAt(speech, `/tasks/stream/${task}`, (heard) => heard.includes('"current":2'));
  speech = await startSpeech({ dataDir });
  const before = await clipsOf(speech, id);
  expect(before.size).toBeGreaterThanOrEqual(2);
  expect((await hear(speech, `/tasks/stream/${task}`)).at(-1)).toMatchObject({ type: 'done', tracks: ['es'] });
  const after = await clipsOf(speech, id);
  expect(after.size).toBe(3);
  // Clips are compared byte by byte under their names. One that was spoken again could differ, so
  // at least two equal ones show that finished work was taken over. The number is a lower bound
  // because the third clip may also have been done before the kill.
  const kept = [...before].filter(([name, sound]) => after.get(name)?.equals(sound));
  expect(kept.length).toBeGreaterThanOrEqual(2);
  expect((await speech.fetch(`/jobs/generate-7-${id}`)).status).toBe(404);
}, 120_000);

test('what was understood of a film is not listened to again, and a killed engine ends nothing', async () => {
  const speech = await startSpeech({ conditions: { listener: undefined } });
  await layToyModel(speech.dataDir, WHISPER_BASE);
  await layToyDiariser(speech.dataDir);
  // Nine rounds of four words and three pauses. The film has to be long enough to be heard in more
  // than one piece, since below only the first piece is kept.
  const said = Array.from(
    { length: 9 },
    () => ['one', 'two', 'three', 'four', undefined, undefined, undefined] as const,
  );
  const data = writeSamples(sayTones(said.flat()).samples, 16);
  const film = new File([wavFrame(formatOf(16, 16_000), data.length).header, data], 'film.wav');
  const { id, lines } = await takeIn(speech, film);
  const text = (all: readonly Line[]) => all.map((line) => line.text).join(' ');
  expect(text(lines)).toBe(Array(9).fill('one two three four').join(' '));
  const speakers = (all: readonly Line[]) => all.slice(0, 4).map((line) => line.speaker_id);
  expect(speakers(lines)).toEqual(['Speaker 1', 'Speaker 1', 'Speaker 2', 'Speaker 2']);

  const folder = join(speech.dataDir, 'dub_jobs', id);
  const heard = JSON.parse(await readFile(join(folder, 'heard.json'), 'utf8')) as { pieces: { lines: Line[] }[] };
  const [first] = heard.pieces;
  // The changed word marks what comes from the disk: if the first piece were listened to again, it
  // would be "one" once more. The other pieces are taken away, so there is still something left
  // for an engine to do.
  first!.lines[0]!.text = 'kept';
  await writeFile(join(folder, 'heard.json'), JSON.stringify({ ...heard, pieces: [first] }));
  const apart = await readFile(join(folder, 'speakers.json'), 'utf8');
  // Putting everybody under one number works in the same way. Two speakers in the new result would
  // mean that the voices had been told apart again.
  await writeFile(join(folder, 'speakers.json'), apart.replaceAll('"speaker":1', '"speaker":0'));
  // The finished transcript has to go, or it could answer the request without the two files
  // changed above.
  await rm(join(folder, 'transcript.json'));
  // Tests that run at the same time may have engines with the same model, so only the child of
  // this service is picked.
  const engines = processesWith(WHISPER_BASE).filter(({ parent }) => parent === speech.process.pid);
  expect(engines).toHaveLength(1);
  for (const { pid } of engines) process.kill(pid, 'SIGKILL');
  const again = (await hear(speech, `/dub/transcribe-stream/${id}`)).find(({ type }) => type === 'final');
  const linesAgain = again!['segments'] as Line[];
  // Only the first "one" is replaced, which is the word changed by hand. The rest matches the
  // earlier text although the engine was killed, so another one must have taken over.
  expect(text(linesAgain)).toBe(text(lines).replace('one', 'kept'));
  expect(speakers(linesAgain)).toEqual(Array(4).fill('Speaker 1'));
});

test('films go when there are too many, but none that is open, saved or was lately used', async () => {
  const dataDir = await mkdtemp(join(tmpdir(), 'ondrelle-films-'));
  onTestFinished(() => rm(dataDir, { recursive: true }));
  const folder = join(dataDir, 'dub_jobs');
  // The numbers are days since the last use. The times are set last, because writing into a folder
  // would make it look freshly used.
  for (const [name, days] of Object.entries({ saved: 9, open: 8, older: 7, old: 6, fresh: 1 })) {
    await mkdir(join(folder, name, 'clips'), { recursive: true });
    await writeFile(join(folder, name, 'dub.json'), '{}');
    await writeFile(join(folder, name, 'clips', 'a.wav'), Buffer.alloc(100_000));
    const used = new Date(Date.now() - days * 86_400_000);
    await utimes(join(folder, name), used, used);
  }
  // Five films of about 100,000 bytes exceed the 450,000 allowed, and four fit. The one to go is
  // the oldest that nothing protects: "saved" belongs to a project and "open" is in use, so it is
  // "older", and "old" may stay.
  const dubs = new Dubs(dataDir, { bytes: 450_000, days: 2 });
  const projects = new Projects(dataDir);
  await projects.save({ name: 'A', video_path: '', audio_path: null, duration: 1, state: { dubJobId: 'saved' } });
  dubs.require('open');
  await dubs.tidy(() => projects.films());
  expect((await readdir(folder)).toSorted()).toEqual(['fresh', 'old', 'open', 'saved']);
  // A damaged list names no project any more, and their files are still there.
  await writeFile(join(dataDir, 'dub_projects', 'projects.json'), '[{"id":');
  // With no bytes allowed, size spares nothing, and "old" goes too because six days are more than
  // two. "fresh" was used a day ago and stays.
  await new Dubs(dataDir, { bytes: 0, days: 2 }).tidy(() => new Projects(dataDir).films());
  expect((await readdir(folder)).toSorted()).toEqual(['fresh', 'open', 'saved']);
});

test('a saved dub is there again after a restart, as it was last saved', async () => {
  let speech = await startSpeech();
  const project = { name: 'Film', video_path: 'film.mp4', audio_path: null, duration: 3, state: { dubSegments: [] } };
  const { id } = (await (await speech.post('/projects', project)).json()) as { id: string };
  await speech.post(`/projects/${id}`, { ...project, name: 'Film 2', state: { dubLang: 'Spanish' } }, 'PUT');
  await speech.stop();
  speech = await startSpeech({ dataDir: speech.dataDir });
  expect(await speech.json('/projects')).toEqual([expect.objectContaining({ id, name: 'Film 2' })]);
  expect(await speech.json(`/projects/${id}`)).toMatchObject({ video_path: 'film.mp4', state: { dubLang: 'Spanish' } });
  // The file is damaged while the service runs. The name is no text and is taken from the list of
  // projects instead, the state falls back to an empty one, and the duration, which is fine, is
  // still used.
  await writeFile(join(speech.dataDir, 'dub_projects', `${id}.json`), '{"name": 7, "state": null, "duration": 3}');
  expect(await speech.json(`/projects/${id}`)).toMatchObject({ name: 'Film 2', state: {}, duration: 3 });
  await speech.fetch(`/projects/${id}`, { method: 'DELETE' });
  expect((await speech.fetch(`/projects/${id}`)).status).toBe(404);
});

test('a dub that was saved since is replaced only by who knows that, and a rename at the same moment takes nothing back', async () => {
  const speech = await startSpeech();
  const save = (path: string, body: Record<string, unknown>, method?: string) =>
    speech.post(`/projects${path}`, body, method);
  const created = (await (await save('', { name: 'Film', state: {} })).json()) as DubProject;
  const path = `/${created.id}`;
  const saved = await save(path, { ...created, state: { dubLang: 'Spanish' } }, 'PUT');
  // Both saves start from the same created project and carry its time of change. The first one
  // moved that time on, so the second is out of date and must not replace the Spanish state.
  expect((await save(path, { ...created, state: { dubLang: 'German' } }, 'PUT')).status).toBe(409);
  expect(await speech.json(`/projects${path}`)).toMatchObject({ state: { dubLang: 'Spanish' } });

  let { updated_at } = (await saved.json()) as DubProject;
  for (let round = 0; round < 30; round++) {
    const dub = { name: 'Film', state: { dubLang: `${round}` }, updated_at };
    const rename = () => save(path, { name: `Film ${round}` }, 'PATCH');
    const put = () => save(path, dub, 'PUT');
    // The order of sending alternates, so that either request gets a chance to be first. A rename
    // carries no time of change and must always hold. The save may be refused if the rename came
    // before it, but once accepted its state has to be there as well.
    const answers = await Promise.all(round % 2 ? [put(), rename()] : [rename(), put()]);
    const isRefused = answers.some(({ status }) => status === 409);
    const now = await speech.json<DubProject>(`/projects${path}`);
    expect(now).toMatchObject({ name: `Film ${round}` });
    if (!isRefused) expect(now.state).toEqual(dub.state);
    // Both requests may have changed the time, so the next round starts from what is stored now;
    // with an older value its save would be refused for the wrong reason.
    ({ updated_at } = now);
  }
});

test('a track that nobody waits for any more leaves nothing on the disk', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-track-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // Six hours of film make the mixing last long enough to be left in the middle. The worker is
  // loaded from the built output, so a build has to exist before this test runs.
  const dub = new Dub('film', folder, { name: 'A long film', seconds: 6 * 3600 });
  const leave = new AbortController();
  const workshop = new Workshop(join(import.meta.dirname, '../../dist/speech/worker.js'));
  const desk = { service: { workshop } as unknown as Service, dub, folder, signal: leave.signal };
  const laid = layVoices(desk, v.parse(track, { code: 'es', lines: [] }), new StretchedTime([]));
  // The promise can be rejected before the test awaits it, which Node would report as unhandled.
  // This handler prevents that, and the later expectation still sees the rejection.
  laid.catch(() => {});
  // Leaving before anything was written would prove nothing, so the test first waits for a file to
  // appear. The check at the end also polls, as the removal may finish after the rejection.
  await expect.poll(() => readdir(folder)).not.toEqual([]);
  leave.abort(new Error('Left'));
  await expect(laid).rejects.toThrow('Left');
  await expect.poll(() => readdir(folder)).toEqual([]);
});

test('people whose voices two requests learn at the same moment are both known by their lines afterwards', async () => {
  const dataDir = await mkdtemp(join(tmpdir(), 'ondrelle-cast-'));
  onTestFinished(() => rm(dataDir, { recursive: true }));
  const dub = await new Dubs(dataDir).create('film', { name: '' }, ({ pathOf }) => writeFile(pathOf(SOUND), ''));
  const service = { workshop: { run: async () => 'voice' } } as unknown as Service;
  const lines = ['auto:ann', 'auto:bo'].map((profile_id, start) => ({ profile_id, start, end: start + 1 }));
  await Promise.all(lines.map((line) => completeCast(service, dub, [line], new AbortController().signal)));
  expect(Object.keys(dub.read(LEARNT)!)).toEqual(lines.map((line) => line.profile_id));
});
