import { resample } from '#shared/utils/resample.ts';

/** Arithmetic on samples: loudness, pitch, pace. */

/**
 * Speech whose pace and pitch drift as a person's do; `amount` is the share by which they may. Faster waves make a voice
 * tremble.
 */
export function drift(
  samples: Float32Array,
  sampleRate: number,
  amount: number,
  random: () => number,
  speeds: readonly number[] = [0.4, 0.9, 1.7],
) {
  if (amount === 0) return samples;
  // A few waves, each with a length and a beginning of its own.
  const waves = speeds.map((hertz) => ({
    turn: (2 * Math.PI * hertz * (0.8 + 0.4 * random())) / sampleRate,
    start: 2 * Math.PI * random(),
  }));
  const output = new Float32Array(samples.length);
  let place = 0;
  let length = 0;
  for (; length < output.length && place < samples.length; length++) {
    const at = Math.floor(place);
    const share = place - at;
    const [a, b, c, d] = [samples[at - 1] ?? 0, samples[at] ?? 0, samples[at + 1] ?? 0, samples[at + 2] ?? 0];
    // A curve through four samples keeps the high sounds.
    output[length] = b + 0.5 * share * (c - a + share * (2 * a - 5 * b + 4 * c - d + share * (3 * (b - c) + d - a)));
    let swing = 0;
    for (const { turn, start } of waves) swing += Math.sin(start + turn * length);
    place += 1 + (amount * swing) / waves.length;
  }
  return output.subarray(0, length);
}

/** A quiet room behind the voice, `decibels` against its level. */
export function addBackground(samples: Float32Array, decibels: number, random: () => number) {
  const level = speechLevel(samples) * 10 ** (decibels / 20);
  let rumble = 0;
  for (let i = 0; i < samples.length; i++) {
    rumble = 0.9 * rumble + (random() * 2 - 1);
    samples[i] = samples[i]! + rumble * level * 0.75;
  }
}

const EVEN_LEVEL = 0.13;

/** How loud speech is; the pauses in it do not count. */
export function speechLevel(samples: Float32Array) {
  let energy = 0;
  let count = 0;
  for (const sample of samples) {
    if (Math.abs(sample) < 0.01) continue;
    energy += sample * sample;
    count++;
  }
  return Math.sqrt(energy / Math.max(1, count));
}

/** What brings speech to an even loudness, or to the one that is wanted. */
export function evenGain(samples: Float32Array, wanted = EVEN_LEVEL) {
  const level = speechLevel(samples);
  return level > 0 ? Math.min(4, wanted / level) : 1;
}

/** Peaks bend instead of breaking off. */
export function amplify(samples: Float32Array, gain: number) {
  if (gain === 1) return;
  for (let i = 0; i < samples.length; i++) {
    const sample = (samples[i] ?? 0) * gain;
    const over = Math.abs(sample) - KNEE;
    samples[i] = over > 0 ? Math.sign(sample) * (KNEE + (0.98 - KNEE) * Math.tanh(over / (0.98 - KNEE))) : sample;
  }
}

const KNEE = 0.6;

const PITCH_RATE = 8000;
/** 60 to 400 hertz. */
const LAGS = { from: 20, to: 133 };
const PITCH_WINDOW = 256;

/** How like itself a voice is from one vibration to the next. That of a low or rough one changes more. */
const LIKE_ITSELF = { clear: 0.8, rough: 0.6 };
/** Less voice than this may be noise. */
const LEAST_VOICED = 0.15;

/** The middle pitch of the voiced parts in hertz, 0 when there are none. */
export function pitchOf(samples: Float32Array, sampleRate: number) {
  const voicedIn = (likeness: number) => {
    const melody = melodyOf(samples.subarray(0, sampleRate * 8), sampleRate, 0.05, likeness);
    const voiced = melody.filter((hertz) => hertz > 0).sort();
    return { hertz: voiced[voiced.length >> 1] ?? 0, isSure: voiced.length >= melody.length * LEAST_VOICED };
  };
  const clear = voicedIn(LIKE_ITSELF.clear);
  const rough = clear.isSure ? clear : voicedIn(LIKE_ITSELF.rough);
  return rough.isSure ? rough.hertz : clear.hertz;
}

/** The pitch of each moment in hertz, 0 where nothing is voiced. */
export function melodyOf(
  samples: Float32Array,
  sampleRate: number,
  stepSeconds: number,
  least = LIKE_ITSELF.clear,
): Float64Array {
  const speech = resample(samples, sampleRate, PITCH_RATE);
  const step = stepSeconds * PITCH_RATE;
  const moments = Math.max(0, Math.ceil((speech.length - PITCH_WINDOW - LAGS.to - 1) / step));
  return Float64Array.from({ length: moments }, (_, moment) => pitchAt(speech, Math.round(moment * step), least));
}

function pitchAt(speech: Float32Array, start: number, least: number) {
  const here = speech.subarray(start, start + PITCH_WINDOW);
  const energy = dot(here, here);
  if (energy / PITCH_WINDOW < 1e-4) return 0;
  let best = { likeness: least, lag: 0 };
  const likenesses = new Float64Array(LAGS.to + 2);
  for (let lag = LAGS.from - 1; lag <= LAGS.to + 1; lag++) {
    const there = speech.subarray(start + lag, start + lag + PITCH_WINDOW);
    likenesses[lag] = dot(here, there) / Math.sqrt(energy * dot(there, there) + 1e-9);
  }
  for (let lag = LAGS.from; lag <= LAGS.to; lag++) {
    const [before, likeness, after] = [likenesses[lag - 1]!, likenesses[lag]!, likenesses[lag + 1]!];
    if (likeness <= best.likeness * 1.02 || likeness < before || likeness < after) continue;
    // The true peak lies between the samples.
    best = { likeness, lag: lag + (before - after) / (2 * (before - 2 * likeness + after) - 1e-9) };
  }
  return best.lag > 0 ? PITCH_RATE / best.lag : 0;
}

function dot(a: Float32Array, b: Float32Array) {
  let sum = 0;
  for (let i = 0; i < a.length; i++) sum += (a[i] ?? 0) * (b[i] ?? 0);
  return sum;
}
