/*
 * Turns words about a mood into weights, and weights into changes of a voice's pitch, speed and
 * loudness. The order of MOODS ties the two halves together: a weight belongs to the mood at the
 * same index, so inserting or moving an entry would give existing weights another meaning. A
 * description is first put into English and stripped of what it denies, because the patterns match
 * English words.
 */
import { clamp } from '#shared/utils/clamp.ts';
import { phrase } from '../texts.ts';
import { englishFrom } from '../understood.ts';
import { DENYING, withoutDenied } from './denied.ts';
import type { Voice } from './voice.ts';

/** How a mood bends a voice: semitone-like pitch steps, speed and loudness. */
interface Mood {
  name: string;
  /** What people call it. */
  heard: string;
  /** What a translator had better know of it. */
  words: string;
  /**
   * Steps added to the voice's pitch, which is kept from 0 to 99; a weight of 0.5 adds half of
   * them.
   */
  pitch: number;
  /**
   * A factor raised to the power of the weight: 1.2 at a weight of 0.5 gives about 1.1, and a
   * weight of 0 changes nothing.
   */
  speed: number;
  volume: number;
}

/** The first eight in the order of the weights that the application sends. */
const MOODS: readonly [RegExp, Mood][] = [
  [
    /\bhapp|joy|cheer|excit|laugh/i,
    {
      name: 'happy',
      heard: phrase('happy, cheerful, joyful, excited, laughing'),
      words: phrase('lively and warm words'),
      pitch: 14,
      speed: 1.12,
      volume: 1.1,
    },
  ],
  [
    /ang(er|ry)|furious|shout|loud/i,
    {
      name: 'angry',
      heard: phrase('angry, furious, shouting, loud'),
      words: phrase('short and hard words'),
      pitch: 4,
      speed: 1.15,
      volume: 1.5,
    },
  ],
  [
    /sad|sorrow|cry|unhapp/i,
    {
      name: 'sad',
      heard: phrase('sad, sorrowful, crying, unhappy'),
      words: phrase('simple words and short sentences'),
      pitch: -12,
      speed: 0.82,
      volume: 0.75,
    },
  ],
  [
    /afraid|fear|scared|nervous/i,
    {
      name: 'afraid',
      heard: phrase('afraid, scared, fearful, nervous'),
      words: phrase('short and breathless sentences'),
      pitch: 12,
      speed: 1.2,
      volume: 0.8,
    },
  ],
  [
    /disgust/i,
    {
      name: 'disgusted',
      heard: phrase('disgusted, disgust'),
      words: phrase('blunt words'),
      pitch: -10,
      speed: 0.9,
      volume: 1,
    },
  ],
  [
    /melanchol|tired|slow/i,
    {
      name: 'melancholic',
      heard: phrase('melancholic, tired, slow'),
      words: phrase('slow and plain sentences'),
      pitch: -8,
      speed: 0.78,
      volume: 0.8,
    },
  ],
  [
    /surpris|fast|quick|\bhurr/i,
    {
      name: 'surprised',
      heard: phrase('surprised, fast, quick, hurried'),
      words: phrase('exclamations and sentences that break off'),
      pitch: 22,
      speed: 1.2,
      volume: 1.1,
    },
  ],
  [
    /calm|soft|gentl|quiet|whisper|unhurr/i,
    {
      name: 'calm',
      heard: phrase('calm, soft, gentle, quiet, whispering, unhurried'),
      words: phrase('soft words without exclamations'),
      pitch: -3,
      speed: 0.9,
      volume: 0.7,
    },
  ],
  [
    /\bwarm|\bfriendl|\bkind(?:ly|ness)?\b(?!\s+of\b)|\bloving|\baffection/i,
    {
      name: 'warm',
      heard: phrase('warm, friendly, kind, loving, affectionate'),
      words: phrase('friendly and warm words'),
      pitch: -6,
      speed: 0.93,
      volume: 1,
    },
  ],
];
/** What is made for a book is kept under these weights, too: one that came later stands there only where it is meant. */
const FIRST_MOODS = 8;

const inEnglish = englishFrom([...MOODS.map(([, { heard }]) => heard), ...DENYING]);

const isMood = (word = '') => MOODS.some(([words]) => words.test(word));

export async function weightsOf(description: string, strength = 1): Promise<number[]> {
  const { english } = await inEnglish(description);
  // Each mood word counts as a phrase of one word. From "not sad but calm" the part "not sad" is
  // taken out, so only calm gets a weight.
  const { kept } = withoutDenied(english, (words, at) => Number(isMood(words[at])));
  const weights = MOODS.map(([words]) => (words.test(kept) ? strength : 0));
  // Without a match findLastIndex gives -1 and eight zeros remain; "warm", the ninth mood, makes
  // the list nine long.
  return weights.slice(0, Math.max(FIRST_MOODS, weights.findLastIndex(Boolean) + 1));
}

/** The moods that a description names. */
export async function moodsIn(description: string): Promise<readonly Mood[]> {
  const weights = await weightsOf(description);
  return MOODS.flatMap(([, mood], at) => (weights[at] ? [mood] : []));
}

export function deliver(voice: Voice, speed: number, weights: readonly number[]) {
  let pitch = voice.pitch;
  let pace = speed;
  let volume = 1;
  for (const [i, [, mood]] of MOODS.entries()) {
    // A list of eight weights is enough: moods beyond its end count as 0.
    const weight = clamp(weights[i] ?? 0, 0, 1);
    pitch += mood.pitch * weight;
    pace *= mood.speed ** weight;
    volume *= mood.volume ** weight;
  }
  // The pitch is clamped only after all moods are added, so opposite ones offset each other: 90
  // with happy and sad at full weight becomes 92, where clamping at each step would give 87.
  return { voice: { ...voice, pitch: clamp(pitch, 0, 99) }, speed: pace, volume };
}
