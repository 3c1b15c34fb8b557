/*
 * Makes the sounds of people, objects, blows and instruments. Most are written as one event at a
 * given time, and each turns such a maker into the make of a Sound by calling it for every time
 * from moments, which already heeds the pace and the number of times. Sounds with a rhythm of
 * their own, such as footsteps, knocks, applause, the door and the clock, run their own loops
 * instead. Makers can be combined, as the door does with creak and slam.
 */
import { between, burst, call, type Random, strike } from './craft.ts';
import { moments, RINGS, type Scene, type Sound, tuned } from './scene.ts';

/**
 * One footfall: a low thump, a ring on wood or metal, then grains. On loose ground 26 grains
 * scatter from 0.01 to 0.17 s after the step; on firm ground three follow at 0.06, 0.07 and 0.08
 * s.
 */
function step(output: Float32Array, { random, ground, weight }: Scene, at: number) {
  burst(output, random, at, { hertz: 170, part: 'low', decay: 0.035, level: 1.6 * weight });
  if (ground === 'wood' || ground === 'metal') strike(output, at, RINGS[ground], 0.5 * weight);
  const loose = ground === 'gravel' || ground === 'snow' || ground === 'leaves';
  // Loose ground gives way a little later, grain by grain.
  for (let grain = 0; grain < (loose ? 26 : 3); grain++)
    burst(output, random, at + 0.01 + (loose ? between(random, 0, 0.16) : 0.05 + grain * 0.01), {
      hertz: between(random, 1500, ground === 'snow' ? 3000 : 6500),
      decay: loose ? 0.008 : 0.012,
      level: (loose ? 0.5 : 0.18) * between(random, 0.3, 1),
    });
}

const clap = (output: Float32Array, random: Random, at: number, level: number) => {
  // Drawn for each clap, so that no two hands sound quite alike.
  const hertz = between(random, 900, 1900);
  burst(output, random, at, { hertz, sharpness: 1.2, decay: 0.011, level });
};

function applause(output: Float32Array, scene: Scene) {
  const { random, seconds, times } = scene;
  // A number asks for claps that can be counted, so they come singly, 0.5 s apart at normal pace.
  // Without one a crowd of 26 claps to the end of the scene.
  if (times) {
    for (const at of moments(scene, 0.5)) clap(output, random, at, 2);
    return;
  }
  for (let person = 0; person < 26; person++) {
    // Each person keeps a beginning, a tempo and a loudness; only the gaps between claps vary, by
    // a tenth.
    const [begin, every, near] = [between(random, 0, 0.7), between(random, 0.17, 0.3), between(random, 0.15, 0.8)];
    for (let at = begin; at < seconds; at += every * between(random, 0.9, 1.1)) clap(output, random, at, near);
  }
}

const footsteps = (output: Float32Array, scene: Scene) => {
  for (const at of moments(scene, 0.56, 0.05)) step(output, scene, at);
};

/** Three at a time, unless told otherwise. */
function knocks(output: Float32Array, scene: Scene) {
  const { times = 3, weight, random } = scene;
  // Here the number counts knocks, not groups. "Knocks twice" gives one group of two, whereas
  // undefined passes through the && and groups of three return about every 2.6 s.
  for (const start of moments({ ...scene, times: scene.times && 1 }, 2.6, 0.1))
    for (let knock = 0; knock < times; knock++) {
      const at = start + (knock * 0.3) / scene.pace;
      strike(output, at, RINGS.wood, 1.5 * weight);
      burst(output, random, at, { hertz: 240, part: 'low', decay: 0.02, level: weight });
    }
}

const creak = (output: Float32Array, scene: Scene, at: number) => {
  // Pitch and throat are scaled together, so each creak is higher or lower as a whole.
  const height = between(scene.random, 0.8, 1.3);
  call(output, scene.random, at, {
    seconds: 1.3 / scene.pace,
    // Starts at 55 Hz, climbs to about 115 near the middle and sinks below its start, with a
    // faster wobble of 14 Hz on top. The sum stays above zero throughout.
    pitch: (share) => height * (55 + 60 * Math.sin(share * 3.4) + 14 * Math.sin(share * 41)),
    throat: (share) => height * (900 + 700 * share),
    sharpness: 6,
    level: 0.9,
  });
};

const slam = (output: Float32Array, { random, weight }: Scene, at: number) => {
  burst(output, random, at, { hertz: 130, part: 'low', decay: 0.12, level: 4 * weight });
  strike(output, at, RINGS.wood, 1.6 * weight);
  for (const late of [0.05, 0.09]) burst(output, random, at + late, { hertz: 2200, decay: 0.015, level: 0.5 });
};

