import { CATEGORIES as ATTRIBUTES, instructToVdStates } from '#shared/utils/voice-attributes.ts';
import type { ArchetypeCategory, ArchetypeVoice } from '#shared/wire/gallery.ts';
import type { QueryOf } from '#shared/wire/route.ts';
import type { list } from '#shared/wire/routes/archetypes.ts';
import { randomFrom, seedOf } from '../speech/random.ts';
import type { Design } from './design.ts';

/** A voice that somebody can start from: a designed one, with what it is good for. */
export type Archetype = Design & Required<ArchetypeVoice>;

type Age = 'child' | 'teenager' | 'young adult' | 'middle-aged' | 'elderly';
/** What a voice does, who is believed in it, and how high it speaks for that. */
type Role = readonly [
  name: string,
  icon: string,
  ages: readonly Age[],
  pitches: readonly string[],
  whispers?: 'whisper',
];

const GROWN: readonly Age[] = ['young adult', 'middle-aged', 'elderly'];
const YOUNG: readonly Age[] = ['teenager', 'young adult'];
const RIPE: readonly Age[] = ['middle-aged', 'elderly'];
const DEEP = ['very low pitch', 'low pitch'];
const LOW = ['low pitch', 'moderate pitch'];
const MIDDLE = ['low pitch', 'moderate pitch', 'high pitch'];
const BRIGHT = ['moderate pitch', 'high pitch'];
const SHRILL = ['high pitch', 'very high pitch'];

const USE_CASES: readonly { id: string; name: string; sample: string; roles: readonly Role[] }[] = [
  {
    id: 'narration',
    name: 'Narration',
    sample: 'The house at the end of the lane had been empty for years. That evening, a lamp was burning upstairs.',
    roles: [
      ['Storyteller', 'BookOpen', GROWN, MIDDLE],
      ['Chronicler', 'Library', RIPE, DEEP],
      ['Letter', 'BookOpen', GROWN, MIDDLE],
      ['Documentary', 'Clapperboard', RIPE, LOW],
      ['Ballad', 'Music', GROWN, MIDDLE],
      ['Fable', 'Bird', GROWN, BRIGHT],
      ['Memoir', 'Library', RIPE, LOW],
    ],
  },
  {
    id: 'conversation',
    name: 'Conversation',
    sample: 'You will never guess who I met at the market today. Sit down, I will tell you everything.',
    roles: [
      ['Neighbour', 'MessagesSquare', GROWN, MIDDLE],
      ['Coffee Break', 'Coffee', YOUNG, BRIGHT],
      ['Podcast', 'Mic', YOUNG, MIDDLE],
      ['Phone Call', 'Smartphone', GROWN, MIDDLE],
      ['Travel Companion', 'Globe', GROWN, BRIGHT],
      ['Old Friend', 'Smile', RIPE, MIDDLE],
      ['Interview', 'MessageSquare', GROWN, LOW],
    ],
  },
  {
    id: 'news',
    name: 'News and radio',
    sample: 'Good evening. These are the headlines: the bridge is open again, and the weekend stays dry.',
    roles: [
      ['Radio', 'Radio', GROWN, LOW],
      ['News', 'Tv', GROWN, MIDDLE],
      ['Weather Report', 'Tv', YOUNG, BRIGHT],
      ['Correspondent', 'Globe', GROWN, MIDDLE],
      ['Sports Report', 'Trophy', YOUNG, BRIGHT],
      ['Culture Hour', 'Headphones', RIPE, LOW],
      ['Traffic Desk', 'Radio', YOUNG, MIDDLE],
    ],
  },
  {
    id: 'characters',
    name: 'Characters',
    sample: 'Halt! Nobody crosses this bridge without a riddle. Well, perhaps just this once.',
    roles: [
      ['Knight', 'Shield', ['young adult', 'middle-aged'], DEEP],
      ['Wizard', 'Wand2', ['elderly'], LOW],
      ['Pirate', 'Skull', RIPE, DEEP],
      ['Sprite', 'Sparkles', ['child', 'teenager'], SHRILL],
      ['Ghost', 'Ghost', GROWN, MIDDLE, 'whisper'],
      ['Detective', 'Drama', RIPE, LOW],
      ['Scholar', 'Library', GROWN, MIDDLE],
    ],
  },
  {
    id: 'teaching',
    name: 'Teaching',
    sample: 'Let us take this step by step. First, find the number that both sides have in common.',
    roles: [
      ['Teacher', 'GraduationCap', GROWN, MIDDLE],
      ['Museum Guide', 'Library', GROWN, MIDDLE],
      ['Language Coach', 'MessageSquare', YOUNG, BRIGHT],
      ['Lecture', 'GraduationCap', RIPE, LOW],
      ['Workshop', 'Lightbulb', GROWN, MIDDLE],
      ['Science Hour', 'Lightbulb', YOUNG, BRIGHT],
      ['Classmate', 'Smile', ['child', 'teenager'], BRIGHT],
    ],
  },
  {
    id: 'adverts',
    name: 'Adverts and trailers',
    sample: 'This summer, one road leads out of town, and everybody wants to take it.',
    roles: [
      ['Trailer', 'Clapperboard', RIPE, DEEP],
      ['Market Stall', 'Megaphone', GROWN, BRIGHT],
      ['Perfume', 'Gem', YOUNG, LOW],
      ['Game Show', 'Trophy', YOUNG, BRIGHT],
      ['Launch Day', 'Zap', YOUNG, MIDDLE],
      ['Travel Spot', 'Globe', GROWN, MIDDLE],
      ['Video Channel', 'Video', YOUNG, BRIGHT],
    ],
  },
  {
    id: 'calm',
    name: 'Calm and sleep',
    sample: 'Breathe in slowly, and let your shoulders sink. There is nothing left to do today.',
    roles: [
      ['Lullaby', 'Moon', GROWN, BRIGHT],
      ['Meditation', 'Moon', GROWN, LOW],
      ['Whisper', 'Headphones', YOUNG, MIDDLE, 'whisper'],
      ['Bedtime Story', 'BookOpen', GROWN, MIDDLE],
      ['Tea Room', 'Coffee', RIPE, MIDDLE],
      ['Garden Walk', 'Bird', GROWN, MIDDLE],
      ['Secret', 'Moon', GROWN, LOW, 'whisper'],
    ],
  },
  {
    id: 'announcements',
    name: 'Announcements',
    sample: 'The train to the coast leaves from platform four. Please keep your luggage with you.',
    roles: [
      ['Station', 'Megaphone', GROWN, MIDDLE],
      ['Airport', 'Megaphone', YOUNG, BRIGHT],
      ['Stadium', 'Trophy', GROWN, LOW],
      ['Reception', 'Smartphone', YOUNG, BRIGHT],
      ['Theatre Bell', 'Drama', GROWN, MIDDLE],
      ['Ferry', 'Megaphone', RIPE, LOW],
      ['Helpline', 'Headphones', GROWN, MIDDLE],
    ],
  },
];

