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

/** The loudness of a clip along its length, from 0 to 1. */
export async function loadPeaks(url: string, signal: AbortSignal) {
  const response = await fetch(url, { signal });
  if (!response.ok || Number(response.headers.get('Content-Length')) > MAX_BYTES) {
    await response.body?.cancel();
    throw new Error('The sound cannot be drawn');
  }
  // An offline context holds no device: any number of clips may be decoded at once.
  const decoder = new OfflineAudioContext(1, 1, 8000);
  const sound = await decoder.decodeAudioData(await response.arrayBuffer());
  signal.throwIfAborted();
  const channels = Array.from({ length: sound.numberOfChannels }, (_, channel) => sound.getChannelData(channel));
  const count = Math.min(COUNT, sound.length);
  const edge = (index: number) => Math.floor((index * sound.length) / count);
  const peaks = Float32Array.from({ length: count }, (_, index) => loudest(channels, edge(index), edge(index + 1)));
  return { peaks, duration: sound.duration };
}
