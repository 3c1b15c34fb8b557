/*
 * Makes the sounds of weather, water, fire and small animals from filtered noise and many short
 * events. Most sounds lay a steady bed with hiss, often swelling along a curve from wander, and
 * scatter drops, crackles or notes over it at the times that moments yields. The scene's weight
 * sets how strong many of them are, and for rain and fire also how dense. All random values come
 * from the scene's one source, so the order of the draws is part of the result.
 */
import { between, burst, call, hiss, strike, wander } from './craft.ts';
import { moments, RINGS, type Scene, type Sound } from './scene.ts';

function rain(output: Float32Array, scene: Scene) {
  const { random, seconds, weight, ground } = scene;
  const swell = wander(random, seconds, 0.5, 0.75, 1);
  hiss(output, random, { hertz: 5200, sharpness: 0.5, level: (at) => 0.12 * weight * swell(at) });
  // Only metal and glass ring under rain; on other ground, wood included, the drops stay plain
  // bursts.
  const hard = ground === 'metal' || ground === 'glass' ? RINGS[ground] : undefined;
  // Weight stands in for the pace, so heavy rain has more drops: at 1.5 they come about 0.0053 s
  // apart instead of 0.008. On ringing ground they are sparser, as each drop also strikes several
  // partials.
  for (const at of moments({ ...scene, times: undefined, pace: weight }, hard ? 0.02 : 0.008, 0.9)) {
    // The cube makes most drops quiet and a few loud: a draw of 0.6 gives 0.17, while 1 gives 0.8.
    const level = between(random, 0.2, 1) ** 3 * 0.8;
    burst(output, random, at, { hertz: between(random, 1800, 7000), decay: 0.004, level });
    if (hard) {
      const height = between(random, 0.7, 1.3);
      // One factor for all partials keeps their ratios, so each drop sounds like the same
      // material. The partials are copied because RINGS is shared with other sounds.
      const ring = hard.map((one) => ({ ...one, hertz: one.hertz * height, decay: one.decay * 0.4 }));
      strike(output, at, ring, level * 0.22);
    }
  }
}

function thunder(output: Float32Array, scene: Scene) {
  const { random } = scene;
  for (const at of moments(scene, 7, 0.3)) {
    burst(output, random, at, { hertz: 900, sharpness: 0.4, decay: 0.12, level: 1.2, rise: 0.01 });
    // The rolls begin with the crack and spread over up to 8 * 0.45 = 3.6 s. Each delay is drawn
    // anew, so they may come out of order; the divisor brings the ninth down to a third.
    for (let roll = 0; roll < 9; roll++)
      burst(output, random, at + roll * between(random, 0.15, 0.45), {
        hertz: between(random, 50, 140),
        part: 'low',
        decay: between(random, 0.3, 0.8),
        level: (3.2 * between(random, 0.4, 1)) / (1 + roll * 0.25),
        rise: 0.08,
      });
  }
}

function wind(output: Float32Array, { random, seconds, weight }: Scene) {
  for (const [low, high, sharpness] of [
    [180, 620, 1.6],
    [500, 1300, 5],
  ] as const) {
    // Weight lifts only the upper limit, and by its root: at 1.5 the 620 Hz become about 759.
    const height = wander(random, seconds, 0.6, low, high * Math.sqrt(weight));
    const loud = wander(random, seconds, 0.7, 0.15, 1);
    // The narrower band is also the quieter one, as its level is divided by its sharpness.
    hiss(output, random, { hertz: height, sharpness, level: (at) => (loud(at) * 1.2 * weight) / sharpness });
  }
}

function sea(output: Float32Array, scene: Scene) {
  const { random } = scene;
  hiss(output, random, { hertz: 260, part: 'low', level: () => 0.35 });
  for (const start of moments(scene, 6, 0.2)) {
    const length = between(random, 5, 7);
    // A wave begins a second before its start. The clamp keeps it silent before and after, and a
    // negative course would turn into NaN under the power of 0.6.
    const course = (at: number) => Math.max(0, Math.min(1, (at - start + 1) / length));
    // The power moves the crest forward to a course of about 0.31, so a wave of 6 s swells for
    // about 1.9 s and ebbs for the rest.
    const swell = (at: number) => Math.sin(Math.PI * course(at) ** 0.6) ** 2;
    hiss(output, random, { hertz: (at) => 500 + 2600 * swell(at), sharpness: 0.5, level: (at) => swell(at) * 0.5 });
  }
}

function stream(output: Float32Array, scene: Scene) {
  const { random, seconds, weight } = scene;
  const swell = wander(random, seconds, 2, 0.6, 1);
  hiss(output, random, { hertz: 1300, sharpness: 0.6, level: (at) => 0.12 * weight * swell(at) });
  for (const at of moments({ ...scene, times: undefined }, 0.03, 0.9)) {
    const hertz = between(random, 350, 1500);
    strike(output, at, [{ hertz, decay: between(random, 0.01, 0.03), level: between(random, 0.05, 0.3), slide: 0.7 }]);
  }
}

