/*
 * Holds a fixed collection of shared voices, grouped in packs and built once when the module
 * loads. Two small builders, one for designs and one for recordings, fill in what the entries have
 * in common; both go through common, which derives the id and the seed from the name. An entry
 * therefore needs only its pack, its name and a description of the voice, plus the spoken text for
 * a recording.
 */
import type { CommunityItem } from '#shared/wire/gallery.ts';
import { seedOf } from '../sound/random.ts';
import { phrase } from '../texts.ts';
import type { Design } from './design.ts';

/** A voice that somebody shared: a design, or the recording of a voice with what is said in it. */
export interface Shared extends Design, Required<Pick<CommunityItem, 'id' | 'added_at'>> {
  type: 'preset' | 'voice';
  /**
   * Has to match an id in PACKS. It is a plain string, so the compiler does not catch a misspelt
   * one.
   */
  pack: string;
  ref_text?: string;
}

export const PACKS = [
  { id: 'starters', name: phrase('First steps'), description: phrase('Plain voices that fit almost anything') },
  { id: 'stories', name: phrase('Story corner'), description: phrase('Characters for tales and games') },
  {
    id: 'languages',
    name: phrase('Around the world'),
    description: phrase('Voices that are at home in other languages'),
  },
];

const preset = (
  pack: string,
  name: string,
  instruct: string,
  language = 'English',
  added_at = '2026-03-02',
): Shared => ({
  ...common(pack, name, instruct, language, added_at),
  type: 'preset',
});

/**
 * Language comes last, after the text, so that English clips can leave it out; Abendrunde passes
 * German there.
 */
const recorded = (pack: string, name: string, instruct: string, ref_text: string, language = 'English'): Shared => ({
  ...common(pack, name, instruct, language, '2026-04-20'),
  type: 'voice',
  ref_text,
});

function common(pack: string, name: string, instruct: string, language: string, added_at: string) {
  // Lower case comes first, as the pattern would otherwise turn capitals into hyphens. “Rue des
  // Lilas” becomes rue-des-lilas. Digits and accented letters become hyphens too, so two names
  // that differ only in those can end up with the same id.
  const id = name.toLowerCase().replaceAll(/[^a-z]+/g, '-');
  // The seed hangs on the id alone, so a new name can bring a new seed, while a changed
  // description leaves it as it is.
  return { id, pack, name, instruct, language, added_at, seed: seedOf(id) };
}

/** What the service brings along in place of a community that it could ask. */
export const SHARED: readonly Shared[] = [
  preset('starters', phrase('Plain Speaker'), 'male, middle-aged, moderate pitch, american accent'),
  preset('starters', phrase('Friendly Desk'), 'female, young adult, moderate pitch, british accent'),
  preset('starters', phrase('Quiet Reader'), 'female, middle-aged, low pitch, canadian accent'),
  preset('starters', phrase('Morning Person'), 'male, young adult, high pitch, australian accent'),
  recorded(
    'starters',
    phrase('Clara Reads Aloud'),
    'female, young adult, moderate pitch, british accent',
    'The kettle was on, the window was open, and for once nobody was in a hurry.',
  ),
  recorded(
    'starters',
    phrase('Workshop Notes'),
    'male, middle-aged, low pitch, american accent',
    'Measure it twice, write it down, and only then pick up the saw.',
  ),
  preset('stories', phrase('Dragon Under the Hill'), 'male, elderly, very low pitch, british accent'),
  preset('stories', phrase('Pocket Fairy'), 'female, child, very high pitch'),
  preset('stories', phrase('Captain Without a Ship'), 'male, middle-aged, low pitch, british accent'),
  preset('stories', phrase('Voice in the Wall'), 'female, young adult, whisper'),
  preset('stories', phrase('Clockmaker'), 'male, elderly, moderate pitch, russian accent'),
  recorded(
    'stories',
    phrase('The Fox Explains'),
    'male, young adult, high pitch, british accent',
    'I did not steal the cheese. I merely stood below it, and admired the singing.',
  ),
  preset('languages', 'Mesa Larga', 'male, elderly, low pitch', 'Spanish'),
  preset('languages', 'Rue des Lilas', 'female, young adult, high pitch', 'French'),
  preset('languages', 'Nordlicht', 'female, middle-aged, low pitch', 'German'),
  preset('languages', 'Piazza', 'male, young adult, moderate pitch', 'Italian'),
  preset('languages', 'Chengdu Teahouse', 'female, middle-aged, moderate pitch, 四川话', 'Chinese'),
  recorded(
    'languages',
    'Abendrunde',
    'male, middle-aged, low pitch',
    'Setz dich zu uns. Der Tee ist noch heiß, und die Geschichte fängt gerade erst an.',
    'German',
  ),
];
