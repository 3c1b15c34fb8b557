/*
 * Checks how recordings become text: who speaks and when, what comes out without a model, and how
 * work goes on after a cancel. The sound is a film made by the service, a recorded sample, or
 * tones that a toy model hears as words. It is sent as a form, and the answer is compared with
 * what is known to be in it. Tests that set `listener` to undefined depend on the model files in
 * the data folder; without any, there is at best a rough draft.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DICTATION_SCRIPTS } from '#shared/utils/dictation-scripts.ts';
import { WHISPER_BASE } from '#shared/utils/models-and-engines.ts';
import { formatOf, readWav, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { makeFilm } from '#tests/support/film.ts';
import { savedAs } from '#tests/support/recording.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { layToyModel, sayTones } from '#tests/support/toy-listeners.ts';

/**
 * The part of an answer that the tests read. Times are in seconds from the start of the recording,
 * and speakers are optional because they are asked for separately with `diarize`.
 */
interface Transcript {
  text: string;
  speakers?: string[];
  segments: { start: number; end: number; text: string; speaker?: string }[];
}

/**
 * Ada speaks again after Bruno, so a voice must be recognised when it returns: two speakers, but
 * three turns.
 */
const TALK: [who: string, text: string][] = [
  ['Ada', 'What do you look at first?'],
  ['Bruno', 'The flags tell me the wind.'],
  ['Ada', 'And when there is none?'],
];

test('writes down who says what and when, also after half a minute of silence', async () => {
  const speech = await startSpeech();
  const { film, said } = await makeFilm(speech, TALK);
  // The filter puts 30,000 milliseconds before the speech, hence the 30 that is added to the
  // expected times below.
  const audio = await savedAs('late.mp3', await film.bytes(), '-vn', '-af', 'adelay=30000');
  // The given fields come after `audio`, so a call can put another recording in its place.
  const hear = async (fields: object) =>
    (await (await speech.post('/transcribe', formOf({ audio, ...fields }))).json()) as Transcript;

  const heard = await hear({ mode: 'accurate', diarize: 'true' });
  expect(heard).toMatchObject({ text: TALK.map(([, text]) => text).join(' '), speakers: ['Speaker 1', 'Speaker 2'] });
  // Joins neighbouring segments of one speaker into a turn: speakers 1, 1, 2, 1 become 1, 2, 1.
  const turns = heard.segments.map(({ speaker }) => speaker).filter((one, at, all) => one !== all[at - 1]);
  expect(turns).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);
  // With 0 digits, `toBeCloseTo` allows a difference of less than half a second.
  expect(heard.segments[0]!.start).toBeCloseTo(30 + said[0]!.start, 0);
  expect(heard.segments.at(-1)!.end).toBeCloseTo(30 + said.at(-1)!.end, 0);

  // A call begins with its picture, and drops sound that its player leaves time for.
  const gap = (said[0]!.end + said[1]!.start) / 2;
  // Moves the time stamps without adding any silence: everything by 5 seconds, and whatever comes
  // after the gap by 20 more. The first line must therefore be found 5 seconds late and the last
  // one 25. The comma is escaped because a bare one would begin another filter.
  const dropped = `asetpts=PTS+(5+20*gt(T\\,${gap}))/TB`;
  const call = await savedAs('call.mkv', await film.bytes(), '-af', dropped, '-c:a', 'libopus');
  const { segments } = await hear({ audio: call, mode: 'accurate' });
  expect(segments[0]!.start).toBeCloseTo(5 + said[0]!.start, 0);
  expect(segments.at(-1)!.end).toBeCloseTo(25 + said.at(-1)!.end, 0);

  // Time begins anew where two recordings were joined as they are.
  const part = await savedAs('part.webm', await film.bytes(), '-vn', '-live', '1');
  // The same bytes stand twice in one upload. A reader that stopped where the first recording ends
  // would give half as many segments.
  const joined = await hear({ audio: new File([part, part], 'joined.webm'), mode: 'accurate' });
  expect(joined.segments).toHaveLength(2 * heard.segments.length);

  // Speech without known words is no silence.
  await speech.fetch('/history', { method: 'DELETE' });
  expect(await hear({ mode: 'accurate' })).toMatchObject({ text: '', model_silent: true });
});

test('a sample dictation becomes the words that stand beside it', async () => {
  const speech = await startSpeech();
  for (const { wav, text } of DICTATION_SCRIPTS) {
    const audio = await (await speech.fetch(`/demo_audio/dictation/${wav}`)).blob();
    expect(await (await speech.post('/transcribe', formOf({ audio }))).json()).toMatchObject({ text });
  }
});

/**
 * These recordings belong to the test data of PocketSphinx and must be installed on the system for
 * the next test to run.
 */
const LIBRARY = '/usr/share/pocketsphinx/test/data/librivox';

