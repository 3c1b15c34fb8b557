const TAPS = 16;
/** The last one: a sound that goes on and on comes in many pieces. */
let kernel: { cutoff: number; table: Float32Array } | undefined;

/** Another sample rate without audible mirror tones. */
export function resample(samples: Float32Array, from: number, to: number): Float32Array<ArrayBuffer> {
  if (from === to) return Float32Array.from(samples);
  const output = new Float32Array(Math.round((samples.length * to) / from));
  const cutoff = Math.min(1, to / from);
  const reach = Math.ceil(TAPS / 2 / cutoff);
  if (kernel?.cutoff !== cutoff) kernel = { cutoff, table: kernelTable(cutoff, reach) };
  const { table } = kernel;
  for (let i = 0; i < output.length; i++) {
    const position = (i * from) / to;
    const middle = Math.floor(position);
    const phase = Math.round((position - middle) * PHASES) * reach * 2;
    let sum = 0;
    for (let tap = 0; tap < reach * 2; tap++)
      sum += (samples[middle - reach + 1 + tap] ?? 0) * (table[phase + tap] ?? 0);
    output[i] = sum;
  }
  return output;
}

const PHASES = 256;

/** A windowed sinc for every place between two samples. */
function kernelTable(cutoff: number, reach: number) {
  const table = new Float32Array((PHASES + 1) * reach * 2);
  for (let phase = 0; phase <= PHASES; phase++)
    for (let tap = 0; tap < reach * 2; tap++) {
      const x = tap - reach + 1 - phase / PHASES;
      const window = Math.abs(x) < reach ? 0.5 + 0.5 * Math.cos((Math.PI * x) / reach) : 0;
      const sinc = x === 0 ? 1 : Math.sin(Math.PI * cutoff * x) / (Math.PI * cutoff * x);
      table[phase * reach * 2 + tap] = sinc * cutoff * window;
    }
  return table;
}
