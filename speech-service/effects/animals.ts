/*
 * Holds the animal sounds: each entry joins a pattern of words with a function that adds the sound
 * to the output at the moments of a scene. Most are made by one maker of cries from a few numbers
 * for pitch, throat and breath, and the horse by strikes and bursts. The scene's own random source
 * varies each cry a little.
 */
import { between, burst, call, strike } from './craft.ts';
import { moments, RINGS, type Scene, type Sound } from './scene.ts';

/**
 * Draws straight lines between points that are evenly spread from share 0 to 1. For 330, 520, 260
 * a share of 0.25 lies halfway to the second point and gives 425. It needs at least two points.
 */
const bend = (...points: number[]) => {
  const last = points.length - 1;
  return (share: number): number => {
    // Stays just short of the last point, because at share 1 there would be no point after it to
    // reach for.
    const at = Math.min(last - 1e-6, share * last);
    const before = Math.floor(at);
    return points[before]! + (points[before + 1]! - points[before]!) * (at - before);
  };
};

interface Cry {
  every: number;
  seconds: number;
  /**
   * In hertz, spread evenly over the cry however long it lasts.
   */
  pitch: number[];
  /**
   * Without it the cry is a pure tone.
   */
  throat?: number[];
  breath?: number;
  level?: number;
  /** So many right after each other, and how far apart. */
  group?: readonly [count: number, apart: number];
}

/** An animal that always calls in much the same way. */
const cry =
  ({ every, seconds, pitch, throat, breath = 0, level = 1.2, group = [1, 0] }: Cry) =>
  (output: Float32Array, scene: Scene): void => {
    const { random } = scene;
    // A scene with its own number of times gets one cry at each moment, and the group counts only
    // without it.
    const [count, apart] = group;
    for (const at of moments(scene, every, 0.25))
      for (let one = 0; one < (scene.times ? 1 : count); one++) {
        // Drawn once for each cry, so that its whole curve moves up or down together and keeps its
        // shape.
        const height = between(random, 0.93, 1.07);
        // The distance runs from start to start: a second bark comes 0.32 seconds after the first,
        // which lasts 0.187 at most.
        call(output, random, at + one * apart, {
          seconds: seconds * between(random, 0.9, 1.1),
          pitch: (share) => bend(...pitch)(share) * height,
          ...(throat && { throat: bend(...throat) }),
          breath,
          level,
        });
      }
  };

const hooves = (output: Float32Array, scene: Scene) => {
  for (const at of moments(scene, 0.48, 0.04))
    for (const [beat, level] of [0.6, 0.8, 1].entries()) {
      // Three beats at 0, 0.11 and 0.22 seconds, each louder than the last, leave a rest before
      // the next moment about 0.48 seconds on.
      strike(output, at + beat * 0.11, RINGS.wood, level * 0.6);
      burst(output, scene.random, at + beat * 0.11, { hertz: 300, part: 'low', decay: 0.03, level });
    }
};

/**
 * The patterns know only small letters, and match whole words: "cat" is found, but not in
 * "category".
 */
export const animals: readonly Sound[] = [
  {
    name: 'a barking dog',
    words: /\b(dogs?|bark\w*|puppy|puppies|woof)\b/,
    make: cry({
      every: 1.5,
      seconds: 0.17,
      pitch: [330, 520, 260],
      throat: [700, 1150, 650],
      breath: 0.3,
      level: 2.2,
      group: [2, 0.32],
    }),
  },
  {
    name: 'a cat',
    words: /\b(cats?|kitten|meow\w*|miaow\w*|mew\w*)\b/,
    make: cry({ every: 1.9, seconds: 0.75, pitch: [480, 720, 690, 430], throat: [900, 1700, 1900, 900], level: 1.6 }),
  },
  {
    name: 'a howling wolf',
    words: /\b(wolf|wolves|howl\w*|coyotes?)\b/,
    make: cry({ every: 4.5, seconds: 3.4, pitch: [280, 560, 540, 500, 330], throat: [600, 800, 700], level: 1.1 }),
  },
  {
    name: 'an owl',
    words: /\b(owls?|hoot\w*)\b/,
    make: cry({ every: 3, seconds: 0.42, pitch: [370, 400, 360], breath: 0.03, level: 0.7, group: [3, 0.6] }),
  },
  {
    name: 'a cow',
    words: /\b(cows?|cattle|moo\w*)\b/,
    make: cry({ every: 3.4, seconds: 1.7, pitch: [105, 150, 145, 95], throat: [350, 620, 420], level: 2 }),
  },
  {
    name: 'a sheep',
    words: /\b(sheep|lambs?|goats?|bleat\w*)\b/,
    make: cry({
      every: 2,
      seconds: 0.8,
      pitch: [250, 300, 260, 300, 260, 300, 260, 300, 240],
      throat: [900, 1200],
      level: 1.6,
    }),
  },
  {
    name: 'a rooster',
    words: /\b(rooster|cockerel|cock-a-doodle\w*|crow(ing|s)?)\b/,
    make: cry({
      every: 4,
      seconds: 1.7,
      pitch: [420, 700, 520, 950, 900, 600],
      throat: [1200, 1900, 1400],
      level: 1.6,
    }),
  },
  {
    name: 'frogs',
    words: /\b(frogs?|toads?|croak\w*)\b/,
    make: cry({ every: 0.7, seconds: 0.2, pitch: [70, 95, 80], throat: [700, 1100], level: 2, group: [2, 0.25] }),
  },
  {
    name: 'bees',
    words: /\b(bees?|fly|flies|mosquitos?|mosquitoes|wasps?|buzz\w*)\b/,
    make: cry({ every: 1.3, seconds: 1.7, pitch: [205, 235, 215, 240, 210], throat: [900, 1300, 1000], level: 1 }),
  },
  { name: 'a horse', words: /\b(horses?|hooves|gallop\w*|trot\w*)\b/, make: hooves },
];
