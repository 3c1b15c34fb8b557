import { readdir, readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Open, Listener, Said } from '#speech/native/ports.ts';
import { SpeechFinder, type Stretch, TURN_PAUSE_S } from '#speech/hearing/detector.ts';
import { commonCode } from '#speech/speech/languages.ts';
import { type Course, courseOf, courseOfFilm, likenessAt, STEPS_PER_SECOND } from '#speech/hearing/likeness.ts';
import { SoundFile } from '#speech/sound/sound-file.ts';
import { type SpokenLine, spreadText } from '#speech/hearing/spread-text.ts';
import { TEXT_NOTE } from '#speech/sound/take-notes.ts';

/**
 * Understands speech without a model, at once and without a mistake, as long as the service under test has spoken it: of
 * each of its takes, which tell their words themselves, it knows the course.
 */

interface Take {
  text: string;
  /** By its code, where it is a take of the history. */
  language: string | undefined;
  lines: SpokenLine[];
  /** From its first sound on. */
  course: Course;
}

/** Noise and music leave so much of the likeness, and other words have less; of a short sound that isn't certain. */
const SAME = { long: 0.72, short: 0.93 };
const LONG = 80;
/** Speech is found a little before or after it begins. */
const SHIFT = 40;
/** Every fourth step is looked at first. */
const STRIDE = 4;
/** A word alone resembles too many others. */
const SHORTEST = 30;
/** Of two takes of which one begins like the other, the longer one tells more. */
const LONGER = 1.15;
const BREATH_S = 0.3;

const speechIn = (samples: Float32Array, sampleRate: number) =>
  SpeechFinder.open(TURN_PAUSE_S, (finder) => {
    finder.hear(samples, sampleRate);
    return finder.stretches;
  });

/** The languages of the takes in the history, by the names of their files. */
async function languagesIn(data: string) {
  const list = await readFile(join(data, 'outputs/takes.json'), 'utf8').catch(() => '[]');
  const takes = JSON.parse(list) as { audio_path: string; language: string }[];
  return new Map(takes.map(({ audio_path, language }) => [audio_path, commonCode(language)]));
}

const readTake = (path: string, languages: ReadonlyMap<string, string | undefined>) =>
  SoundFile.open(path, async (sound): Promise<Take | undefined> => {
    const text = sound.notes[TEXT_NOTE];
    if (!text) return undefined;
    const samples = sound.read();
    const course = courseOf(samples, sound.sampleRate);
    const speech = await speechIn(samples, sound.sampleRate);
    const start = speech[0]?.start ?? 0;
    const seconds = course.loud.length / STEPS_PER_SECOND;
    const lines = spreadText(text, { start, end: start + seconds }, speech);
    const language = languages.get(basename(path));
    return {
      text,
      language,
      course,
      lines: lines.map((line) => ({ ...line, start: line.start - start, end: line.end - start })),
    };
  }).catch(() => undefined);

export const open: Open<Listener> = async ({ data }) => {
  const takes = new Map<string, Promise<Take | undefined>>();

  async function known() {
    const files = await readdir(data!, { recursive: true }).catch(() => []);
    const paths = files.filter((name) => name.endsWith('.wav')).map((name) => join(data!, name));
    const languages = await languagesIn(data!);
    for (const path of takes.keys()) if (!paths.includes(path)) takes.delete(path);
    const known = paths.map((path) => {
      const take = takes.get(path) ?? readTake(path, languages);
      takes.set(path, take);
      return take;
    });
    return (await Promise.all(known)).filter((take) => take !== undefined);
  }

  return {
    async listen({ samples, sampleRate }) {
      const seconds = samples.length / sampleRate;
      const read = (from = 0, to = seconds) => samples.slice(from * sampleRate, to * sampleRate);
      const film = courseOfFilm({ sampleRate, seconds, read });
      const list = await known();
      const lines: Said[] = [];
      let heardTo = 0;
      let language: string | undefined;
      for (const stretch of await speechIn(samples, sampleRate)) {
        if (stretch.end < heardTo + BREATH_S) continue;
        const found = recognise(film, stretch, list);
        if (!found) continue;
        lines.push(...found.lines);
        language ??= found.language;
        heardTo = found.lines.at(-1)!.end;
      }
      return { language, lines };
    },
  };
};

/** What of which take is said from there on. */
function recognise(film: Course, { start, end }: Stretch, takes: readonly Take[]) {
  const first = Math.round(start * STEPS_PER_SECOND);
  const wanted = Math.round((end - start) * STEPS_PER_SECOND) - SHIFT;
  let best: { take: Take; from: number; length: number; score: number } | undefined;
  for (const take of takes) {
    const whole = take.course.loud.length;
    const lengthFrom = (from: number) => Math.min(whole - Math.max(0, from), film.loud.length - first);
    const scoreFrom = (from: number) => {
      const rest = partOf(take.course, Math.max(0, from));
      return lengthFrom(from) < SHORTEST ? 0 : likenessAt(partOf(film, first + Math.max(0, -from)), rest, 0);
    };
    // The whole take, or what is left of one that began before this sound did.
    const last = Math.max(SHIFT, whole - wanted);
    let [from, score] = [0, 0];
    const look = (at: number) => {
      const found = scoreFrom(at);
      if (found > score) [from, score] = [at, found];
    };
    for (let at = -SHIFT; at <= last; at += STRIDE) look(at);
    const around = from;
    for (let at = around - STRIDE + 1; at < around + STRIDE; at++) look(at);
    if (score < (lengthFrom(from) < LONG ? SAME.short : SAME.long)) continue;
    const longer = lengthFrom(from) / (best?.length ?? lengthFrom(from));
    if (!best || longer > LONGER || (longer * LONGER > 1 && score > best.score))
      best = { take, from, length: lengthFrom(from), score };
  }
  if (!best) return undefined;
  const { take, from, length } = best;
  const at = (first - from) / STEPS_PER_SECOND;
  const heard = { start: Math.max(0, from) / STEPS_PER_SECOND, end: (Math.max(0, from) + length) / STEPS_PER_SECOND };
  const said = take.lines.flatMap((line) => {
    const text = wordsWithin(line, heard);
    return text
      ? [{ text, start: Math.max(line.start, heard.start) + at, end: Math.min(line.end, heard.end) + at }]
      : [];
  });
  return said.length > 0 ? { lines: said, language: take.language } : undefined;
}

const partOf = ({ loud, bright }: Course, from: number): Course => ({
  loud: loud.subarray(from),
  bright: bright.subarray(from),
});

/** A word is heard once it has been said to its end. */
function wordsWithin({ text, start, end }: SpokenLine, heard: Stretch): string {
  const letterAt = (second: number) => Math.round(((second - start) / (end - start)) * text.length);
  const from = heard.start <= start + BREATH_S ? 0 : text.indexOf(' ', letterAt(heard.start)) + 1;
  const to = heard.end >= end - BREATH_S ? text.length : text.lastIndexOf(' ', letterAt(heard.end));
  return text.slice(from, Math.max(from, to)).trim();
}
