import type { Stretch } from './detector.ts';
import type { SoundFile } from './sound-file.ts';
import { describeSpeaker, type Speaker } from './speaker.ts';

/** So much of a stretch tells whose voice it is; a shorter one says too little and belongs to who spoke before. */
const SAMPLE_S = 8;
const SHORTEST_S = 0.6;
/** The melody of one speaker moves within a few semitones around the middle. */
const SAME_OCTAVES = 0.3;
/** So near each other two sentences are of one person, also where a few words sound as if they came from another mouth. */
const NEAR_OCTAVES = 0.15;

/** Nobody speaks so much higher on another day, and even less with another mouth. */
const OTHER_OCTAVES = { sameTract: 0.6, otherTract: 0.4 };

interface Known {
  octave: number;
  longTract: boolean;
}

interface Heard extends Known {
  times: number;
}

const isSame = (one: Known, { octave, longTract }: Known) =>
  Math.abs(one.octave - octave) < (one.longTract === longTract ? SAME_OCTAVES : NEAR_OCTAVES);

/** For each stretch of speech the number of its speaker, in the order in which they are first heard; `most` if told so. */
export function tellSpeakersApart(sound: SoundFile, stretches: readonly Stretch[], most = Infinity): number[] {
  const known: Heard[] = [];
  let last = 0;
  const numbers = stretches.map(({ start, end }) => {
    if (end - start < SHORTEST_S) return last;
    const heard = describeSpeaker(sound.read(start, Math.min(end, start + SAMPLE_S)), sound.sampleRate);
    if (heard.hertz <= 0) return last;
    const voice = traitsOf(heard);
    const found = known.findIndex((other) => isSame(other, voice));
    if (found < 0 && known.length < most) return (last = known.push({ ...voice, times: 1 }) - 1);
    last = found < 0 ? nearest(known, voice) : found;
    const same = known[last]!;
    // The first words of somebody need not be in the middle of the melody.
    same.octave += (voice.octave - same.octave) / ++same.times;
    return last;
  });
  return joinStrays(numbers, stretches, known);
}

/** Of somebody who speaks for long, a moment may sound as if it came from another mouth, but hardly from another throat. */
const STRAY_SHARE = 1 / 3;

function joinStrays(numbers: readonly number[], stretches: readonly Stretch[], known: readonly Known[]): number[] {
  const seconds = known.map(() => 0);
  for (const [i, { start, end }] of stretches.entries()) seconds[numbers[i]!]! += end - start;
  const owner = known.map(({ octave }, number) =>
    known.findIndex(
      (other, at) =>
        at !== number &&
        seconds[number]! < seconds[at]! * STRAY_SHARE &&
        Math.abs(other.octave - octave) < SAME_OCTAVES,
    ),
  );
  const order: number[] = [];
  return numbers.map((number) => {
    const speaker = (owner[number] ?? -1) < 0 ? number : owner[number]!;
    const place = order.indexOf(speaker);
    return place < 0 ? order.push(speaker) - 1 : place;
  });
}

function nearest(known: readonly Known[], voice: Known) {
  const distances = known.map(
    ({ octave, longTract }) => Math.abs(octave - voice.octave) + (longTract === voice.longTract ? 0 : SAME_OCTAVES),
  );
  return distances.indexOf(Math.min(...distances));
}

const traitsOf = ({ hertz, longTract }: Speaker): Known => ({ octave: Math.log2(hertz), longTract });

/** Whether two recordings can hardly be of one person. Whispered ones don't tell. */
export function differClearly(one: Speaker, other: Speaker): boolean {
  const apart = Math.abs(Math.log2(one.hertz / other.hertz));
  const most = one.longTract === other.longTract ? OTHER_OCTAVES.sameTract : OTHER_OCTAVES.otherTract;
  return Number.isFinite(apart) && apart > most;
}
