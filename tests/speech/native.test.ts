/*
 * Runs speech engines as processes of their own and checks what a caller gets when these are
 * killed, stopped, unloaded or given bad files. Engines takes a set of weights and hands out a
 * listener, a diariser or a speaker; on these build the hearing of long recordings, live hearing
 * and the telling apart of voices. Toy models written to one temporary folder make the words and
 * pitches predictable, while a few tests use the listener of the system with real speech. The
 * tests share that folder and the journal, and look up processes by the folder's path, so each has
 * to give up its engines at its end.
 */
import { execFile, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { believeLines, isSaid } from '#speech/native/believe-lines.ts';
import { Engines } from '#speech/native/engines.ts';
import { type HeardPiece, hearRecording } from '#speech/native/hear-recording.ts';
import { hearSpeakers, type PieceToldApart } from '#speech/native/hear-speakers.ts';
import { joinSpeakers } from '#speech/native/join-speakers.ts';
import { LiveEar, type News } from '#speech/native/live-ear.ts';
import type { Heard, HiredListener, Sound } from '#speech/native/ports.ts';
import type { Weights } from '#speech/native/program.ts';
import { findSystemListener } from '#speech/native/system-listener.ts';
import { randomFrom } from '#speech/sound/random.ts';
import { findSpeech } from '#speech/hearing/detector.ts';
import { SoundFile } from '#speech/sound/sound-file.ts';
import { formatOf, readSamples, wavFrame, writeSamples } from '#speech/sound/wav.ts';
import { pitchOf } from '#speech/sound/sound.ts';
import { findModel } from '#speech/models/catalogue.ts';
import { Journal } from '#speech/state/journal.ts';
import { processesWith } from '#tests/support/processes.ts';
import { writeToyDiariser } from '#tests/support/toy-diariser.ts';
import { writeToyPocket, writeToySupertonic } from '#tests/support/toy-speakers.ts';
import { sayTones, writeToyParakeet, writeToyWhisper } from '#tests/support/toy-listeners.ts';

/**
 * The built program and not its source: the tests need a build beforehand, and after a change in
 * the engine they run the former one until it is built again.
 */
const PROGRAM = join(import.meta.dirname, '../../dist/speech/engine.js');
/** Two sentences of four words, apart by a pause. */
const SENTENCES = ['one', 'two', 'three', 'four', undefined, 'two', 'one', 'four', 'three', undefined] as const;

let folder: string;
let journal: Journal;
// Vitest runs the function returned here after the last test, which removes the models, the
// recordings and the journal together.
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ondrelle-engines-'));
  journal = new Journal(folder);
  await writeToyWhisper(join(folder, 'whisper'));
  await writeToyParakeet(join(folder, 'parakeet'));
  return () => rm(folder, { recursive: true });
});

/**
 * Paths given in files win over the toy ones, because they are spread last. That is how a test
 * swaps a single part of a model.
 */
const weightsOf = (engine: 'whisper' | 'parakeet', files: Record<string, string> = {}): Weights => {
  const names = { encoder: 'encoder.onnx', decoder: 'decoder.onnx', joiner: 'joiner.onnx', tokens: 'tokens.txt' };
  const own = Object.entries(names).map(([name, file]) => [name, join(folder, engine, file)]);
  return { id: `toy ${engine}`, engine, files: { ...Object.fromEntries(own), ...files } };
};

/**
 * Each call makes a fresh Engines with nothing loaded. It forgets the model by its id when the
 * test ends, also when that fails, so a leftover process cannot turn up in running() of a later
 * test.
 */
function openEngines({ id }: Weights) {
  const engines = new Engines(PROGRAM, journal, folder);
  onTestFinished(() => engines.forget(id));
  return engines;
}

/**
 * Nobody keeps the controller, so this signal can never be aborted.
 */
const never = new AbortController().signal;
const running = () => processesWith(folder).map(({ pid }) => pid);
const textOf = ({ lines }: Pick<Heard, 'lines'>) => lines.map(({ text }) => text).join(' ');

/**
 * Writes 16-bit samples behind a WAV header that needs their length in bytes, hence the data is
 * made first. The speech is searched for through the opened file, as hearRecording expects both
 * the path and what was found.
 */
async function writeRecording(name: string, { samples, sampleRate }: Sound) {
  const path = join(folder, name);
  const data = writeSamples(samples, 16);
  await writeFile(path, Buffer.concat([wavFrame(formatOf(16, sampleRate), data.length).header, data]));
  return { path, speech: (await SoundFile.open(path, (sound) => findSpeech(sound)))! };
}

