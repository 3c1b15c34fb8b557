import { clamp, type Voice } from './voice.ts';

/** How a mood bends a voice: semitone-like pitch steps, speed and loudness. */
interface Mood {
  name: string;
  /** What a translator had better know of it. */
  words: string;
  pitch: number;
  speed: number;
  volume: number;
}

/** In the order of the eight weights that the application sends. */
const MOODS: readonly [RegExp, Mood][] = [
  [
    /\bhapp|joy|cheer|excit|laugh|fröhlich|froh|heiter|(?<!un)glücklich|begeister|aufreg|aufgeregt|lach|سعيد|فرح|مرح|ضاحك|ضحك|حماس|متحمس/i,
    { name: 'happy', words: 'lively, warm words', pitch: 14, speed: 1.12, volume: 1.1 },
  ],
  [
    /ang(er|ry)|furious|shout|loud|wütend|\bwut|zorn|schrei|\blaut|غاضب|غضب/i,
    { name: 'angry', words: 'short, hard words', pitch: 4, speed: 1.15, volume: 1.5 },
  ],
  [
    /sad|sorrow|cry|unhapp|unglücklich|traurig|trauer|weine|حزين|حزن/i,
    { name: 'sad', words: 'simple words and short sentences', pitch: -12, speed: 0.82, volume: 0.75 },
  ],
  [
    /afraid|fear|scared|nervous|ängstlich|angst|nervös|خائف|خوف|قلق|توتر/i,
    { name: 'afraid', words: 'short, breathless sentences', pitch: 12, speed: 1.2, volume: 0.8 },
  ],
  [
    /disgust|angewidert|\bekel|مشمئز|اشمئزاز/i,
    { name: 'disgusted', words: 'blunt words', pitch: -10, speed: 0.9, volume: 1 },
  ],
  [
    /melanchol|tired|slow|wehmütig|müde|langsam|شجن|كئيب|متعب|بطيء|ببطء/i,
    { name: 'melancholic', words: 'slow, plain sentences', pitch: -8, speed: 0.78, volume: 0.8 },
  ],
  [
    /surpris|fast|quick|\bhurr|überrascht|erstaunt|schnell|eilig|متفاجئ|مفاجأة|سريع|بسرعة/i,
    { name: 'surprised', words: 'exclamations, and sentences that break off', pitch: 22, speed: 1.2, volume: 1.1 },
  ],
  [
    /calm|soft|gentl|quiet|whisper|unhurr|(?<!un)ruhig|sanft|\bleise|flüster|gelassen|ohne eile|هادئ|هدوء|ناعم|همس|هامس|متمهل/i,
    { name: 'calm', words: 'soft words, without exclamations', pitch: -3, speed: 0.9, volume: 0.7 },
  ],
];

export const weightsOf = (description: string, strength = 1) =>
  MOODS.map(([words]) => (words.test(description) ? strength : 0));

/** The moods that a description names. */
export const moodsIn = (description: string): readonly Mood[] =>
  MOODS.flatMap(([words, mood]) => (words.test(description) ? [mood] : []));

export function deliver(voice: Voice, speed: number, weights: readonly number[]) {
  let pitch = voice.pitch;
  let pace = speed;
  let volume = 1;
  for (const [i, [, mood]] of MOODS.entries()) {
    const weight = clamp(weights[i] ?? 0, 0, 1);
    pitch += mood.pitch * weight;
    pace *= mood.speed ** weight;
    volume *= mood.volume ** weight;
  }
  return { voice: { ...voice, pitch: clamp(pitch, 0, 99) }, speed: pace, volume };
}
