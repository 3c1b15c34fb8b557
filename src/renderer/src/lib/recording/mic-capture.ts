import { emitFrames, type FrameFormat, WORKLET_URL } from '../audio/frames.ts';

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

/** Hands over what a microphone hears, frame by frame, until the returned stop. */
export async function startMicCapture(
  opening: Promise<MediaStream>,
  onFrame: (frame: Float32Array) => void,
  { sampleRate = 16_000, frameSize = 320, channels = 1 }: Partial<FrameFormat> = {},
) {
  const context = new AudioContext({ sampleRate });
  const close = () => context.close().catch(() => {});
  try {
    // People speak at once: all else is ready when the microphone is open.
    const [stream] = await Promise.all([opening, prepare(context)]);
    const stopFrames = emitFrames(
      context.createMediaStreamSource(stream),
      { sampleRate, frameSize, channels },
      onFrame,
    );
    let stopped: Promise<void> | undefined;
    const stop = () => {
      if (!stopped) stopFrames();
      return (stopped ??= close());
    };
    return Object.assign(stop, { sampleRate, channels });
  } catch (error) {
    await close();
    throw error;
  }
}