function fire(output: Float32Array, scene: Scene) {
  const { random, seconds, weight } = scene;
  const flame = wander(random, seconds, 5, 0.4, 1);
  hiss(output, random, { hertz: 240, part: 'low', level: (at) => 0.35 * weight * flame(at) });
  for (const at of moments({ ...scene, times: undefined, pace: weight }, 0.055, 0.95)) {
    // The fourth power leaves few loud cracks: a draw of 0.55 gives 0.2, while 1 gives 2.2.
    const level = between(random, 0.1, 1) ** 4 * 2.2;
    burst(output, random, at, { hertz: between(random, 900, 5000), sharpness: 1.5, decay: 0.005, level });
  }
}

function birds(output: Float32Array, scene: Scene) {
  const { random } = scene;
  for (const at of moments(scene, 0.9, 0.6)) {
    // The values drawn here hold for a whole song, so its notes belong together; only their level
    // is drawn note by note.
    const [height, notes] = [between(random, 2400, 5200), Math.ceil(between(random, 2, 6))];
    const [rise, length] = [between(random, -0.3, 0.4), between(random, 0.05, 0.13)];
    for (let note = 0; note < notes; note++)
      call(output, random, at + note * length * 1.5, {
        seconds: length,
        // The exponent counts octaves. A rise of 0.4 ends a note about 1.32 times higher than it
        // began, apart from the warble, and each further note lies 0.04 octaves lower.
        pitch: (share) => height * 2 ** (rise * share + 0.08 * Math.sin(share * 18) - note * 0.04),
        level: between(random, 0.25, 0.6),
        edge: 0.3,
      });
  }
}

function crickets(output: Float32Array, scene: Scene) {
  const { random, seconds } = scene;
  // Each height is one insect with its own loudness and rhythm. It chirps in four pulses of 0.016
  // s, with 0.006 s of silence between them.
  for (const height of [4300, 4750, 5100]) {
    const far = between(random, 0.12, 0.4);
    for (const at of moments({ ...scene, times: undefined }, between(random, 0.4, 0.65), 0.05))
      for (let pulse = 0; pulse < 4 && at < seconds; pulse++)
        call(output, random, at + pulse * 0.022, { seconds: 0.016, pitch: () => height, level: far, edge: 0.4 });
  }
}

const drips = (output: Float32Array, scene: Scene) => {
  for (const at of moments(scene, 1.1, 0.35)) {
    const hertz = between(scene.random, 650, 1100);
    strike(output, at, [{ hertz, decay: 0.04, level: 0.8, slide: 1.1 }]);
    burst(output, scene.random, at, { hertz: 4000, decay: 0.004, level: 0.4 });
  }
};

const waterfall = (output: Float32Array, { random, weight }: Scene) => {
  hiss(output, random, { hertz: 900, sharpness: 0.35, level: () => 0.35 * weight });
  hiss(output, random, { hertz: 140, part: 'low', level: () => 0.5 * weight });
};

const bubbles = (output: Float32Array, scene: Scene) => {
  for (const at of moments(scene, 0.09, 0.9))
    strike(output, at, [{ hertz: between(scene.random, 250, 900), decay: 0.03, level: 0.5, slide: 1.2 }]);
};

/**
 * Words may stand in several entries: "storm" matches rain, thunder and wind at the very same
 * place, and soundsIn keeps all three. Of "running water" only the stream is kept, since it is
 * longer than the "running" of footsteps.
 */
export const nature: readonly Sound[] = [
  { name: 'rain', words: /\b(rain(s|ing|y|drops?|fall|storm)?|drizzl\w+|downpour|hail\w*|storm\w*)\b/, make: rain },
  { name: 'thunder', words: /\b(thunder\w*|lightning|storm|stormy)\b/, make: thunder },
  { name: 'wind', words: /\b(winds?|windy|breeze|gusts?|blizzard|storm|stormy|hurricane|tornado)\b/, make: wind },
  { name: 'waves', words: /\b(waves?|sea|ocean|surf|beach|shore|coast)\b/, make: sea },
  { name: 'stream', words: /\b(streams?|rivers?|brooks?|creek|fountain|running water|water flow\w*)\b/, make: stream },
  { name: 'waterfall', words: /\b(waterfalls?|rapids|shower)\b/, make: waterfall },
  { name: 'dripping water', words: /\b(drip\w*|drops?|leak\w*|tap|faucet)\b/, make: drips },
  { name: 'bubbles', words: /\b(bubbl\w+|boil\w*|underwater|gurgl\w+)\b/, make: bubbles },
  { name: 'fire', words: /\b(fires?|campfire|fireplace|flames?|burn\w*|crackl\w+|bonfire)\b/, make: fire },
  { name: 'birds', words: /\b(birds?|birdsong|chirp\w*|tweet\w*|sparrows?|robins?|forest|garden)\b/, make: birds },
  { name: 'crickets', words: /\b(crickets?|cicadas?|grasshoppers?|summer night|insects)\b/, make: crickets },
];
