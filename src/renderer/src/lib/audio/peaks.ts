import { decodedAt, findGaps } from './sound-gaps.ts';
import { readWavPeaks } from './wav-peaks.ts';

/** Enough for a strip as wide as the window, whatever the recording's length. */
const COUNT = 4000;
/** Beyond this the decoded sound would fill the page's memory; such a recording is shown without its wave. */
const MAX_BYTES = 256 * 1024 * 1024;

function loudest(channels: readonly Float32Array[], from: number, to: number) {
  let peak = 0;
  for (const channel of channels) {
    for (let index = from; index < to; index++) peak = Math.max(peak, Math.abs(channel[index] ?? 0));
  }
  return peak;
}

interface Peaks {
  peaks: Float32Array<ArrayBuffer>;
  /** In seconds. */
  duration: number;
}

/** Of the clips that were shown last, so that coming back to one draws it at once. */
const known = new Map<string, Peaks>();
const MOST_KNOWN = 50;

/** The loudness of a clip along its length, from 0 to 1. */
export async function loadPeaks(url: string, signal: AbortSignal): Promise<Peaks> {
  const found = known.get(url) ?? (await readPeaks(url, signal));
  known.delete(url);
  known.set(url, found);
  if (known.size > MOST_KNOWN) known.delete(known.keys().next().value!);
  return found;
}

async function readPeaks(url: string, signal: AbortSignal): Promise<Peaks> {
  const response = await fetch(url, { signal });
  if (!response.ok || Number(response.headers.get('Content-Length')) > MAX_BYTES) {
    await response.body?.cancel();
    throw new Error('The sound cannot be drawn');
  }
  const file = await response.blob();
  const plain = await readWavPeaks(file, COUNT, signal);
  if (plain) return plain;
  // An offline context holds no device: any number of clips may be decoded at once.
  const decoder = new OfflineAudioContext(1, 1, 8000);
  const sound = await decoder.decodeAudioData(await file.arrayBuffer());
  signal.throwIfAborted();
  const channels = Array.from({ length: sound.numberOfChannels }, (_, channel) => sound.getChannelData(channel));
  const gaps = await findGaps(file).catch(() => []);
  signal.throwIfAborted();
  const duration = gaps.reduce((sum, { length }) => sum + length, sound.duration);
  const count = Math.min(COUNT, sound.length);
  const edge = (index: number) => Math.round(decodedAt((index * duration) / count, gaps) * sound.sampleRate);
  const peaks = Float32Array.from({ length: count }, (_, index) => loudest(channels, edge(index), edge(index + 1)));
  return { peaks, duration };
}
