import { clamp, type Voice } from './voice.ts';

/** How a mood bends a voice: semitone-like pitch steps, speed and loudness. */
interface Mood {
  pitch: number;
  speed: number;
  volume: number;
}

/** In the order of the eight weights that the application sends. */
const MOODS: readonly [RegExp, Mood][] = [
  [/happ|joy|cheer|excit|laugh|fröhlich/i, { pitch: 14, speed: 1.12, volume: 1.1 }],
  [/ang(er|ry)|furious|shout|loud/i, { pitch: 4, speed: 1.15, volume: 1.5 }],
  [/sad|sorrow|cry/i, { pitch: -12, speed: 0.82, volume: 0.75 }],
  [/afraid|fear|scared|nervous/i, { pitch: 12, speed: 1.2, volume: 0.8 }],
  [/disgust/i, { pitch: -10, speed: 0.9, volume: 1 }],
  [/melanchol|tired|slow/i, { pitch: -8, speed: 0.78, volume: 0.8 }],
  [/surpris|fast|quick|hurr/i, { pitch: 22, speed: 1.2, volume: 1.1 }],
  [/calm|soft|gentl|quiet|whisper/i, { pitch: -3, speed: 0.9, volume: 0.7 }],
];

export const weightsOf = (description: string, strength = 1) =>
  MOODS.map(([words]) => (words.test(description) ? strength : 0));

export function deliver(voice: Voice, speed: number, weights: readonly number[]) {
  let pitch = voice.pitch;
  let pace = speed;
  let volume = 1;
  for (const [i, [, mood]] of MOODS.entries()) {
    const weight = clamp(weights[i] ?? 0, 0, 1);
    pitch += mood.pitch * weight;
    pace *= mood.speed ** weight;
    volume *= mood.volume ** weight;
  }
  return { voice: { ...voice, pitch: clamp(pitch, 0, 99) }, speed: pace, volume };
}
