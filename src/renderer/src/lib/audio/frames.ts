export const WORKLET_URL = '/aec-worklet.js';
const PROCESSOR = 'aec-frame-emitter';

export interface FrameFormat {
  sampleRate: number;
  frameSize: number;
  channels: number;
}

/** Brings interleaved samples to another rate by drawing straight lines between them. */
export function resampleInterleavedFrame(
  frame: Float32Array,
  inputRate: number,
  outputRate: number,
  channels: number,
): Float32Array {
  if (inputRate === outputRate || frame.length === 0) return frame;
  const inputFrames = Math.floor(frame.length / channels);
  const outputFrames = Math.max(1, Math.round((inputFrames * outputRate) / inputRate));
  const output = new Float32Array(outputFrames * channels);
  for (let index = 0; index < outputFrames; index++) {
    const position = (index * inputRate) / outputRate;
    const lower = Math.min(Math.floor(position), inputFrames - 1);
    const upper = Math.min(lower + 1, inputFrames - 1);
    for (let channel = 0; channel < channels; channel++) {
      const from = frame[lower * channels + channel] ?? 0;
      const to = frame[upper * channels + channel] ?? 0;
      output[index * channels + channel] = from + (to - from) * (position - lower);
    }
  }
  return output;
}

/** Low-pass stages that keep what the target rate can't hold from folding back into the speech. */
function antiAliasChain(context: BaseAudioContext, sampleRate: number) {
  if (context.sampleRate <= sampleRate) return [];
  return Array.from(
    { length: 3 },
    () => new BiquadFilterNode(context, { type: 'lowpass', frequency: 0.4 * sampleRate, Q: Math.SQRT1_2 }),
  );
}

/**
 * Cuts what `source` plays into frames of the wanted format. The context must have loaded the worklet.
 * Returns the stop function, which leaves the source's other connections alone.
 */
export function emitFrames(source: AudioNode, format: FrameFormat, onFrame: (frame: Float32Array) => void) {
  const { context } = source;
  const { sampleRate, channels } = format;
  const frameSize = Math.max(1, Math.round((format.frameSize * context.sampleRate) / sampleRate));
  const emitter = new AudioWorkletNode(context, PROCESSOR, { processorOptions: { frameSize, channels } });
  emitter.port.onmessage = ({ data }: MessageEvent<Float32Array>) =>
    onFrame(resampleInterleavedFrame(data, context.sampleRate, sampleRate, channels));
  const chain = [...antiAliasChain(context, sampleRate), emitter];
  chain.reduce((from, to) => from.connect(to), source);
  return () => {
    emitter.port.onmessage = null;
    emitter.port.postMessage('end');
    source.disconnect(chain[0] ?? emitter);
    for (const node of chain) node.disconnect();
  };
}