test('without any model clear English becomes a rough draft, and nothing is made of what is none', async () => {
  const speech = await startSpeech({ conditions: { listener: undefined } });
  const path = `${LIBRARY}/sense_and_sensibility_01_austen_64kb-0930.wav`;
  const recording = await readFile(path);
  const hear = async (sound: Uint8Array<ArrayBuffer>) =>
    (await speech.post('/transcribe', formOf({ audio: new Blob([sound]), mode: 'accurate' }))).json();
  expect(await hear(recording)).toMatchObject({ text: expect.stringContaining('might even have been'), rough: true });
  const params = { name: 'transcribe', arguments: { path } };
  const told = await speech.post('/mcp/', { id: 1, method: 'tools/call', params });
  // The dot does not match a line break, so the notice has to follow the words within the same
  // line.
  expect(await told.text()).toMatch(/might even have been.*This is a rough draft/);
  const { start } = readWav(recording)!;
  // Reversing whole samples of 16 bits, not bytes, gives sound that resembles speech but has no
  // words. `slice` copies the data, so the recording stays intact, and the copy starts at offset
  // 0, as `Int16Array` needs an even one.
  const backwards = new Int16Array(recording.buffer.slice(recording.byteOffset + start)).reverse();
  const none = Buffer.concat([recording.subarray(0, start), new Uint8Array(backwards.buffer)]);
  expect(await hear(none)).toMatchObject({ text: '', model_silent: true });
  // Where `/transcribe` answers the reversed sound with an empty text and a flag, this address
  // refuses it with 422 and a reason.
  const refused = await speech.post('/v1/audio/transcriptions', formOf({ file: new File([none], 'none.wav') }));
  expect([refused.status, await refused.json()]).toMatchObject([
    422,
    { detail: expect.stringContaining('only clear English') },
  ]);
});

test('a long recording tells how far it is, and goes on where a cancel and a quit have left it', async () => {
  const before = await startSpeech({ conditions: { listener: undefined } });
  await layToyModel(before.dataDir, WHISPER_BASE);
  // The undefined entry is a pause, which parts one sentence from the next.
  const sentence = ['one', 'two', 'three', 'four', undefined] as const;
  const { samples, sampleRate } = sayTones(Array.from({ length: 100 }, () => sentence).flat());
  const data = writeSamples(samples, 16);
  const audio = new Blob([wavFrame(formatOf(16, sampleRate), data.length).header, data]);
  const hangUp = new AbortController();
  const body = formOf({ audio, mode: 'accurate', name: 'talk' });
  // Not awaited, since progress is asked for while it runs. The `catch` is attached at once, so
  // the later abort becomes the value `cut` and not an unhandled rejection.
  const call = before.fetch('/transcribe', { method: 'POST', body, signal: hangUp.signal }).catch(() => 'cut');
  // The `name` sent in the form is the last part of this address. The percentage is null when no
  // such work is running.
  const progress = async () => (await before.json<{ percent: number | null }>('/transcribe/talk')).percent;
  // The short interval is there to catch the work between its start and its end.
  await expect.poll(progress, { interval: 20 }).toBeGreaterThan(0);
  expect(await progress()).toBeLessThan(100);
  hangUp.abort();
  expect(await call).toBe('cut');
  // The client is cut off at once, but the service may need a moment to give up. It is stopped
  // only after it no longer reports any progress.
  await expect.poll(progress).toBeNull();
  await before.stop();

  const folder = join(before.dataDir, 'half-heard');
  const [name] = await readdir(folder);
  const notes = await readFile(join(folder, name!), 'utf8');
  // Only the first `one` is replaced. The changed words can appear in the result only if the
  // second service reads these notes and does not listen to that part again.
  await writeFile(join(folder, name!), notes.replace('one', 'heard before'));
  const after = await startSpeech({ dataDir: before.dataDir, conditions: { listener: undefined } });
  const { text } = (await (await after.post('/transcribe', formOf({ audio, mode: 'accurate' }))).json()) as Transcript;
  // One sentence from the changed notes and 99 repeated ones make up the 100 that were recorded.
  expect(text).toBe(`heard before two three four${' one two three four'.repeat(99)}`);
  // Once the recording is finished its notes must be gone.
  expect(await readdir(folder)).toEqual([]);
});

test('a model is used once its files lie in its folder, and a damaged one is told by its reason', async () => {
  const speech = await startSpeech({ conditions: { listener: undefined } });
  // The files are laid down while the service is already running, so it has to find them without a
  // restart.
  await layToyModel(speech.dataDir, WHISPER_BASE);
  const { samples, sampleRate } = sayTones(['one', 'two', undefined, 'four']);
  const data = writeSamples(samples, 16);
  const audio = new Blob([wavFrame(formatOf(16, sampleRate), data.length).header, data]);
  const hear = async () => speech.post('/transcribe', formOf({ audio, mode: 'accurate' }));
  const heard = (await (await hear()).json()) as Transcript;
  expect(heard).toMatchObject({ text: 'one two four', language: 'en' });
  // The missing flag shows that the model was at work and not the rough draft.
  expect(heard).not.toHaveProperty('rough');
  expect(await speech.json('/model/loaded')).toMatchObject({ models: [{ id: 'asr', checkpoint: WHISPER_BASE }] });

  // Unloading comes first, so that the next request has to read the files again and meets the
  // damaged one.
  await speech.post('/model/unload/asr', {});
  await writeFile(join(speech.dataDir, 'models', WHISPER_BASE, 'base-encoder.int8.onnx'), 'Nothing but text');
  const refused = await hear();
  expect(refused.status).toBe(503);
  expect(await refused.json()).toMatchObject({ detail: expect.stringContaining('missing or unreadable') });
});
