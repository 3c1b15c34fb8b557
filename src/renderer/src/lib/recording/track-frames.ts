import { resample } from '#shared/utils/resample.ts';

declare global {
  interface Window {
    /** Not in every browser that a shared studio opens in. */
    MediaStreamTrackProcessor?: new (options: { track: MediaStreamTrack; maxBufferSize: number }) => {
      readable: ReadableStream<AudioData>;
    };
  }
}

interface MonoFormat {
  sampleRate: number;
  frameSize: number;
}

/** What comes in hundredths of a second waits for a busy page, for so many of them. */
const MOST_WAITING = 1000;
/** What follows a frame also shapes its last samples. */
const BEYOND_S = 0.002;

/** Cuts sound that goes on and on into frames of another rate, without a seam between them. */
export function frameCutter({ sampleRate, frameSize }: MonoFormat, onFrame: (frame: Float32Array) => void) {
  /** Begins one frame before the next. */
  let heard: Float32Array | undefined;
  return (samples: Float32Array, rate: number): void => {
    const length = Math.round((frameSize * rate) / sampleRate);
    const needed = 2 * length + Math.ceil(rate * BEYOND_S);
    const before = heard ?? new Float32Array(length);
    heard = new Float32Array(before.length + samples.length);
    heard.set(before);
    heard.set(samples, before.length);
    for (; heard.length >= needed; heard = heard.subarray(length))
      onFrame(resample(heard.subarray(0, needed), rate, sampleRate).slice(frameSize, 2 * frameSize));
  };
}

/** Hands over all that a track hears, however late a busy machine gets to it. Returns the way to stop. */
export function readTrack(
  Processor: NonNullable<Window['MediaStreamTrackProcessor']>,
  track: MediaStreamTrack,
  format: MonoFormat,
  onFrame: (frame: Float32Array) => void,
): () => void {
  const life = new AbortController();
  const cut = frameCutter(format, onFrame);
  const hear = new WritableStream<AudioData>({
    write(sound) {
      const samples = new Float32Array(sound.numberOfFrames);
      sound.copyTo(samples, { planeIndex: 0, format: 'f32-planar' });
      cut(samples, sound.sampleRate);
      sound.close();
    },
  });
  const { readable } = new Processor({ track, maxBufferSize: MOST_WAITING });
  readable.pipeTo(hear, { signal: life.signal }).catch(() => {});
  return () => life.abort();
}
