import { emitFrames, type FrameFormat, WORKLET_URL } from '../audio/frames.ts';
import { readTrack } from './track-frames.ts';

type OnFrame = (frame: Float32Array) => void;
type Stop = () => void;

/** A context that may not run says nothing for ever. */
const RESUME_MS = 1000;

async function prepare(context: AudioContext): Promise<void> {
  if (context.state === 'suspended') {
    await Promise.race([context.resume(), new Promise((resolve) => setTimeout(resolve, RESUME_MS))]);
    // The check above has narrowed what the type says of the state.
    if ((context.state as AudioContextState) === 'suspended')
      throw new Error('mic-suspended: the audio context could not be resumed');
  }
  await context.audioWorklet.addModule(WORKLET_URL);
}

/** For browsers that know no other way. On a busy machine sound gets lost: whoever plays waits for none. */
async function listenByContext(opening: Promise<MediaStream>, format: FrameFormat, onFrame: OnFrame): Promise<Stop> {
  // Of the microphone's own rate: Firefox connects no other.
  const context = new AudioContext();
  const close = () => context.close().catch(() => {});
  try {
    // People speak at once: all else is ready when the microphone is open.
    const [stream] = await Promise.all([opening, prepare(context)]);
    const stopFrames = emitFrames(context.createMediaStreamSource(stream), format, onFrame);
    return () => {
      stopFrames();
      void close();
    };
  } catch (error) {
    await close();
    throw error;
  }
}

/** Hands over what a microphone hears, in frames of 20 ms, until the returned stop. */
export async function startMicCapture(
  opening: Promise<MediaStream>,
  sampleRate: number,
  onFrame: OnFrame,
): Promise<Stop> {
  const format = { sampleRate, frameSize: sampleRate / 50, channels: 1 };
  const Processor = window.MediaStreamTrackProcessor;
  if (!Processor) return listenByContext(opening, format, onFrame);
  const [track] = (await opening).getAudioTracks();
  return readTrack(Processor, track!, format, onFrame);
}
