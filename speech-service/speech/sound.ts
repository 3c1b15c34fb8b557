/** Arithmetic on samples: rates, loudness, pitch. */

const TAPS = 16;

/** Another sample rate without audible mirror tones. */
export function resample(samples: Float32Array, from: number, to: number): Float32Array<ArrayBuffer> {
  // Even at an equal rate the caller gets a copy, which it may change without touching the input.
  if (from === to) return Float32Array.from(samples);
  const output = new Float32Array(Math.round((samples.length * to) / from));
  // Going down, the filter must cut at the new, lower limit and so grows wider: 48000 to 24000
  // gives a cutoff of 0.5 and a reach of 16, while going up keeps 1 and 8.
  const cutoff = Math.min(1, to / from);
  const reach = Math.ceil(TAPS / 2 / cutoff);
  const kernel = kernelTable(cutoff, reach);
  for (let i = 0; i < output.length; i++) {
    const position = (i * from) / to;
    const middle = Math.floor(position);
    // Where the row of the nearest phase begins in the table. Rounding can give 256 itself, hence
    // the one extra row.
    const phase = Math.round((position - middle) * PHASES) * reach * 2;
    let sum = 0;
    for (let tap = 0; tap < reach * 2; tap++)
      sum += (samples[middle - reach + 1 + tap] ?? 0) * (kernel[phase + tap] ?? 0);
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
      // The distance from the wanted place to the sample under this tap; at phase 0 it is zero for
      // tap `reach - 1`, the sample at `middle`.
      const x = tap - reach + 1 - phase / PHASES;
      const window = Math.abs(x) < reach ? 0.5 + 0.5 * Math.cos((Math.PI * x) / reach) : 0;
      const sinc = x === 0 ? 1 : Math.sin(Math.PI * cutoff * x) / (Math.PI * cutoff * x);
      // The factor `cutoff` makes up for the wider sinc, so the loudness stays.
      table[phase * reach * 2 + tap] = sinc * cutoff * window;
    }
  return table;
}

const EVEN_LEVEL = 0.13;

/** What brings speech to an even loudness; the pauses in it do not count. */
export function evenGain(samples: Float32Array) {
  let energy = 0;
  let count = 0;
  for (const sample of samples) {
    if (Math.abs(sample) < 0.01) continue;
    energy += sample * sample;
    count++;
  }
  // At most fourfold, so that faint speech does not bring its noise up with it: a level of 0.02
  // would ask for 6.5 and gets 4. Silence keeps 1.
  return count > 0 ? Math.min(4, EVEN_LEVEL / Math.sqrt(energy / count)) : 1;
}

/** Peaks bend instead of breaking off. */
export function amplify(samples: Float32Array, gain: number) {
  if (gain === 1) return;
  for (let i = 0; i < samples.length; i++) {
    const sample = (samples[i] ?? 0) * gain;
    const over = Math.abs(sample) - KNEE;
    // Below the knee nothing changes; above it the curve nears 0.98 without passing it. A sample
    // of 0.5 with gain 2 becomes about 0.9 instead of 1.
    samples[i] = over > 0 ? Math.sign(sample) * (KNEE + (0.98 - KNEE) * Math.tanh(over / (0.98 - KNEE))) : sample;
  }
}

const KNEE = 0.6;

/** The middle pitch of the voiced parts in hertz, 0 when there are none. */
export function pitchOf(samples: Float32Array, sampleRate: number) {
  const speech = resample(samples.subarray(0, sampleRate * 8), sampleRate, 8000);
  const window = 256;
  const found: number[] = [];
  // Windows of 32 milliseconds, one every 50; the 134 leave room for the longest lag.
  for (let start = 0; start + window + 134 < speech.length; start += 400) {
    const here = speech.subarray(start, start + window);
    const energy = dot(here, here);
    if (energy / window < 1e-4) continue;
    let best = { likeness: 0.8, lag: 0 };
    // 60 to 400 hertz.
    for (let lag = 20; lag <= 133; lag++) {
      const there = speech.subarray(start + lag, start + lag + window);
      const likeness = dot(here, there) / Math.sqrt(energy * dot(there, there) + 1e-9);
      // A voice also resembles itself after two or three periods. A longer lag must be clearly
      // better, or 200 hertz, at lag 40, could be taken for 100, at lag 80.
      if (likeness > best.likeness * 1.02) best = { likeness, lag };
    }
    if (best.lag > 0) found.push(8000 / best.lag);
  }
  found.sort((a, b) => a - b);
  // The median, so that a few windows heard an octave off do not move it.
  return found[found.length >> 1] ?? 0;
}

function dot(a: Float32Array, b: Float32Array) {
  let sum = 0;
  for (let i = 0; i < a.length; i++) sum += (a[i] ?? 0) * (b[i] ?? 0);
  return sum;
}
