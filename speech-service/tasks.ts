/*
 * Gathers the jobs of the speech service in one table, keyed by the names under which they can be
 * asked for. Many entries are imported functions put in unchanged. The small wrappers written here
 * take a path, open the sound or read the bytes themselves, and hand the content on to functions
 * that work on samples or buffers. The wrappers share no state with each other.
 */
import { readFile } from 'node:fs/promises';
import { readTextFile } from '#shared/utils/manuscript/read-text-file.ts';
import { readBundle } from './bundles/read-bundle.ts';
import { readManifest } from './bundles/read-manifest.ts';
import { readEpub, readEpubDetails } from './documents/epub.ts';
import { readPdf } from './documents/pdf.ts';
import { readSubtitles } from './dubbing/read-subtitles.ts';
import { makeEffect } from './effects/make-effect.ts';
import { planBook } from './narration/plan.ts';
import { background } from './hearing/background.ts';
import { checkDub } from './hearing/check-dub.ts';
import { clean } from './hearing/cleaning.ts';
import { findSpeech, type Stretch } from './hearing/detector.ts';
import { encodeMp3 } from './sound/encode-mp3.ts';
import { findOnsets } from './hearing/find-onsets.ts';
import { hearFilm } from './hearing/hear-film.ts';
import { readJapanese } from './speech/by-language/japanese.ts';
import { layTrack } from './sound/lay-track.ts';
import { level } from './sound/leveling.ts';
import { listen } from './hearing/listen.ts';
import { findEdges, measureSpeech } from './hearing/measure-speech.ts';
import { compileFlite } from './speech/flite.ts';
import { findPace } from './hearing/pace.ts';
import { inspectSamples } from './sound/quality.ts';
import { reshape } from './speech/reshape.ts';
import { slowDown } from './sound/slow-down.ts';
import { SoundFile } from './sound/sound-file.ts';
import { speakLine } from './speech/speak-line.ts';
import { describeSpeaker } from './speech/speaker.ts';
import { compile } from './speech/synthesizer.ts';
import { clonedVoice, writeVoice } from './speech/voice.ts';
import { languageInUse } from './texts.ts';

/** The heavy work. All of it runs in the worker thread, so that the service answers while it speaks. */

const findPauses = ({ path, pause }: { path: string; pause?: number }) =>
  SoundFile.open(path, (sound) => findSpeech(sound, pause));

/** The voice of who speaks there, as a code. */
const learnVoice = ({ path, start, end }: { path: string } & Stretch) =>
  SoundFile.open(path, (sound) => writeVoice(clonedVoice(describeSpeaker(sound.read(start, end), sound.sampleRate))));

/**
 * Takes the sound as a whole, where learnVoice reads only from start to end. The rate goes along
 * because bare samples don't tell it.
 */
const inspect = (path: string) => SoundFile.open(path, (sound) => inspectSamples(sound.read(), sound.sampleRate));

/** Gets the synthesizers ready, so that the first take does not wait for them. */
async function warm() {
  // Both are got ready side by side; if either fails, warm rejects at once without waiting for the
  // other.
  await Promise.all([compile(), compileFlite()]);
}

async function readBook(path: string) {
  // Read once, since both readers work on the same bytes.
  const content = await readFile(path);
  // Where both results have a key of the same name, the one from readEpubDetails wins, because it
  // is spread last.
  return { ...readEpub(content), ...readEpubDetails(content) };
}
const readPages = async (path: string) => readPdf(await readFile(path));

/**
 * The language is asked for anew with each text, once the file has been read, so a change of
 * language counts from the next text on.
 */
const readText = async ({ path, name }: { path: string; name: string }) =>
  readTextFile(await readFile(path), name, languageInUse());

/**
 * The names speak and narrate lead to the same function, so a change to speakLine alters both.
 */
export const tasks = {
  speak: speakLine,
  narrate: speakLine,
  findPace,
  readJapanese,
  listen,
  findPauses,
  findOnsets,
  background,
  hearFilm,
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
  readSubtitles,
  planBook,
  readBundle,
  readManifest,
  warm,
};
/**
 * Derived from the table, so that an added, renamed or changed task shows up here without a second
 * list to maintain.
 */
export type Tasks = typeof tasks;