test.each(['whisper', 'parakeet'] as const)('a model of the kind %s hears words at their times', async (engine) => {
  const weights = weightsOf(engine);
  const listener = await openEngines(weights).listener(weights, never);
  const { lines } = await listener.listen(sayTones(['one', 'four', undefined, 'two']), {});
  // An engine may give lines without words of their own; such a line then counts as one word.
  const words = lines.flatMap((line) => line.words ?? [line]);
  // Each entry of sayTones lasts a second, the pause too, so the word after the pause begins at 3.
  expect(words.map(({ start, text }) => `${Math.round(start)} ${text}`)).toEqual(['0 one', '1 four', '3 two']);
});

test('a long recording is heard piece by piece, also when its process is killed, and goes on where it was left', async () => {
  const weights = weightsOf('whisper');
  const listener = await openEngines(weights).listener(weights, never);
  const recording = await writeRecording('long.wav', sayTones(Array.from({ length: 8 }, () => SENTENCES).flat()));
  const pieces: HeardPiece[] = [];
  for await (const piece of hearRecording(listener, recording)) {
    pieces.push(piece);
    // Killed between two pieces, while the loop still runs. The listener has to start a new
    // process by itself, as the loop neither sees an error nor asks for another listener.
    if (pieces.length === 1) for (const pid of running()) process.kill(pid, 'SIGKILL');
  }
  expect(pieces.length).toBeGreaterThan(2);
  expect(pieces.map(textOf).join(' ')).toBe(Array(8).fill('one two three four two one four three').join(' '));
  // Eight rounds of ten seconds: the last word is the ninth entry of the last round, so it starts
  // at 7 * 10 + 8 = 78.
  expect(pieces.flatMap(({ lines }) => lines).at(-1)!.start).toBeCloseTo(78, 0);
  expect(journal.lastLines(1)[0]).toContain('SIGKILL');

  const rest: HeardPiece[] = [];
  // Starting at the end of the first piece must give the very same remaining pieces, so where the
  // cuts fall may not depend on anything heard before.
  for await (const piece of hearRecording(listener, { ...recording, from: pieces[0]!.end })) rest.push(piece);
  expect(rest).toEqual(pieces.slice(1));
});

test('who is no longer wanted ends at once, even if the engine hangs, and the next one is heard', async () => {
  const weights = weightsOf('whisper');
  const engines = openEngines(weights);
  const wish = new AbortController();
  const listener = await engines.listener(weights, wish.signal);
  const [hanging] = running();
  // A stopped process neither answers nor handles a polite signal; SIGKILL still ends it. This
  // stands for an engine that hangs.
  process.kill(hanging!, 'SIGSTOP');
  const lost = listener.listen(sayTones(['one']), {});
  // Asked for while the first request still hangs, so it must be served after the abort without
  // being asked again.
  const next = engines.listener(weights, never).then((other) => other.listen(sayTones(['two']), {}));
  await wait(100);
  wish.abort(new Error('not wanted'));
  await expect(lost).rejects.toThrow('not wanted');
  expect(textOf(await next)).toBe('two');
  expect(running()).not.toContain(hanging);
});

test('a model that nobody uses is unloaded, but for one that somebody may need at any moment', async () => {
  const weights = weightsOf('whisper');
  const engines = openEngines(weights);
  let awaited = true;
  // Only these two are faked, so that messages from the real child process still arrive while an
  // hour passes at once.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await engines.listener(weights, never, { isAwaited: () => awaited });
  vi.advanceTimersByTime(60 * 60_000);
  // unload tells whether there was something to unload. Here the model outlived the idle hour
  // because it was awaited; below it is already gone, so the answer is false.
  expect(engines.unload()).toBe(true);
  await engines.listener(weights, never, { isAwaited: () => awaited });
  awaited = false;
  vi.advanceTimersByTime(60 * 60_000);
  expect(engines.unload()).toBe(false);
});

