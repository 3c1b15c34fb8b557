/*
 * Makes the sounds of engines, vehicles, signals and electric devices by laying hisses, bursts,
 * struck tones and calls into one output buffer. readPrompt matches an entry's words against a
 * clause of the description, and makeLayer then calls that entry's make with a buffer and a scene.
 * Sounds made of separate events take their starting times from moments, while steady ones span
 * the whole scene. Where inner beats should go on by themselves, times is set to undefined, so
 * that a number in the description does not cut them short.
 */
import { between, burst, call, hiss, strike, wander } from './craft.ts';
import { moments, RINGS, type Scene, type Sound } from './scene.ts';

const engine =
  (hertz: number, throat: number) =>
  (output: Float32Array, { random, seconds, pace, weight }: Scene): void => {
    // One drift serves both parts, so their pitches keep the ratio 2.02 while they waver.
    const speed = wander(random, seconds, 0.7, 0.85, 1.25);
    for (const [part, level] of [
      [1, 1.5],
      [2.02, 0.7],
    ] as const)
      call(output, random, 0, {
        seconds,
        // Pace raises the pitch but not the throat: engine(42, 260) at pace 1.5 has its second
        // part at 42 * 2.02 * 1.5, about 127 Hz before the drift.
        pitch: (share) => hertz * part * pace * speed(share * seconds),
        throat: (share) => throat * speed(share * seconds),
        sharpness: 0.8,
        breath: 0.25,
        level: level * weight,
        edge: 0.02,
      });
  };

/**
 * The length is divided by the pace just as moments divides the gap. The siren has 2 s for both,
 * so each sweep begins where the last one ends, also at pace 1.5, where both are 1.33 s.
 */
const sweeping =
  (every: number, seconds: number, pitch: (share: number) => number, throat?: number) =>
  (output: Float32Array, scene: Scene): void => {
    for (const at of moments(scene, every))
      call(output, scene.random, at, {
        seconds: seconds / scene.pace,
        pitch,
        ...(throat && { throat: () => throat, sharpness: 1 }),
        level: 0.7,
        edge: 0.04,
      });
  };

function train(output: Float32Array, scene: Scene) {
  const { random } = scene;
  hiss(output, random, { hertz: 170, part: 'low', level: () => 0.7 });
  // The four hits form two pairs 0.13 s apart, and their delays shrink with the pace so that the
  // pattern still fits into its 0.95 s.
  for (const at of moments({ ...scene, times: undefined }, 0.95))
    for (const late of [0, 0.13, 0.42, 0.55]) {
      burst(output, random, at + late / scene.pace, { hertz: 500, decay: 0.03, level: 1.1 });
      strike(output, at + late / scene.pace, RINGS.metal, 0.12);
    }
}

function helicopter(output: Float32Array, scene: Scene) {
  hiss(output, scene.random, { hertz: 900, sharpness: 0.5, level: () => 0.06 });
  for (const at of moments({ ...scene, times: undefined }, 0.085))
    burst(output, scene.random, at, { hertz: 130, part: 'low', decay: 0.025, level: 3, rise: 0.008 });
}

/**
 * A ring is 24 beats of 0.05 s, so 1.2 s, with a pause until the next one at 3 s. Pace moves the
 * rings closer but leaves the trill as it is.
 */
function phone(output: Float32Array, scene: Scene) {
  for (const start of moments(scene, 3))
    for (let beat = 0; beat < 24; beat++)
      strike(output, start + beat * 0.05, [
        { hertz: beat % 2 ? 1390 : 1130, decay: 0.05, level: 0.6 },
        { hertz: beat % 2 ? 3120 : 2740, decay: 0.03, level: 0.25 },
      ]);
}

const beeps = (output: Float32Array, scene: Scene) => {
  for (const at of moments(scene, 0.5))
    call(output, scene.random, at, { seconds: 0.18, pitch: () => 1000, level: 0.6, edge: 0.03 });
};

const jet = (output: Float32Array, { random, seconds }: Scene) => {
  // Goes from 0 at both ends to 1 halfway, so the level climbs from 0.2 to 1.2 and back in a
  // single pass, whatever the pace.
  const pass = (at: number) => Math.sin((Math.PI * at) / seconds) ** 2;
  hiss(output, random, { hertz: (at) => 400 + 500 * pass(at), sharpness: 0.5, level: (at) => 0.2 + pass(at) });
};

const radio = (output: Float32Array, scene: Scene) => {
  hiss(output, scene.random, { hertz: 2500, sharpness: 0.4, level: () => 0.35 });
  for (const at of moments({ ...scene, times: undefined }, 0.2, 0.9))
    burst(output, scene.random, at, { hertz: 3000, decay: 0.004, level: between(scene.random, 0.2, 1.4) });
};

const hum = (output: Float32Array, { random, seconds }: Scene) => {
  for (const [hertz, level] of [
    [50, 0.5],
    [100, 0.6],
    [150, 0.25],
    [300, 0.1],
  ] as const)
    call(output, random, 0, { seconds, pitch: () => hertz, level, edge: 0.02 });
};

/**
 * With 620 and 1250 this gives 620 at share 0, 935 at a quarter, 1250 halfway and 620 again at the
 * end, so sweeps that follow each other join without a jump in pitch.
 */
const wail = (low: number, high: number) => (share: number) => low + (high - low) * Math.sin(Math.PI * share) ** 2;

/**
 * The patterns meet a lowercased clause and must be in lower case. Where matches overlap, the
 * longer wins: "fire engine" is a siren, not an engine.
 */
export const machines: readonly Sound[] = [
  {
    name: 'an engine',
    words: /\b(engines?|cars?|traffic|trucks?|lorry|tractor|motor|drives?|driving|bus)\b/,
    make: engine(42, 260),
  },
  { name: 'a motorcycle', words: /\b(motor(cycle|bike)s?|scooter|chainsaw|lawn ?mower)\b/, make: engine(85, 620) },
  { name: 'a train', words: /\b(trains?|railway|locomotive|subway)\b/, make: train },
  { name: 'a helicopter', words: /\b(helicopters?|chopper)\b/, make: helicopter },
  { name: 'an aeroplane', words: /\b(a(ir|ero)planes?|planes?|jets?|rocket)\b/, make: jet },
  { name: 'a siren', words: /\b(sirens?|ambulance|police|fire engine)\b/, make: sweeping(2, 2, wail(620, 1250), 1400) },
  { name: 'a horn', words: /\b((car |truck )?(horns?|honk\w*)|foghorn)\b/, make: sweeping(1.4, 0.6, () => 415, 900) },
  { name: 'a phone', words: /\b(phones?|telephones?|ringing|ringtone)\b/, make: phone },
  { name: 'beeps', words: /\b(beep\w*|alarms?|monitor|radar)\b/, make: beeps },
  {
    name: 'a laser',
    words: /\b(lasers?|ray gun|zap\w*|sci-?fi)\b/,
    make: sweeping(0.8, 0.3, (share) => 2600 * 0.06 ** share),
  },
  {
    name: 'a whistle',
    words: /\b(whistl\w*|kettle)\b/,
    make: sweeping(1.3, 0.7, (share) => 2300 + 60 * Math.sin(share * 190)),
  },
  { name: 'static', words: /\b(static|radio|white noise|noise|hiss\w*)\b/, make: radio },
  { name: 'humming', words: /\b(hum(s|ming)?|drone|fridge|electric\w*|spaceship)\b/, make: hum },
];