const door = (output: Float32Array, scene: Scene) => {
  for (const at of moments(scene, 3.5, 0.1)) {
    creak(output, scene, at);
    // The creak lasts 1.3 s, so the slam follows 0.15 s after its end. Both are divided by the
    // pace; changing only one would let them overlap or drift apart.
    slam(output, scene, at + 1.45 / scene.pace);
  }
};

const each =
  (every: number, unevenness: number, make: (output: Float32Array, scene: Scene, at: number) => void) =>
  (output: Float32Array, scene: Scene): void => {
    for (const at of moments(scene, every, unevenness)) make(output, scene, at);
  };

const shatter = (output: Float32Array, { random, weight }: Scene, at: number) => {
  burst(output, random, at, { hertz: 4500, sharpness: 0.5, decay: 0.05, level: 2 * weight });
  for (let piece = 0; piece < 42; piece++) {
    // The square crowds the pieces towards the start: a draw of 0.5 falls at 0.225 s, not 0.45.
    // Later pieces are also quieter, down to a tenth at 0.9 s.
    const late = between(random, 0, 1) ** 2 * 0.9;
    const hertz = between(random, 2200, 9500);
    strike(output, at + late, [{ hertz, decay: between(random, 0.02, 0.12), level: 0.5 * (1 - late) }]);
  }
};

const coin = (output: Float32Array, { random }: Scene, at: number) => {
  const height = between(random, 0.9, 1.15);
  // The gaps between bounces shrink from 0.19 to 0.04 s, and the strength falls with them, to
  // about a fifth at the sixth.
  for (const [bounce, late] of [0, 0.19, 0.32, 0.41, 0.47, 0.51].entries())
    strike(
      output,
      at + late,
      tuned(
        [
          { hertz: 1, decay: 0.12, level: 0.7 },
          { hertz: 1.58, decay: 0.09, level: 0.5 },
        ],
        5200 * height,
      ),
      0.9 ** (bounce * 3),
    );
};

/**
 * The blast and its low body start together; the debris follows between 0.2 and 1.8 s later.
 */
const boom = (output: Float32Array, { random, weight }: Scene, at: number) => {
  burst(output, random, at, { hertz: 1500, sharpness: 0.4, decay: 0.07, level: 3 * weight });
  burst(output, random, at, { hertz: 75, part: 'low', decay: 0.55, level: 9 * weight, rise: 0.006 });
  for (let piece = 0; piece < 30; piece++)
    burst(output, random, at + between(random, 0.2, 1.8), {
      hertz: between(random, 300, 2500),
      decay: 0.02,
      level: 0.35,
    });
};

/**
 * Short decays keep shots apart in a volley: a machine gun has pace 8, so they come about 0.14 s
 * after one another.
 */
const shot = (output: Float32Array, { random, weight }: Scene, at: number) => {
  burst(output, random, at, { hertz: 1900, sharpness: 0.35, decay: 0.022, level: 5 * weight });
  burst(output, random, at, { hertz: 220, part: 'low', decay: 0.09, level: 3 * weight });
};

/**
 * The second beat follows after 0.27 s at any pace; only the 0.85 s from pair to pair shrink.
 */
const heart = (output: Float32Array, _: Scene, at: number) => {
  for (const [late, level] of [
    [0, 1],
    [0.27, 0.7],
  ] as const)
    strike(output, at + late, [
      { hertz: 58, decay: 0.07, level, slide: -0.3 },
      { hertz: 95, decay: 0.03, level: level / 2 },
    ]);
};

const drum = (output: Float32Array, { random }: Scene, at: number) => {
  strike(output, at, [{ hertz: 150, decay: 0.16, level: 1.2, slide: -1 }]);
  burst(output, random, at, { hertz: 1800, decay: 0.02, level: 0.5 });
};

const whoosh = (output: Float32Array, { random, pace }: Scene, at: number) => {
  for (let piece = 0; piece < 24; piece++) {
    // Divided by 23 so that the last of the 24 pieces reaches exactly 1. The swell then returns to
    // zero, and the pitch goes from 350 to about 2950 Hz and back.
    const share = piece / 23;
    const swell = Math.sin(Math.PI * share);
    burst(output, random, at + (share * 0.55) / pace, {
      hertz: 350 + 2600 * swell,
      sharpness: 1.2,
      decay: 0.03,
      rise: 0.03,
      level: swell * 0.8,
    });
  }
};

