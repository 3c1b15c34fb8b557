import { resample } from '#shared/utils/resample.ts';
import type { SoundFile } from '../sound/sound-file.ts';

/** Recognises a sound by its course: how loud and how bright it is from moment to moment. */

const RATE = 8000;
/** A hundredth of a second; each step looks a little around itself, so that two recordings need not begin alike. */
const STEP = 80;
const WINDOW = 400;
export const STEPS_PER_SECOND = RATE / STEP;

export interface Course {
  loud: Float32Array;
  bright: Float32Array;
}

export const courseOf = (samples: Float32Array, sampleRate: number, window = WINDOW): Course =>
  trim(measureCourse(samples, sampleRate, window));

function measureCourse(samples: Float32Array, sampleRate: number, window: number): Course {
  const sound = resample(samples, sampleRate, RATE);
  const steps = Math.max(0, Math.floor((sound.length - window) / STEP));
  const loud = new Float32Array(steps);
  const bright = new Float32Array(steps);
  for (let step = 0; step < steps; step++) {
    let energy = 0;
    let change = 0;
    for (let i = step * STEP + 1; i < step * STEP + window; i++) {
      const [before = 0, now = 0] = [sound[i - 1], sound[i]];
      energy += now * now;
      change += (now - before) ** 2;
    }
    loud[step] = Math.log10(energy / window + 1e-5);
    bright[step] = Math.sqrt(change / (energy + 1e-3));
  }
  return { loud, bright };
}

const PIECE_S = 30;

/** The course of a whole film, silence included, so that its steps tell the time. */
export function courseOfFilm(sound: Pick<SoundFile, 'read' | 'sampleRate' | 'seconds'>): Course {
  const steps = Math.ceil(sound.seconds * STEPS_PER_SECOND);
  const whole = { loud: new Float32Array(steps).fill(-5), bright: new Float32Array(steps) };
  let end = 0;
  for (let at = 0; at < sound.seconds; at += PIECE_S) {
    // Each step looks a little beyond itself.
    const samples = sound.read(at, at + PIECE_S + WINDOW / RATE);
    const piece = measureCourse(samples, sound.sampleRate, WINDOW);
    const place = at * STEPS_PER_SECOND;
    const length = Math.min(PIECE_S * STEPS_PER_SECOND, piece.loud.length, steps - place);
    whole.loud.set(piece.loud.subarray(0, length), place);
    whole.bright.set(piece.bright.subarray(0, length), place);
    end = place + length;
  }
  // What is too short to be measured isn't silent: in the middle of a word it would make the whole sound another one.
  return { loud: whole.loud.subarray(0, end), bright: whole.bright.subarray(0, end) };
}

/** How alike a sound is to what is heard from one step of a film on. */
export const likenessAt = (film: Course, sound: Course, step: number) =>
  (correlate(sound.loud, film.loud, -step) + correlate(sound.bright, film.bright, -step)) / 2;

/** Without the silence around it, so that two recordings of one sound begin together. */
function trim({ loud, bright }: Course): Course {
  // One by one: a long recording has more moments than a call takes arguments.
  const floor = loud.reduce((highest, level) => Math.max(highest, level), -Infinity) - 2;
  const first = loud.findIndex((level) => level > floor);
  const last = loud.findLastIndex((level) => level > floor);
  return { loud: loud.subarray(first, last + 1), bright: bright.subarray(first, last + 1) };
}

function correlate(a: Float32Array, b: Float32Array, shift: number) {
  const from = Math.max(0, shift);
  const to = Math.min(a.length, b.length + shift);
  const count = to - from;
  if (count < Math.min(a.length, b.length) * 0.8) return 0;
  const sum = { a: 0, b: 0, aa: 0, bb: 0, ab: 0 };
  for (let i = from; i < to; i++) {
    const [x = 0, y = 0] = [a[i], b[i - shift]];
    sum.a += x;
    sum.b += y;
    sum.aa += x * x;
    sum.bb += y * y;
    sum.ab += x * y;
  }
  const spread = Math.sqrt((sum.aa - sum.a ** 2 / count) * (sum.bb - sum.b ** 2 / count));
  return spread > 1e-6 ? (sum.ab - (sum.a * sum.b) / count) / spread : 0;
}