test('files that are damaged or of another model end in a sentence, and in a reason not to ask until others take their place', async () => {
  const text = join(folder, 'text.onnx');
  await writeFile(text, 'Nothing but text');
  const { files } = weightsOf('whisper');
  // A path with no file, a file that is no model, and a sound model in the wrong place: the
  // decoder given as encoder.
  const broken = { missing: join(folder, 'none.onnx'), damaged: text, another: files['decoder']! };
  for (const [id, encoder] of Object.entries(broken)) {
    // The id is set after the spread, so each case is remembered under its own name and the
    // reasons cannot mix.
    const weights = { ...weightsOf('whisper', { encoder }), id };
    const engines = openEngines(weights);
    expect(engines.whyNot(weights)).toBeUndefined();
    await expect(engines.listener(weights, never)).rejects.toThrow('missing or unreadable');
    expect(engines.whyNot(weights)).toMatchObject({ kind: 'damaged', text: expect.stringContaining('missing or') });
    // Somebody has put another file there.
    if (id === 'damaged') await writeFile(text, 'Something else');
    else engines.forget(id);
    // Both ways clear the reason: a changed file on disk, without any call to the engines, or
    // forgetting the model.
    expect(engines.whyNot(weights)).toBeUndefined();
  }
  expect(running()).toEqual([]);
  // The cases run in the order they are written, so the last entry is about the decoder, which
  // lacks a value that an encoder carries.
  expect(journal.lastLines(1)[0]).toContain("'n_mels' does not exist");
});

test('a model that is killed or unloaded while it loads can be used at once; one that always crashes is damaged', async () => {
  // Loads only once somebody lets it.
  const engine = join(folder, 'slow.js') as `${string}.js`;
  const gate = join(folder, 'gate');
  // A module of its own in place of a built-in kind of engine. It looks for the gate every 20 ms,
  // so loading lasts until the test writes that file and can be interrupted at will.
  await writeFile(
    engine,
    `import { existsSync } from 'node:fs';
    export async function open({ gate }) {
      while (!existsSync(gate)) await new Promise((resolve) => setTimeout(resolve, 20));
      return {};
    }`,
  );
  const weights: Weights = { id: 'slow', engine, files: { gate } };
  const engines = openEngines(weights);
  // SIGKILL comes from outside, for instance from a system short of memory, and says nothing about
  // the model. SIGSEGV is a crash of the program itself, which may well be the fault of its files.
  const ends = {
    killed: () => running().forEach((pid) => process.kill(pid, 'SIGKILL')),
    unloaded: () => engines.unload(),
    crashed: () => running().forEach((pid) => process.kill(pid, 'SIGSEGV')),
  };
  // The expectation is attached before the process is ended, or the rejection could go unhandled.
  // The poll waits until there is a process, since ending none would leave the load waiting at the
  // gate.
  const lose = async (how: keyof typeof ends) => {
    const lost = expect(engines.listener(weights, never)).rejects.toThrow(/broke down|unreadable/);
    await expect.poll(running).not.toEqual([]);
    ends[how]();
    await lost;
    return engines.whyNot(weights);
  };
  // Three unloads, a kill and a single crash leave no reason behind. The next crash is the second,
  // and that one marks the model as damaged.
  for (const how of ['unloaded', 'unloaded', 'unloaded', 'killed', 'crashed'] as const)
    expect(await lose(how), how).toBeUndefined();
  expect(await lose('crashed')).toMatchObject({ kind: 'damaged' });
  await writeFile(gate, '');
  // Having been called damaged does not lock the model out: a new request tries to load it again
  // and succeeds now that the gate is there.
  await engines.listener(weights, never);
});

test('who speaks when is known over a whole recording, also when the engine is killed in the middle of it', async () => {
  const home = join(folder, 'speakers');
  await writeToyDiariser(home);
  const files = { segmentation: join(home, 'segmentation.onnx'), embedding: join(home, 'embedding.onnx') };
  const weights: Weights = { id: 'toy speakers', engine: 'pyannote', files };
  const diariser = await openEngines(weights).diariser(weights, never);
  // The second piece begins with the one who is heard last in the first.
  const deep = (seconds: number) => Array<'one'>(seconds).fill('one');
  const high = (seconds: number) => Array<'four'>(seconds).fill('four');
  // 150 + 45 + 15 + 20 seconds make 230, heard in two pieces with the border at 180, in the middle
  // of the high voice.
  const { path } = await writeRecording('talk.wav', sayTones([...deep(150), ...high(45), ...deep(15), ...high(20)]));
  const pieces: PieceToldApart[] = [];
  for await (const piece of hearSpeakers(diariser, path)) {
    pieces.push(piece);
    if (pieces.length === 1) for (const pid of running()) process.kill(pid, 'SIGKILL');
  }
  expect(pieces).toHaveLength(2);
  // The joined numbers must fit across the border although the second piece was heard by a new
  // process. The high voice keeps number 1 there, and its turn is split in two at 180.
  const turns = joinSpeakers(pieces).map(({ start, end, speaker }) => [speaker, Math.round(start), Math.round(end)]);
  expect(turns).toEqual([
    [0, 0, 150],
    [1, 150, 180],
    [1, 180, 195],
    [0, 195, 210],
    [1, 210, 230],
  ]);
  // With the number of speakers given as 1, both voices end up under one name.
  expect(new Set(joinSpeakers(pieces, 1).map(({ speaker }) => speaker)).size).toBe(1);

  const swapped = {
    ...weights,
    id: 'swapped',
    files: { segmentation: files.embedding, embedding: files.segmentation },
  };
  await expect(openEngines(swapped).diariser(swapped, never)).rejects.toThrow('missing or unreadable');
});

