import { readFile } from 'node:fs/promises';
import { readTextFile } from '#shared/utils/manuscript/read-text-file.ts';
import { readBundle } from './bundles/read-bundle.ts';
import { readManifest } from './bundles/read-manifest.ts';
import { readEpub, readEpubDetails } from './documents/epub.ts';
import { readPdf } from './documents/pdf.ts';
import { readSubtitles } from './dubbing/read-subtitles.ts';
import { makeEffect } from './effects/make-effect.ts';
import { planBook } from './narration/plan.ts';
import { background } from './speech/background.ts';
import { checkDub } from './speech/check-dub.ts';
import { clean } from './speech/cleaning.ts';
import { findSpeech, type Stretch } from './speech/detector.ts';
import { encodeMp3 } from './speech/encode-mp3.ts';
import { findOnsets } from './speech/find-onsets.ts';
import { hearFilm } from './speech/hear-film.ts';
import { readJapanese } from './speech/japanese.ts';
import { layTrack } from './speech/lay-track.ts';
import { level } from './speech/leveling.ts';
import { listen } from './speech/listen.ts';
import { findEdges, measureSpeech } from './speech/measure-speech.ts';
import { compileFlite } from './speech/flite.ts';
import { findPace } from './speech/pace.ts';
import { inspectSamples } from './speech/quality.ts';
import { reshape } from './speech/reshape.ts';
import { slowDown } from './speech/slow-down.ts';
import { SoundFile } from './speech/sound-file.ts';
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

const inspect = (path: string) => SoundFile.open(path, (sound) => inspectSamples(sound.read(), sound.sampleRate));

/** Gets the synthesizers ready, so that the first take does not wait for them. */
async function warm() {
  await Promise.all([compile(), compileFlite()]);
}

async function readBook(path: string) {
  const content = await readFile(path);
  return { ...readEpub(content), ...readEpubDetails(content) };
}
const readPages = async (path: string) => readPdf(await readFile(path));

const readText = async ({ path, name }: { path: string; name: string }) =>
  readTextFile(await readFile(path), name, languageInUse());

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
export type Tasks = typeof tasks;
