/*
 * Gives the shapes and starting values of a longform document and turns untyped input into them.
 * The default objects lead: types are derived from them, and the normalizer walks the same keys,
 * so an option added to the defaults reaches both.
 */
import { fieldsOf } from '#shared/utils/parse-record.ts';

/** What a story or an audiobook is made of. */
export interface StoryLine {
  id: string;
  character: string;
  text: string;
  profileId: string | null;
  emotion: string;
  speed: number;
}
export interface CastMember {
  id: string;
  name: string;
  color?: string;
  profileId: string | null;
}
export type ProjectMode = 'stories' | 'audiobook';

export const DEFAULT_OVERRIDES = {
  numStep: null as number | null,
  guidanceScale: null as number | null,
  posTemp: null as number | null,
  classTemp: null as number | null,
  postprocess: null as boolean | null,
  seed: null as number | null,
  emoAlpha: null as number | null,
  emoText: '',
  lineGapMs: null as number | null,
  paragraphGapMs: null as number | null,
  varyRepeats: false,
  trimEdges: null as boolean | null,
};
export type LongformOverrides = typeof DEFAULT_OVERRIDES;

/**
 * An option that is neither here nor `emoText` is checked as a number, so a boolean one left out
 * would fall back to its default even when `true` was stored.
 */
const BOOLEAN_OVERRIDES = new Set(['postprocess', 'varyRepeats', 'trimEdges']);

/** Whatever was stored, with every value that isn't sound back at its default. */
export function normalizeLongformOverrides(value: unknown): LongformOverrides {
  const given = fieldsOf(value);
  // Walking the default keys drops unknown stored ones and fills in missing ones.
  const entries = Object.entries(DEFAULT_OVERRIDES).map(([key, standard]) => {
    const stored = given[key];
    // For `numStep`, 12 stays, while '12' and NaN become null. A stored null fails the check too,
    // but its default is null again.
    const sound =
      key === 'emoText'
        ? typeof stored === 'string'
        : BOOLEAN_OVERRIDES.has(key)
          ? typeof stored === 'boolean'
          : Number.isFinite(stored);
    return [key, sound ? stored : standard];
  });
  return Object.fromEntries(entries) as LongformOverrides;
}

export const NARRATOR: CastMember = { id: 'narrator', name: 'Narrator', color: '#fabd2f', profileId: null };

/** The document beside its lines and its cast, when it is new. */
export const SLICE_DEFAULTS = {
  script: '',
  meta: {} as Record<string, unknown>,
  lexicon: {} as Record<string, unknown>,
  coverRef: null as Record<string, unknown> | null,
  outputFormat: 'm4b' as 'm4b' | 'mp3',
  loudness: 'off' as 'off' | 'acx' | 'podcast',
  defaultVoice: null as string | null,
  language: 'Auto',
  overrides: DEFAULT_OVERRIDES,
  voiceCast: {} as Record<string, string>,
};
export type DocumentFields = typeof SLICE_DEFAULTS;

export interface LongformProject extends DocumentFields {
  id: string;
  name: string;
  mode: ProjectMode;
  cast: CastMember[];
  tracks: StoryLine[];
  updatedAt: number;
}

/**
 * Each byte gives one base-36 character: 200 % 36 is 20, written "k". Eight of them follow the
 * prefix.
 */
export const newProjectId = (): string =>
  `p_${Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) => (byte % 36).toString(36)).join('')}`;

export const projectModeOf = (value: unknown): ProjectMode => (value === 'audiobook' ? 'audiobook' : 'stories');