test('an engine ends with its service', async () => {
  // The advanced serialization uses structured cloning, which carries typed arrays such as
  // samples; plain JSON would not.
  const child = fork(PROGRAM, [JSON.stringify(weightsOf('whisper'))], { serialization: 'advanced' });
  await once(child, 'message');
  // Closing the channel is what the engine would notice if its service died. If it stayed alive,
  // waiting for the exit would run into the time limit.
  child.disconnect();
  await once(child, 'exit');
});

/** As it comes from a microphone. */
async function sayLive(listener: HiredListener, { samples, sampleRate }: Sound, halfWay = () => {}) {
  const news: News[] = [];
  const ear = new LiveEar({ listener, sampleRate, signal: never, tell: (one) => news.push(one) });
  // Half a second of sound at a time with 20 ms between, so about 25 times faster than real speech
  // at most.
  for (let at = 0; at < samples.length; at += sampleRate / 2) {
    ear.hear(samples.subarray(at, at + sampleRate / 2));
    // Steps are half a second and the window reaches less than a quarter to either side of the
    // middle, so halfWay runs at most once.
    if (Math.abs(at - samples.length / 2) < sampleRate / 4) halfWay();
    await wait(20);
  }
  // The end has to be told first: the ear cannot know otherwise that no more sound will come, and
  // the last sentence would not settle.
  ear.end();
  await ear.over;
  return {
    settled: news.flatMap((one) => ('settled' in one ? [one.settled.text] : [])).join(' '),
    partial: news.flatMap((one) => ('partial' in one ? [one.partial] : [])),
    missed: news.filter((one) => 'missed' in one).length,
  };
}

test('words show while somebody still speaks, and stand still after the pause', async () => {
  const weights = weightsOf('whisper');
  const listener = await openEngines(weights).listener(weights, never);
  const { settled, partial, missed } = await sayLive(listener, sayTones(SENTENCES));
  expect(settled).toBe('one two three four two one four three');
  expect(partial[0]).toMatch(/^one/);
  // An empty partial at the end takes the provisional words off the screen once they have settled.
  expect(partial.at(-1)).toBe('');
  expect(missed).toBe(0);
});

test('words that showed and came to nothing are missed, however few they are', async () => {
  const nothing = async () => ({ lines: [] });
  // Shows "yes" while hearing but returns no lines at the end, so something was seen that came to
  // nothing. One such case is enough to count as missed.
  const listener = { listen: nothing, follow: () => ({ hear: async () => 'yes', end: nothing }) };
  expect(await sayLive(listener, sayTones(['one']))).toMatchObject({ settled: '', missed: 1 });
});

test('a few words are believed after a sentence that was understood, and another language never is', () => {
  // Fills the time with words of 0.4 seconds that are all equally sure: 0.8 seconds give two words
  // and 4 seconds ten.
  const said = (seconds: number, sure: number) => {
    const word = { start: 0, end: 0.4, text: 'word', sure };
    const words = Array.from({ length: seconds / 0.4 }, (_, i) => ({ ...word, start: i * 0.4, end: (i + 1) * 0.4 }));
    return [{ start: 0, end: seconds, text: 'words', words }];
  };
  // The first answer is for a speaker not yet understood, the second for one who was. Two words at
  // 0.55 need that trust, ten at 0.7 do not, and ten at 0.3 fail with it too.
  const isBelieved = (seconds: number, sure: number) =>
    [false, true].map((isKnown) => believeLines(said(seconds, sure), isKnown).length > 0);
  expect(isBelieved(0.8, 0.55)).toEqual([false, true]);
  expect(isBelieved(4, 0.7)).toEqual([true, true]);
  expect(isBelieved(0.4, 0.4)).toEqual([false, false]);
  expect(isBelieved(4, 0.3)).toEqual([false, false]);
});

