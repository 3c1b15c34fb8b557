import { CATEGORIES as ATTRIBUTES, instructToVdStates, type VoiceCategory } from '#shared/utils/voice-attributes.ts';
import type { ArchetypeCategory, ArchetypeVoice } from '#shared/wire/gallery.ts';
import type { QueryOf } from '#shared/wire/route.ts';
import type { list } from '#shared/wire/routes/archetypes.ts';
import { readDescription } from '../speech/description.ts';
import { randomFrom, seedOf } from '../sound/random.ts';
import { say, sayPhrase } from '../texts.ts';
import type { Design } from './design.ts';
import { PLACES, USE_CASES } from './use-cases.ts';

/** A voice that somebody can start from: a designed one, with what it is good for. */
export type Archetype = Design &
  Required<ArchetypeVoice> & { readonly parts: Readonly<Record<'place' | 'role', string>> };

const OTHERS = 'Spanish,French,German,Italian,Portuguese,Chinese,Japanese,Korean,Hindi,Russian'.split(',');
/** The first two are heard most. */
const [, american, british, ...others] = ATTRIBUTES.EnglishAccent;
const ACCENTS = [american, british, american, british, american, british, ...others];

const GROUPS = USE_CASES.length;
const ROLES = GROUPS * USE_CASES[0]!.roles.length;

/** The more a step jumps, the less neighbours in the list have in common. */
function create(at: number): Archetype {
  const useCase = USE_CASES[at % GROUPS]!;
  const [role, icon, ages, pitches, whisper] = useCase.roles[Math.floor(at / GROUPS) % useCase.roles.length]!;
  const place = PLACES[(Math.floor(at / ROLES) + (at % ROLES) * 5) % PLACES.length]!;
  const name = `${place} ${role}`;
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
  return { id, name, icon, instruct, language, seed, use_case: useCase.id, parts: { place, role } };
}

const created = Array.from({ length: ROLES * PLACES.length }, (_, at) => create(at));

/** What it is called in the language of whoever asks. */
export const nameOf = ({ parts: { place, role } }: Archetype): string =>
  say('{{place}} {{role}}', { place: sayPhrase(place), role: sayPhrase(role) });

/** The ones that are shown first. */
export const FEATURED: readonly Archetype[] = created.filter(({ language }) => language === 'English').slice(0, 16);
export const ARCHETYPES: readonly Archetype[] = [...new Set([...FEATURED, ...created])];

export const findArchetype = (id: string) => ARCHETYPES.find((archetype) => archetype.id === id);
export const archetypeCategories = (): ArchetypeCategory[] =>
  USE_CASES.map(({ id, name }) => ({ id, name: sayPhrase(name) }));
/** What it says as a preview; other languages have no words for each kind of work. */
export const sampleOf = ({ use_case, language }: Archetype) =>
  language === 'English' ? USE_CASES.find(({ id }) => id === use_case)?.sample : undefined;

const FACETS = { gender: 'Gender', age: 'Age', pitch: 'Pitch', accent: 'EnglishAccent' } as const;

const wordsOf = (text: string) => text.toLowerCase().split(/\s+/).filter(Boolean);

/** Finds voices by what somebody writes of them in any language, and by the words that stand in their names. */
async function matchWords(sought: string): Promise<(archetype: Archetype) => boolean> {
  const { attrs, unmatched } = await readDescription(sought);
  const details = Object.entries(attrs).filter(([, value]) => value !== 'Auto');
  const [words, others] = [wordsOf(sought), wordsOf(unmatched.join(' '))];
  return (archetype) => {
    const name = `${nameOf(archetype)} ${archetype.language}`.toLowerCase();
    const text = `${name} ${archetype.instruct}`;
    if (details.length === 0) return words.every((word) => text.includes(word));
    const states = instructToVdStates(archetype.instruct);
    const isDescribed = details.every(([category, value]) => states[category as VoiceCategory] === value);
    return (isDescribed && others.every((word) => text.includes(word))) || words.every((word) => name.includes(word));
  };
}

/** What fits all filters; an empty one lets everything through. */
export async function searchArchetypes(query: QueryOf<typeof list>): Promise<readonly Archetype[]> {
  const isSought = await matchWords(query.q ?? '');
  const facets = Object.entries(FACETS).flatMap(([name, category]) => {
    const value = query[name as keyof typeof FACETS]?.trim();
    return value ? [{ category, value }] : [];
  });
  const [use_case, language] = [query.use_case?.trim(), query.lang?.trim()];
  const from = query.featured ? FEATURED : ARCHETYPES;
  return from.filter((archetype) => {
    const { instruct } = archetype;
    if (use_case && archetype.use_case !== use_case) return false;
    if (language && archetype.language !== language) return false;
    if (query.whisper && !instruct.includes('whisper')) return false;
    const states = facets.length > 0 ? instructToVdStates(instruct) : undefined;
    if (!facets.every(({ category, value }) => states?.[category] === value)) return false;
    return isSought(archetype);
  });
}