const sparkle = (output: Float32Array, { random }: Scene, at: number) => {
  for (let note = 0; note < 16; note++) {
    // The list holds semitones above the base, and every five notes the run moves up by 0.7
    // octaves: note 0 is 1046 Hz, note 5 about 1699.
    const hertz = 1046 * 2 ** ([0, 2, 4, 7, 9][note % 5]! / 12 + Math.floor(note / 5) * 0.7);
    strike(output, at + note * 0.055, [{ hertz, decay: 0.25, level: between(random, 0.25, 0.5) }]);
  }
};

/**
 * The partials of the bell are ratios, not hertz as in the other rings, so they need tuned: at 330
 * the lowest sounds at 165 Hz.
 */
const ding = (hertz: number) => (output: Float32Array, _: Scene, at: number) =>
  strike(output, at, tuned(RINGS.bell, hertz), 0.6);

/**
 * An entry with several plays once by default, so "a slam" is one slam, while entries without it
 * repeat for as long as there is time.
 */
export const things: readonly Sound[] = [
  { name: 'footsteps', words: /\b(footsteps?|steps|walk\w*|running|runs|stairs)\b/, make: footsteps },
  { name: 'applause', words: /\b(applau\w+|clap\w*|audience)\b/, make: applause },
  { name: 'a heartbeat', words: /\b(heart\w*|pulse)\b/, make: each(0.85, 0.02, heart) },
  { name: 'knocking', words: /\b(knock\w*)\b/, make: knocks },
  { name: 'a door', words: /\b(doors?|gate)\b/, make: door },
  { name: 'creaking', words: /\b(creak\w*|squeak\w*)\b/, make: each(1.9, 0.3, creak) },
  {
    name: 'a slam',
    words: /\b((doors? |gate )?(slam|thud|bang)(s|ming|ging|med)?( (the |a )?(door|gate))?)\b/,
    several: /\b(doors|gates|thuds)\b/,
    make: each(1.8, 0.2, slam),
  },
  {
    name: 'a doorbell',
    words: /\b(door ?bell|ding-?dong)\b/,
    make: each(3, 0, (output, scene, at) => {
      ding(660)(output, scene, at);
      // The second tone is lower and starts while the first still rings.
      ding(528)(output, scene, at + 0.55);
    }),
  },
  { name: 'a bell', words: /\b(bells?|church tower|gong|chiming)\b/, make: each(2.4, 0.01, ding(330)) },
  {
    name: 'a ticking clock',
    words: /\b(clocks?|tick\w*|stopwatch|metronome)\b/,
    make: (output, scene) => {
      // Lives within one call, so each clock starts with the higher tick, wood times 9, and
      // alternates with 7.
      let tock = false;
      for (const at of moments(scene, 0.5)) {
        strike(
          output,
          at,
          tuned(RINGS.wood, tock ? 7 : 9).map((one) => ({ ...one, decay: one.decay / 5 })),
          1,
        );
        tock = !tock;
      }
    },
  },
  {
    name: 'typing',
    words: /\b(typ(ing|es|ewriter)|keyboards?)\b/,
    make: each(0.15, 0.7, (output, { random }, at) => {
      burst(output, random, at, { hertz: between(random, 1800, 3200), sharpness: 2, decay: 0.006, level: 1 });
      // A softer second click 0.06 s later completes each keystroke.
      burst(output, random, at + 0.06, { hertz: 2600, sharpness: 2, decay: 0.004, level: 0.35 });
    }),
  },
  {
    name: 'breaking glass',
    words: /\b(shatter\w*|(glass|window|bottle)\w* (break|smash)\w*|(break|smash)\w* (glass|window|bottle)\w*)\b/,
    several: /\b(glasses|windows|bottles)\b/,
    make: each(2.6, 0.2, shatter),
  },
  { name: 'coins', words: /\b(coins?|money)\b/, make: each(1.1, 0.3, coin) },
  {
    name: 'an explosion',
    words: /\b(explo\w+|bombs?|blast\w*|boom\w*|fireworks?|cannon)\b/,
    several: /\b(explosions|bombs|blasts|booms|fireworks)\b/,
    make: each(3.2, 0.3, boom),
  },
  {
    name: 'a shot',
    words: /\b(gun ?shots?|shots?|(machine[ -])?guns?( ?fire)?|rifle|pistol)\b/,
    several: /\b((gun ?)?shots|guns|machine[ -]gun|gun ?fire)\b/,
    make: each(1.1, 0.3, shot),
  },
  { name: 'drums', words: /\b(drum\w*)\b/, make: each(0.42, 0, drum) },
  { name: 'a whoosh', words: /\b(whoosh\w*|swoosh\w*|swish\w*|sword)\b/, make: each(1.2, 0.2, whoosh) },
  { name: 'magic', words: /\b(magic\w*|sparkl\w*|fairy|spell|chimes?)\b/, make: each(1.9, 0.1, sparkle) },
];