test('who was understood is believed from the first word on, also after a quit, until nothing is understood', async () => {
  const engine = join(folder, 'believer.js') as `${string}.js`;
  // It understands short sentences.
  const end = `end: async () => ({ lines: length > 60_000 ? [] : [{ start: 0, end: 1, text: 'yes' }] })`;
  // Returns the flag that the engine was given as if it were the words heard, which lets the test
  // read it. The length is kept for the end, which decides by it whether anything was understood.
  const hear = 'hear: async ({ samples }) => ((length = samples.length), String(isKnown))';
  await writeFile(
    engine,
    `let length; export const open = async () => ({ follow: (isKnown) => ({ ${hear}, ${end} }) })`,
  );
  const weights: Weights = { id: 'believer', engine, files: {} };
  const data = readSamples(await readFile('/usr/share/pocketsphinx/test/data/something.raw'), formatOf(16, 16_000));
  async function isBelieved(times: number) {
    // New Engines over the same folder, as after a quit, so the knowledge has to come from outside
    // the object. The test passes nothing to follow; the flag is added on the way to the engine.
    const listener = await openEngines(weights).listener(weights, never, { isAwaited: () => false });
    const sentence = listener.follow!();
    const known = await sentence.hear({
      samples: Float32Array.from({ length: times * data.length }, (_, i) => data[i % data.length]!),
      sampleRate: 16_000,
    });
    await sentence.end();
    return known;
  }
  expect(await isBelieved(1)).toBe('false');
  // Polled, since the note may take effect only a little after the sentence has ended.
  await expect.poll(() => isBelieved(1)).toBe('true');
  await isBelieved(2);
  // Twice the recording is more than 60,000 samples, so nothing is understood and the flag falls
  // back. Polling with the short one would be understood and raise it again.
  await expect.poll(() => isBelieved(2)).toBe('false');
});

test('English is written down without any model, and nothing is made of what is none', async () => {
  const system = findSystemListener()!;
  const listener = await openEngines(system).listener(system, never);
  const data = await readFile('/usr/share/pocketsphinx/test/data/something.raw');
  // The raw file has no header, so its format and rate must be stated here.
  const english = { samples: readSamples(data, formatOf(16, 16_000)), sampleRate: 16_000 };
  expect(textOf(await listener.listen(english, {}))).toBe('go somewhere and do something');
  const twice = { ...english, samples: Float32Array.of(...english.samples, ...english.samples) };
  const text = 'go somewhere and do something';
  const breakDown = () => {
    // Another service on the same machine may use the same system model, so only children of this
    // very process are killed.
    const own = processesWith(system.files['model']!).filter(({ parent }) => parent === process.pid);
    for (const { pid } of own) process.kill(pid, 'SIGKILL');
  };
  // Backwards it still is speech, of no language.
  const none = { ...english, samples: english.samples.toReversed() };
  expect((await listener.listen(none, {})).lines).toEqual([]);
  // Backward speech shows no words on the way but is reported as missed, since somebody did speak.
  // The noise further down is not speech and must count as nothing missed.
  expect(await sayLive(listener, none)).toEqual({ settled: '', partial: [], missed: 1 });
  // Undefined falls back to the default that does nothing. With the kill in the middle, the result
  // must be the same: no word lost and none doubled.
  for (const halfWay of [undefined, breakDown])
    expect(await sayLive(listener, twice, halfWay)).toMatchObject({ settled: `${text} ${text}`, missed: 0 });
  // A fixed seed gives the same noise on each run, so a failure can be repeated.
  const random = randomFrom(1);
  const noiseOf = (seconds: number) => Float32Array.from({ length: seconds * 16_000 }, () => random() - 0.5);
  // The room while nobody speaks: a microphone makes it louder and louder.
  const room = { ...english, samples: noiseOf(4) };
  for (const noise of [{ ...english, samples: noiseOf(1) }, room])
    expect(await sayLive(listener, noise)).toMatchObject({ settled: '', missed: 0 });
});

