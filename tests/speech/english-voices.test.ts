/*
 * These tests speak English text with designed and cloned voices and judge the sound by measuring
 * it: with a speech recognizer, an estimate of pitch and vocal tract, the strength of spectral
 * bands, timbre distances or plain length. Most go through one helper that returns samples at the
 * output rate, while recordings come in at a rate of their own, so a measurement must be told the
 * rate of its own sound. The last two tests synthesize nothing and check file names, flags and the
 * splitting of a script. No state passes from one test to another.
 */
import { execFile } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { FIRST_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { Dub } from '#speech/dubbing/dubs.ts';
import { isRecorded } from '#speech/dubbing/generate.ts';
import { partsOf, type Sound, withVoices } from '#speech/narration/parts.ts';
import type { Service } from '#speech/service.ts';
import { splitScript } from '#speech/speech/script.ts';
import { findSystemListener } from '#speech/native/system-listener.ts';
import { open } from '#speech/native/pocketsphinx.ts';
import { designVoice } from '#speech/speech/designed-voice.ts';
import { speakStretch } from '#speech/speech/speak-stretch.ts';
import { refine, USUAL_CRAFT } from '#speech/speech/refinement.ts';
import { BINS, Spectrogram } from '#speech/sound/spectrogram.ts';
import { describeSpeaker } from '#speech/speech/speaker.ts';
import { OUTPUT_RATE } from '#speech/sound/rates.ts';
import { inVoice } from '#speech/speech/reshape.ts';
import { speakLine } from '#speech/speech/speak-line.ts';
import { differenceOf, timbreOf } from '#speech/hearing/timbre.ts';
import { clonedVoice, readVoice, type Voice, writeVoice } from '#speech/speech/voice.ts';
import { formatOf, readSamples } from '#speech/sound/wav.ts';
import { expect, test } from 'vitest';

/** Of recordings. */
const RATE = 16_000;

const speak = async (text: string, voice: Voice, speed = 1) => {
  const { samples } = await speakStretch({ text, language: 'en-us', voice, speed, recorded: true });
  return { samples, sampleRate: OUTPUT_RATE };
};

test('English is understood, whether a woman or a man says it', async () => {
  // Without a recognizer on the system this throws, so the test fails instead of being skipped.
  const listener = await open(findSystemListener()!.files, 1);
  for (const who of ['female', 'male']) {
    const sound = await speak('I never thought that the answer would be so simple.', designVoice({ Gender: who }, 0));
    const { lines } = await listener.listen(sound, {});
    // A single line is expected, so a pause long enough to split the sentence would fail, too. The
    // recognizer gives no full stop.
    expect(lines.map(({ text }) => text)).toEqual(['I never thought that the answer would be so simple']);
  }
});

test('a clone speaks as high as its owner, whoever lends the voice, and as fast as is wished', async () => {
  const text = 'That evening, a lamp was burning upstairs.';
  // Pitch and tract are crossed on purpose: 246 Hz comes with a long tract and 175 Hz with a short
  // one, so the pitch has to follow the number asked for, not the tract.
  for (const [hertz, longTract] of [
    [92, true],
    [135, true],
    [175, false],
    [246, true],
    [230, false],
  ] as const) {
    const voice = clonedVoice({ hertz, longTract, colour: [20, 10, 0, -8, -10, -12], noise: -50 });
    const { samples } = await speak(text, voice);
    // The error is relative: 6 % is about 5.5 Hz at 92 Hz, but nearly 15 Hz at 246 Hz.
    expect(Math.abs(describeSpeaker(samples, OUTPUT_RATE).hertz / hertz - 1), `${hertz} Hz`).toBeLessThan(0.06);
    const hurried = await speak(text, voice, 1.5);
    // One digit of precision allows less than 0.05 either way, so the ratio of lengths must lie
    // between 1.45 and 1.55.
    expect(samples.length / hurried.samples.length).toBeCloseTo(1.5, 1);
  }
});

test("what a woman says has a man's mouth once it is said in a man's voice, and the other way round", async () => {
  const [woman, man] = [designVoice({ Gender: 'female' }, 0), designVoice({ Gender: 'male' }, 0)];
  for (const [from, to] of [
    [woman, man],
    [man, woman],
  ] as const) {
    const { samples } = await speak('The children walked along the river to the old bridge.', from);
    // The speaker is measured from the very samples that are reshaped, so an error in that
    // measurement counts here as well.
    const other = inVoice(samples, describeSpeaker(samples, OUTPUT_RATE), to);
    // The pairs hold the same objects as above, so comparing by identity expects a long tract in
    // the first round and a short one in the second.
    expect(describeSpeaker(other, OUTPUT_RATE).longTract).toBe(to === man);
  }
});

test("the voice's hisses grow no sharper where its owner's timbre is brighter", async () => {
  const { samples } = await speak(
    'She sells fresh fish.',
    clonedVoice({ hertz: 190, longTract: false, colour: [], noise: -50 }),
  );
  // The zero steps must follow the spread, or the usual number would win. Input and result are the
  // same utterance, so their ratio shows only what the refinement changed.
  const refined = refine(
    samples,
    { colour: [7, 8, 5, -5, -6, -4], hisses: 0, isRecorded: true },
    { ...USUAL_CRAFT, steps: 0 },
  );
  /** Of the sounds between two shares of the spectrum. */
  const strengthOf = (sound: Float32Array, from: number, to: number) =>
    new Spectrogram(sound).real.reduce((sum, value, at) => {
      // The values of all frames lie in one flat array; the remainder finds the bin within its
      // frame, and the share runs from 0 to just below 1.
      const share = (at % BINS) / BINS;
      return share >= from && share < to ? sum + value ** 2 : sum;
    }, 0);
  const grown = (from: number, to: number) => strengthOf(refined, from, to) / strengthOf(samples, from, to);
  // The sums are of squares, so doubling means only about 1.4 times the amplitude. From 0.45
  // upwards, less than a tenth may be added.
  expect(grown(0.25, 0.3)).toBeGreaterThan(2);
  expect(grown(0.45, 1)).toBeLessThan(1.1);
});

async function inSquare() {
  const path = join(import.meta.dirname, '../media/speech-in-a-square.mp3');
  const way = ['-v', 'error', '-i', path, '-ar', String(RATE), '-f', 's16le', '-'];
  // As a string, the output would be decoded as text and the samples damaged. By default execFile
  // takes 1 MiB of output, about 32 seconds of mono sound at this rate.
  const { stdout } = await promisify(execFile)('ffmpeg', way, { encoding: 'buffer' });
  return readSamples(stdout, formatOf(16, RATE));
}

test('a clone is more like its owner than like others, also where an old microphone has lost the low sounds', async () => {
  // The WAV files begin with a header of 44 bytes, which would otherwise be read as samples; the
  // raw file has none.
  const heard = (path: string, skip: number) =>
    readSamples(readFileSync(join('/usr/share/pocketsphinx/test/data', path)).subarray(skip), formatOf(16, RATE));
  const owners = [
    heard('librivox/sense_and_sensibility_01_austen_64kb-0870.wav', 44),
    heard('cards/001.wav', 44),
    heard('something.raw', 0),
    await inSquare(),
  ];
  // Owners are compared by their first two seconds, 32,000 samples, whereas the clones below are
  // described from the whole recording.
  const timbres = owners.map((samples) => timbreOf(samples.subarray(0, 2 * RATE), RATE));
  const nearest = owners.map(async (samples) => {
    // The voice is written and read back first, so whatever its stored form loses counts against
    // the likeness.
    const line = await speakLine({
      text: 'That evening, a lamp was burning upstairs.',
      language: 'en-us',
      voice: readVoice(writeVoice(clonedVoice(describeSpeaker(samples, RATE))))!,
      speed: 1,
      recorded: true,
      lift: 0,
      volume: 1,
      mastered: true,
      bits: 16,
      craft: USUAL_CRAFT,
    });
    const clone = timbreOf(readSamples(line, formatOf(16, OUTPUT_RATE)), OUTPUT_RATE);
    const differences = timbres.map((timbre) => differenceOf(clone, timbre));
    return differences.indexOf(Math.min(...differences));
  });
  // Promise.all keeps the order of the owners, so each clone must be nearest to the owner at its
  // own index.
  expect(await Promise.all(nearest)).toEqual([0, 1, 2, 3]);
});

test('whatever is written is spoken, and what no English voice can read is left to the other synthesizer', async () => {
  const voice = designVoice({ Gender: 'female' }, 0);
  const lengthOf = async (text: string) => (await speak(text, voice)).samples.length / OUTPUT_RATE;
  expect(await lengthOf(`Late${'.'.repeat(390)}`)).toBeLessThan(2);
  // Not letter by letter.
  expect(await lengthOf('Mm-hm.')).toBeLessThan(1.5);
  const together = await lengthOf('The lamp was burning. My aunt was asleep.');
  // The blank lines may add between 0.15 and 0.25 seconds to the two sentences.
  expect(await lengthOf('The lamp was burning.\n \nMy aunt was asleep.\n\n')).toBeCloseTo(together + 0.2, 1);
  expect((await speak("[['aIl@nd]]", voice)).samples.length).toBe((await speak('Island', voice)).samples.length);
  expect(await lengthOf('Привет')).toBeGreaterThan(0.3);
});

test('a book and a dub that an earlier version has begun go on in their old voices, all others get the new ones', () => {
  const files = new Set<string>();
  // The set is shared by reference: a name added to it further down is seen by the next call of
  // withVoices.
  const service = { shelf: {}, preferences: { choices: {} }, library: { chapters: files } } as unknown as Service;
  const line = { text: 'It was late.', voice: 0, speed: 1, seed: 0, pause: 0 };
  const book = (language: string): Sound => ({
    engine: FIRST_ENGINE,
    voices: ['f2/50/1/'],
    craft: {},
    trimmed: false,
    chapters: [{ title: '', language, lines: [line] }],
  });
  const fileOf = (sound: Sound) => partsOf(service, sound)[0]![0]!.file;
  expect(withVoices(service, book('English')).recorded).toBe(true);
  // The flag changes the file name for English but not for Spanish, so Spanish parts already
  // stored are still found.
  expect(fileOf({ ...book('English'), recorded: true })).not.toBe(fileOf(book('English')));
  expect(fileOf({ ...book('Spanish'), recorded: true })).toBe(fileOf(book('Spanish')));
  // From here on, a part exists under the name without the flag, which is what keeps the book in
  // its old voice. The check on an empty shelf has to come before.
  files.add(fileOf(book('English')));
  expect(withVoices(service, book('English')).recorded).toBeUndefined();

  // A name that is not in the record reads as undefined, like a file that does not exist.
  const recorded = (kept: Record<string, object>) =>
    isRecorded({ read: ({ name }: { name: string }) => kept[name] } as unknown as Dub, 'en');
  expect(recorded({})).toBe(true);
  expect(recorded({ 'order.json': { code: 'es' } })).toBe(true);
  expect(recorded({ 'order.json': { code: 'en' } })).toBeUndefined();
  // The finished track outweighs the order: without the flag on the track, the one on the order
  // does not count.
  expect(recorded({ 'order.json': { code: 'en', recorded: true }, 'track-en.json': {} })).toBeUndefined();
  expect(recorded({ 'track-en.json': { recorded: true } })).toBe(true);
});

test('whoever listens already hears the first sentence before the others are spoken', () => {
  const text = 'Good morning to all of you. The train is late today. Please wait in the hall until it comes.';
  expect(splitScript(text, []).length).toBe(1);
  // The same text is one piece without the third argument; with it, the first sentence stands
  // alone.
  expect(splitScript(text, [], true)[0]).toEqual({ words: 'Good morning to all of you.', pause: 0 });
});
