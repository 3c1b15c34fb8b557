/** In the order in which they are tried. */
const AUDIO_TYPES = [
  'audio/webm;codecs=opus',
  'audio/webm',
  'audio/ogg;codecs=opus',
  'audio/ogg',
  'audio/mp4',
] as const;
const SLICE_MS = 250;

/** The file ending for what a recorder says that it writes. */
export function extensionForMime(type: string): 'ogg' | 'm4a' | 'webm' {
  const lower = type.toLowerCase();
  if (lower.includes('ogg')) return 'ogg';
  return lower.includes('mp4') || lower.includes('aac') ? 'm4a' : 'webm';
}

interface RecorderHandlers {
  /** Never told of an empty piece. */
  onChunk: (chunk: Blob) => void;
  onStop: () => void;
}

/**
 * Starts recording in the first format that works; `undefined` where none does. Some systems refuse a format only when
 * the recording starts.
 */
export function startSupportedMediaRecorder(
  stream: MediaStream,
  { onChunk, onStop }: RecorderHandlers,
): MediaRecorder | undefined {
  if (typeof MediaRecorder === 'undefined') return undefined;
  const supported = AUDIO_TYPES.filter((type) => MediaRecorder.isTypeSupported?.(type) ?? true);
  for (const mimeType of [...supported, undefined]) {
    const attempt = new AbortController();
    const { signal } = attempt;
    try {
      const recorder = new MediaRecorder(stream, mimeType && { mimeType });
      recorder.addEventListener('dataavailable', ({ data }) => data.size > 0 && onChunk(data), { signal });
      recorder.addEventListener('stop', onStop, { signal });
      recorder.start(SLICE_MS);
      return recorder;
    } catch {
      attempt.abort();
    }
  }
  return undefined;
}
