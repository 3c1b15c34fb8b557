/*
 * Lists ready-made manners of speaking, built once at load from a few words each. The builder
 * turns the written description into attributes with instructToVdStates, so the two cannot drift
 * apart, and sets English as the language of all entries. Entries with a script count as demos;
 * the others carry an empty one.
 */
import { instructToVdStates, type VdStates } from '#shared/utils/voice-attributes.ts';
import type { PersonalityPreset } from '#shared/wire/gallery.ts';
import { phrase } from '../texts.ts';

/** A manner of speaking to start a design from. A demo brings a script along. */
export interface Personality extends Required<Omit<PersonalityPreset, 'preview_url'>> {
  attrs: VdStates;
  /**
   * Written out for each entry, unlike the shared voices, whose seed comes from their name.
   * Renaming a personality therefore keeps its seed.
   */
  seed: number;
}

/**
 * The spread of demo stands after the empty script, so that a given script replaces it; the other
 * way round every demo would lose its text. Whether something is a demo follows from the last
 * argument alone, not from an id that begins with demo_.
 */
const personality = (
  id: string,
  name: string,
  description: string,
  instruct: string,
  seed: number,
  demo?: Pick<Personality, 'script'>,
): Personality => ({
  id,
  name,
  description,
  instruct,
  seed,
  language: 'English',
  script: '',
  ...demo,
  is_demo: demo !== undefined,
  attrs: instructToVdStates(instruct),
});

/**
 * A description may leave out details: casual names no accent, and demo_inventor says neither a
 * gender nor an accent. The seeds all differ.
 */
export const PERSONALITIES: readonly Personality[] = [
  personality(
    'narrator',
    phrase('Narrator'),
    phrase('Calm and grown up, for books'),
    'male, middle-aged, low pitch, british accent',
    11,
  ),
  personality(
    'casual',
    phrase('Casual'),
    phrase('Like a friend at the table'),
    'female, young adult, moderate pitch',
    23,
  ),
  personality(
    'news_anchor',
    phrase('News anchor'),
    phrase('Clear and matter-of-fact'),
    'female, middle-aged, moderate pitch',
    35,
  ),
  personality(
    'storyteller',
    phrase('Storyteller'),
    phrase('Old, and in no hurry'),
    'female, elderly, low pitch, british accent',
    41,
  ),
  personality(
    'corporate',
    phrase('Corporate'),
    phrase('Friendly and businesslike'),
    'male, young adult, moderate pitch, american accent',
    59,
  ),
  personality('energetic', phrase('Energetic'), phrase('Bright and quick'), 'male, teenager, high pitch', 67),
  personality(
    'demo_lighthouse',
    phrase('The lighthouse keeper'),
    phrase('A deep old voice for tales of the sea'),
    'male, elderly, very low pitch, british accent',
    73,
    {
      script: phrase(
        'Forty winters I have kept this light. On still nights you can hear the ships talk to each other, far out, where the fog begins.',
      ),
    },
  ),
  personality(
    'demo_guide',
    phrase('The museum guide'),
    phrase('Bright and awake, for tours and lessons'),
    'female, young adult, high pitch, american accent',
    89,
    {
      script: phrase(
        'Welcome, and come a little closer. This clock has never stopped since the day it was built, and nobody quite knows why.',
      ),
    },
  ),
  personality(
    'demo_secret',
    phrase('The secret'),
    phrase('A whisper close to the ear'),
    'female, young adult, whisper',
    97,
    {
      script: phrase('Shh. Do not turn around. Behind the third shelf there is a door, and tonight it is open.'),
    },
  ),
  personality('demo_inventor', phrase('The young inventor'), phrase('A child with a plan'), 'child, high pitch', 101, {
    script: phrase(
      'I built it all by myself! You press the red button, you close your eyes, and then breakfast flies in through the window.',
    ),
  }),
];
