/*
 * Lists the traits by which ready-made voices can be narrowed and flips a choice among them. The
 * list supplies keys, labels and values for toggles, while the choices live in a plain object that
 * is copied, not changed, on a toggle.
 */
import type { PlainKey } from '#page/i18n/index.ts';
import { CATEGORIES } from '#shared/utils/voice-attributes.ts';

interface Facet {
  key: 'gender' | 'age' | 'pitch' | 'accent' | 'lang';
  label: PlainKey;
  values: readonly string[];
}

/**
 * Leaves out the first entry of the category, so that one is not offered as a value.
 */
const valuesOf = (category: keyof typeof CATEGORIES) => CATEGORIES[category].slice(1);

/** What the ready-made voices can be narrowed by, one value each. */
export const FACETS: readonly Facet[] = [
  { key: 'gender', label: 'clone.cat_Gender', values: valuesOf('Gender') },
  { key: 'age', label: 'clone.cat_Age', values: valuesOf('Age') },
  { key: 'pitch', label: 'clone.cat_Pitch', values: valuesOf('Pitch') },
  { key: 'accent', label: 'clone.cat_AccentDialect', values: valuesOf('EnglishAccent') },
  {
    key: 'lang',
    label: 'clone.language',
    values: [
      'English',
      'Chinese',
      'Spanish',
      'French',
      'German',
      'Italian',
      'Portuguese',
      'Russian',
      'Hindi',
      'Japanese',
      'Korean',
    ],
  },
];

/**
 * A missing key and an undefined value both mean no choice; whisper is true or undefined, never
 * false.
 */
export type ChosenFacets = Readonly<Partial<Record<Facet['key'], string>>> & { readonly whisper?: true | undefined };

/** Choosing the chosen value again lets go of it. */
export const toggleFacet = <Key extends keyof ChosenFacets>(
  facets: ChosenFacets,
  key: Key,
  value: NonNullable<ChosenFacets[Key]>,
): ChosenFacets => ({ ...facets, [key]: facets[key] === value ? undefined : value });
