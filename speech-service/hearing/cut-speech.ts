/*
 * Divides a long stretch evenly, then moves each inner cut to the quietest moment nearby;
 * neighbouring parts share that cut, so nothing is lost.
 */
import type { Stretch } from './detector.ts';
import type { SoundFile } from '../sound/sound-file.ts';

type Readable = Pick<SoundFile, 'read' | 'sampleRate'>;

/** Somebody who speaks on and on is cut where the voice is quietest, which is mostly between two words. */
export function cutSpeech(sound: Readable, { start, end }: Stretch, longest: number): Stretch[] {
  // 20 s with a `longest` of 8 make 3 parts, cut near 6.67 s and 13.33 s.
  const parts = Math.ceil((end - start) / longest);
  const seconds = (end - start) / parts;
  const places = Array.from({ length: parts - 1 }, (_, i) => quietest(sound, start + (i + 1) * seconds));
  return [start, ...places].map((from, i) => ({ start: from, end: places[i] ?? end }));
}

const AROUND_S = 1;
const MOMENT_S = 0.04;

function quietest(sound: Readable, middle: number) {
  const samples = sound.read(middle - AROUND_S, middle + AROUND_S);
  const moment = Math.round(MOMENT_S * sound.sampleRate);
  let best = { at: 0, energy: Infinity };
  // An incomplete last moment is left out, since its shorter sum would pass for quiet.
  for (let at = 0; at + moment <= samples.length; at += moment) {
    let energy = 0;
    for (let i = at; i < at + moment; i++) energy += samples[i]! ** 2;
    if (energy < best.energy) best = { at, energy };
  }
  // Half a moment on, the cut falls amid the quiet.
  return middle - AROUND_S + (best.at + moment / 2) / sound.sampleRate;
}
