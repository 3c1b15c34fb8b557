import { createObjectUrl, revokeObjectUrl } from '../files/object-url.ts';

const PROBE_TIMEOUT_MS = 10_000;

/** The length of a sound file in seconds; null when it can't be told, as for recordings without a known end. */
export async function probeAudioDuration(file: Blob): Promise<number | null> {
  const address = createObjectUrl(file);
  if (!address || typeof Audio === 'undefined') return null;
  const audio = new Audio();
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    const seconds = await new Promise<number>((resolve) => {
      timer = setTimeout(() => resolve(NaN), PROBE_TIMEOUT_MS);
      audio.addEventListener('loadedmetadata', () => resolve(audio.duration));
      audio.addEventListener('error', () => resolve(NaN));
      audio.preload = 'metadata';
      audio.src = address;
    });
    return Number.isFinite(seconds) ? seconds : null;
  } finally {
    clearTimeout(timer);
    audio.removeAttribute('src');
    revokeObjectUrl(address);
  }
}