const PLACES =
  'Midnight,Harbour,Northern,Sunday,Lakeside,Winter,Old Town,Sunrise,Lantern,Riverside,Amber,Thunder,Orchard,Silver,Island,Autumn,Velvet,Desert,Evening,Mountain,Copper,Garden,Late-night,Seaside,Ivory,Market Street,Forest,Spring,Cobalt,Village,Summer,Lighthouse,Crimson,Meadow,Monday,Starlight'.split(
    ',',
  );

const OTHERS = 'Spanish,French,German,Italian,Portuguese,Chinese,Japanese,Korean,Hindi,Russian'.split(',');
/** The first two are heard most. */
const [, american, british, ...others] = ATTRIBUTES.EnglishAccent;
const ACCENTS = [american, british, american, british, american, british, ...others];

const GROUPS = USE_CASES.length;
const ROLES = GROUPS * USE_CASES[0]!.roles.length;

/** The more a step jumps, the less neighbours in the list have in common. */
function create(at: number): Archetype {
  const useCase = USE_CASES[at % GROUPS]!;
  const [work, icon, ages, pitches, whisper] = useCase.roles[Math.floor(at / GROUPS) % useCase.roles.length]!;
  const place = PLACES[(Math.floor(at / ROLES) + (at % ROLES) * 5) % PLACES.length]!;
  const name = `${place} ${work}`;
  const id = name.toLowerCase().replaceAll(/[^a-z]+/g, '-');
  // A voice stays what it is when others join the list.
  const seed = seedOf(id);
  const random = randomFrom(seed);
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
  const language = random() < 0.6 ? 'English' : pick(OTHERS);
  const instruct = [
    random() < 0.5 ? 'female' : 'male',
    pick(ages),
    pick(pitches),
    whisper,
    language === 'English' && pick(ACCENTS),
  ]
    .filter(Boolean)
    .join(', ');
  return { id, name, icon, instruct, language, seed, use_case: useCase.id };
}

const created = Array.from({ length: ROLES * PLACES.length }, (_, at) => create(at));

/** The ones that are shown first. */
export const FEATURED: readonly Archetype[] = created.filter(({ language }) => language === 'English').slice(0, 16);
export const ARCHETYPES: readonly Archetype[] = [...new Set([...FEATURED, ...created])];

export const findArchetype = (id: string) => ARCHETYPES.find((archetype) => archetype.id === id);
export const archetypeCategories = (): ArchetypeCategory[] => USE_CASES.map(({ id, name }) => ({ id, name }));
/** What it says as a preview; other languages have no words for each kind of work. */
export const sampleOf = ({ use_case, language }: Archetype) =>
  language === 'English' ? USE_CASES.find(({ id }) => id === use_case)?.sample : undefined;

const FACETS = { gender: 'Gender', age: 'Age', pitch: 'Pitch', accent: 'EnglishAccent' } as const;

/** What fits all filters; an empty one lets everything through. */
export function searchArchetypes(query: QueryOf<typeof list>): readonly Archetype[] {
  const words = (query.q ?? '').toLowerCase().split(/\s+/).filter(Boolean);
  const facets = Object.entries(FACETS).flatMap(([name, category]) => {
    const value = query[name as keyof typeof FACETS]?.trim();
    return value ? [{ category, value }] : [];
  });
  const [use_case, language] = [query.use_case?.trim(), query.lang?.trim()];
  const from = query.featured ? FEATURED : ARCHETYPES;
  return from.filter((archetype) => {
    const { name, instruct } = archetype;
    if (use_case && archetype.use_case !== use_case) return false;
    if (language && archetype.language !== language) return false;
    if (query.whisper && !instruct.includes('whisper')) return false;
    const states = facets.length > 0 ? instructToVdStates(instruct) : undefined;
    if (!facets.every(({ category, value }) => states?.[category] === value)) return false;
    const text = `${name} ${instruct} ${archetype.language}`.toLowerCase();
    return words.every((word) => text.includes(word));
  });
}