// A word without a known sureness is treated as hardly heard. Only whole words count, so "assess"
// passes although it contains another, and a harmless word passes however unsure it is.
test.each([
  ['fuck', 0.6, false],
  ['bullshit', undefined, false],
  ['fuck', 0.97, true],
  ['folk', 0.1, true],
  ['assess', 0.1, true],
])('nobody is quoted with a swear word that was hardly heard: %s, %s', (word, sure, is) => {
  expect(isSaid(word, sure)).toBe(is);
});

test('a speech in a large square becomes a readable draft, and backwards it becomes none', async () => {
  const path = join(folder, 'square.wav');
  const film = join(import.meta.dirname, '../media/speech-in-a-square.mp3');
  // Needs ffmpeg on the machine. The sound is mixed down to one channel and keeps its sample rate,
  // which is then read from the file.
  await promisify(execFile)('ffmpeg', ['-v', 'error', '-i', film, '-ac', '1', path]);
  const square = (await SoundFile.open(path, (sound) => ({ samples: sound.read(), sampleRate: sound.sampleRate })))!;
  const system = findSystemListener()!;
  const listener = await openEngines(system).listener(system, never);
  // Checks just two phrases in their order and the end, leaving room for mistakes between them, as
  // echoes make a perfect text unlikely.
  expect(textOf(await listener.listen(square, {}))).toMatch(
    /my fellow .* your country can do for you .*what you can do for your country$/,
  );
  expect((await listener.listen({ ...square, samples: square.samples.toReversed() }, {})).lines).toEqual([]);
});

/** A model of the catalogue whose files are toys. */
function speakerOf(repoId: string): Weights {
  const { engine, files } = findModel(repoId)!.speaker!;
  // The files are looked for in a folder named after the engine, so a toy has to be written to the
  // folder of that very name before it is loaded.
  const paths = Object.entries(files).map(([part, name]) => [part, join(folder, engine, name)]);
  return { id: `toy ${engine}`, engine, files: Object.fromEntries(paths) as Weights['files'] };
}
/**
 * The fixed seed keeps repeated runs alike, so pitch and length can be compared between two calls.
 */
const LINE = { text: 'The ship waits for nobody.', language: 'en', speed: 1, seed: 7 };
const heightOf = ({ samples, sampleRate }: Sound) => Math.round(pitchOf(samples, sampleRate));
const lengthOf = ({ samples, sampleRate }: Sound) => samples.length / sampleRate;

test('a model with ready-made voices speaks with the one that is asked for, at the wanted pace', async () => {
  await writeToySupertonic(join(folder, 'supertonic'), [120, 200]);
  const weights = speakerOf('Supertone/supertonic-3');
  const speaker = await openEngines(weights).speaker(weights, never);
  expect(await speaker.pitches()).toEqual([expect.closeTo(125, 0), expect.closeTo(205, 0)]);
  const said = await speaker.speak({ ...LINE, voice: 1, steps: 32 });
  expect(heightOf(said)).toBe(212);
  // Twice the speed should halve the length; the ratio may be off by less than 0.5, since the
  // sound need not scale exactly.
  const fast = await speaker.speak({ ...LINE, voice: 1, speed: 2 });
  expect(lengthOf(said) / lengthOf(fast)).toBeCloseTo(2, 0);
});

test('a model speaks with the voice of a recording, at the wanted pace', async () => {
  await writeToyPocket(join(folder, 'pocket'));
  const weights = speakerOf('kyutai/pocket-tts');
  const speaker = await openEngines(weights).speaker(weights, never);
  const heights: number[] = [];
  for (const hertz of [125, 250]) {
    // 32,000 samples at 16,000 a second are two seconds of a pure tone, whose pitch is known
    // exactly.
    const samples = Float32Array.from({ length: 32_000 }, (_, i) => 0.3 * Math.sin((2 * Math.PI * hertz * i) / 16_000));
    const { path } = await writeRecording(`${hertz}.wav`, { samples, sampleRate: 16_000 });
    // The end lies far behind the two seconds that there are, so a range that is too long must be
    // accepted.
    const voice = { path, start: 0, end: 20 };
    const said = await speaker.speak({ ...LINE, voice });
    heights.push(heightOf(said));
    const fast = await speaker.speak({ ...LINE, voice, speed: 1.5 });
    expect(lengthOf(said) / lengthOf(fast)).toBeCloseTo(1.5, 1);
    // Faster speech must not sound higher: the pitch may differ from that of the recording by less
    // than 5 percent.
    expect(heightOf(fast) / hertz).toBeCloseTo(1, 1);
  }
  expect(heights).toEqual([125, 250]);
});
