const WINDOW = 1024;
const SMOOTHING = 0.72;
const READ = 512;
/** Speech is quiet against what a microphone can take. */
const GAIN = 4;

/** Tells how loud a stream is, from 0 to 1, with each drawn frame. Gives the stop function. */
export function startInputLevelMonitor(stream: MediaStream, onLevel: (level: number) => void): () => void {
  const context = new AudioContext();
  const source = context.createMediaStreamSource(stream);
  const analyser = new AnalyserNode(context, { fftSize: WINDOW, smoothingTimeConstant: SMOOTHING });
  // Only what leads to the output runs, and nobody wants to hear themselves.
  const silence = new GainNode(context, { gain: 0 });
  source.connect(analyser).connect(silence).connect(context.destination);
  void context.resume().catch(() => {});
  const samples = new Float32Array(READ);
  let frame = requestAnimationFrame(function read() {
    frame = requestAnimationFrame(read);
    analyser.getFloatTimeDomainData(samples);
    onLevel(levelOf(samples));
  });
  let running = true;
  return () => {
    if (!running) return;
    running = false;
    cancelAnimationFrame(frame);
    source.disconnect();
    void context.close().catch(() => {});
    onLevel(0);
  };
}

export const levelOf = (samples: Float32Array): number =>
  Math.min(1, GAIN * Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length));
