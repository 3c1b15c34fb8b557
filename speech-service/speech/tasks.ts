import { open, readFile } from 'node:fs/promises';
import { createMp3Encoder } from 'wasm-media-encoders';
import { readTextFile } from '#shared/utils/manuscript/read-text-file.ts';
import { readManifest } from '../bundles/read-manifest.ts';
import { readEpub, readEpubTitle } from '../documents/epub.ts';
import { readPdf } from '../documents/pdf.ts';
import { makeEffect } from '../effects/make-effect.ts';
import { planBook } from '../narration/plan.ts';
import { replaceWhole } from '../state/draft.ts';
import { readBundle } from '../bundles/read-bundle.ts';
import { background } from './background.ts';
import { checkDub } from './check-dub.ts';
import { clean } from './cleaning.ts';
import { findSpeech, isSpoken, type Stretch } from './detector.ts';
import { findOnsets } from './find-onsets.ts';
import { type Known, SAME } from './find-takes.ts';
import { hearFilm } from './hear-film.ts';
import { hearLive } from './hear-live.ts';
import { layTrack } from './lay-track.ts';
import { level } from './leveling.ts';
import { courseOf, likeness, STEPS_PER_SECOND } from './likeness.ts';
import { findEdges, measureSpeech } from './measure-speech.ts';
import { writeMp3Notes } from './mp3-notes.ts';
import { polish } from './polish.ts';
import { inspectSamples } from './quality.ts';
import { randomFrom } from './random.ts';
import { type Mp3Rate, OUTPUT_RATE } from './rates.ts';
import { type Craft, refine } from './refinement.ts';
import { reshape } from './reshape.ts';
import { slowDown } from './slow-down.ts';
import { addBackground, amplify, drift, evenGain, resample } from './sound.ts';
import { SoundFile } from './sound-file.ts';
import { describeSpeaker, type Speaker } from './speaker.ts';
import { tellSpeakersApart } from './speakers.ts';
import { compile, synthesize } from './synthesizer.ts';
import { clonedVoice, readVoice, TEXT_NOTE, type Voice, VOICE_NOTE, writeVoice } from './voice.ts';
import { type Bits, writeSamples } from './wav.ts';

/** The heavy work. All of it runs in the worker thread, so that the service answers while it speaks. */

export interface Line {
  text: string;
  language: string;
  voice: Voice;
  speed: number;
  /** What the model adds to the pitch of any voice. */
  lift: number;
  /** 1 leaves the loudness as it is. */
  volume: number;
  mastered: boolean;
  bits: Bits;
  craft: Craft;
}

/** The most that pace and pitch may drift. */
const DRIFT = 0.05;
/** What "remove noise" takes away where no recording told of more. */
const QUIET_ROOM_DB = -45;

async function speak(line: Line): Promise<Uint8Array<ArrayBuffer>> {
  const { text, language, voice, speed, lift, volume, mastered, bits, craft } = line;
  const { samples, sampleRate } = await synthesize(
    text,
    voice.accent ?? language,
    { ...voice, pitch: voice.pitch + lift },
    speed,
    craft.seed,
  );
  const random = randomFrom(craft.seed);
  const moved = drift(resample(samples, sampleRate, OUTPUT_RATE), OUTPUT_RATE, (craft.order / 10) * DRIFT, random);
  const refined = refine(moved, voice, craft);
  const output = craft.polish ? polish(refined, OUTPUT_RATE) : refined;
  if (!craft.denoise) addBackground(output, Math.max(voice.noise ?? QUIET_ROOM_DB, QUIET_ROOM_DB), random);
  amplify(output, mastered ? volume * evenGain(output) : volume);
  return new Uint8Array(writeSamples(output, bits).buffer);
}

/** What a recording says about itself and its speaker. */
export interface Recording {
  seconds: number;
  speaker: Speaker | undefined;
  /** The voice of a take of this service. */
  voice: Voice | undefined;
  stretches: Stretch[];
  /** What is said, when the service knows the sound. */
  text: string | undefined;
}

/** So much of a recording tells who speaks. */
const SAMPLE_S = 20;
const MOST_SAMPLES = 5;
/** Too little to tell speech from noise by. */
const FEW_WORDS_S = 1.5;
/** Longer recordings are not compared with takes. */
const COMPARED_S = 600;

