import { writeWav } from './write-wav.ts';

/** In seconds. */
export const MAX_TRIM_SECONDS = 60;
export const MIN_TRIM_SECONDS = 0.02;
/** Speech keeps all that a voice is made from. */
const LOW_RATE = 22_050;
/** For rounding where a stretch of the full length ends. */
const TOLERANCE = 0.001;

/** A part of a recording, in seconds from its beginning. */
export interface Stretch {
  start: number;
  end: number;
}

/** The sound of a recording or film, at a rate at which long ones fit into memory too. */
export async function decodeToMonoLowRate(file: Blob, rate = LOW_RATE): Promise<AudioBuffer> {
  return new OfflineAudioContext(1, 1, rate).decodeAudioData(await file.arrayBuffer());
}

/** A stretch of it with all channels as one. */
export function sliceToMono(sound: AudioBuffer, { start, end }: Stretch): Float32Array {
  const { sampleRate, numberOfChannels } = sound;
  const from = Math.floor(start * sampleRate);
  const samples = new Float32Array(Math.max(0, Math.floor(end * sampleRate) - from));
  for (let channel = 0; channel < numberOfChannels; channel++) {
    const all = sound.getChannelData(channel);
    for (let place = 0; place < samples.length; place++) samples[place]! += (all[from + place] ?? 0) / numberOfChannels;
  }
  return samples;
}

export function trimmedAudio(sound: AudioBuffer, stretch: Stretch): Blob {
  const { start, end } = stretch;
  const length = end - start;
  const valid =
    start >= 0 && end <= sound.duration && length >= MIN_TRIM_SECONDS && length <= MAX_TRIM_SECONDS + TOLERANCE;
  if (!valid) throw new RangeError('Invalid trim range');
  return writeWav(sliceToMono(sound, stretch), sound.sampleRate);
}

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** These two move one end. Beyond the longest stretch the other end follows. */
export function moveStart({ end }: Stretch, to: number): Stretch {
  const start = within(to, 0, end - MIN_TRIM_SECONDS);
  return { start, end: Math.min(end, start + MAX_TRIM_SECONDS) };
}

export function moveEnd({ start }: Stretch, to: number, duration: number): Stretch {
  const end = within(to, start + MIN_TRIM_SECONDS, duration);
  return { start: Math.max(start, end - MAX_TRIM_SECONDS), end };
}

export function moveStretch({ start, end }: Stretch, to: number, duration: number): Stretch {
  const length = end - start;
  const moved = within(to, 0, duration - length);
  return { start: moved, end: Math.min(duration, moved + length) };
}