function listen({ path, known = [] }: { path: string; known?: readonly Known[] }): Promise<Recording | undefined> {
  return SoundFile.open(path, async (sound) => {
    const { seconds, notes, sampleRate } = sound;
    const stretches = await findSpeech(sound);
    const voice = readVoice(notes[VOICE_NOTE] ?? '');
    const sample = sampleOf(sound, stretches);
    // Other programs write their remarks into the same note.
    const noted = voice && notes[TEXT_NOTE];
    return {
      seconds,
      stretches,
      voice,
      speaker: sample && describeSpeaker(sample, sampleRate),
      text: noted || (stretches.length > 0 && seconds <= COMPARED_S ? await recognise(sound, known) : undefined),
    };
  });
}

/** The longest stretch tells most, unless it is noise that is as loud as speech. */
function sampleOf(sound: SoundFile, stretches: readonly Stretch[]) {
  const longest = stretches.toSorted((a, b) => b.end - b.start - (a.end - a.start)).slice(0, MOST_SAMPLES);
  const isShort = longest.every(({ start, end }) => end - start < FEW_WORDS_S);
  for (const { start } of longest) {
    const sample = sound.read(Math.max(0, start - 0.3), start + SAMPLE_S);
    if (isShort ? sample.every(Number.isFinite) : isSpoken(sample, sound.sampleRate)) return sample;
  }
  return undefined;
}

const tellApart = ({ path, stretches }: { path: string; stretches: readonly Stretch[] }) =>
  SoundFile.open(path, async (sound) => tellSpeakersApart(sound, stretches));

const findPauses = ({ path, pause }: { path: string; pause: number }) =>
  SoundFile.open(path, (sound) => findSpeech(sound, pause));

/** The voice of who speaks there, as a code. */
const learnVoice = ({ path, start, end }: { path: string } & Stretch) =>
  SoundFile.open(path, (sound) => writeVoice(clonedVoice(describeSpeaker(sound.read(start, end), sound.sampleRate))));

/** A take played through a loudspeaker, cut or saved again has lost its notes, but not its course. */
async function recognise(sound: SoundFile, known: readonly Known[]) {
  const heard = courseOf(sound.read(), sound.sampleRate);
  const seconds = heard.loud.length / STEPS_PER_SECOND;
  let best: { text: string | undefined; score: number } = { text: undefined, score: SAME };
  for (const { path, text, seconds: length } of known) {
    if (length < seconds * 0.9 || length > seconds * 1.3 + 1) continue;
    const score = await SoundFile.open(path, (take) => likeness(heard, courseOf(take.read(), take.sampleRate))).catch(
      () => 0,
    );
    if (score && score > best.score) best = { text, score };
  }
  return best.text;
}

const MP3_BLOCK_S = 5;

/** Writes the MP3 of a WAV file. */
async function encodeMp3({ from, to, kbps = 128 }: { from: string; to: string; kbps?: Mp3Rate }): Promise<void> {
  const encoder = await createMp3Encoder();
  const encode = (sound: SoundFile) =>
    replaceWhole(to, async (draft) => {
      const { sampleRate } = sound;
      // The format knows no higher one.
      const outputSampleRate = sampleRate > 48_000 ? ({ outputSampleRate: 48_000 } as const) : {};
      encoder.configure({ channels: 1, sampleRate, bitrate: kbps, ...outputSampleRate });
      const target = await open(draft, 'w');
      try {
        await target.write(writeMp3Notes(sound.notes));
        for (const { samples } of sound.pieces(MP3_BLOCK_S))
          await target.write(Uint8Array.from(encoder.encode([samples])));
        await target.write(Uint8Array.from(encoder.finalize()));
      } finally {
        await target.close();
      }
      return true;
    });
  if (!(await SoundFile.open(from, encode))) throw new Error('The take is not a readable WAV file');
}

const inspect = (path: string) => SoundFile.open(path, (sound) => inspectSamples(sound.read(), sound.sampleRate));

/** Gets the synthesizer ready, so that the first take does not wait for it. */
async function warm() {
  await compile();
}

async function readBook(path: string) {
  const content = await readFile(path);
  return { text: readEpub(content), title: readEpubTitle(content) };
}
const readPages = async (path: string) => readPdf(await readFile(path));

const readText = async ({ path, name }: { path: string; name: string }) => readTextFile(await readFile(path), name);

export const tasks = {
  speak,
  narrate: speak,
  listen,
  tellApart,
  findPauses,
  findOnsets,
  background,
  hearFilm,
  hearLive,
  learnVoice,
  checkDub,
  measureSpeech,
  findEdges,
  layTrack,
  slowDown,
  encodeMp3,
  inspect,
  clean,
  level,
  reshape,
  makeEffect,
  readBook,
  readPages,
  readText,
  planBook,
  readBundle,
  readManifest,
  warm,
};
export type Tasks = typeof tasks;
