/*
 * Makes a complete draft of whatever was stored, or a blank one from nothing. A draft is built
 * field by field, so unknown keys fall away and a value of the wrong kind gives way to its default
 * without costing the rest. Only a missing script or list of lines makes the whole document void.
 * A field added to the draft needs its place both in the blank draft and in the restoring.
 */
import { fieldsOf, isRecord } from '#shared/utils/parse-record.ts';
import { DEFAULT_OVERRIDES, normalizeLongformOverrides } from './documents.ts';
import type { LongformDraft } from './draft.ts';

/**
 * Metadata under any other key is dropped when a draft is restored.
 */
export const metadataFields = ['author', 'narrator', 'year', 'genre', 'description'] as const;

/**
 * A function, so that each draft gets lists and objects of its own; the default overrides are
 * copied for the same reason.
 */
export const blankLongformDraft = (): LongformDraft => ({
  projectId: null,
  importText: '',
  cast: [],
  globalSpeed: 1,
  metadata: {},
  loudness: 'off',
  cover: null,
  lexicon: [],
  overrides: { ...DEFAULT_OVERRIDES },
  voiceCast: {},
  script: '',
  lines: [],
  title: '',
  voice: null,
  format: 'm4b',
  language: 'Auto',
  output: '',
  outputScript: '',
  outputMark: '',
  outputChapters: [],
  outputCachedChapters: 0,
  outputFailedChapters: 0,
});

type BookOptions = Pick<LongformDraft, 'metadata' | 'loudness' | 'cover' | 'lexicon'>;

/** The items of a stored list that have a text in each of these fields. */
const itemsWith = <Item>(value: unknown, ...fields: (keyof Item & string)[]): Item[] =>
  Array.isArray(value)
    ? value.filter((item): item is Item => isRecord(item) && fields.every((field) => typeof item[field] === 'string'))
    : [];

/**
 * An empty string is a text too and is kept.
 */
const textOr = <Other>(value: unknown, other: Other): string | Other => (typeof value === 'string' ? value : other);
const numberOr = (value: unknown, other: number): number => (typeof value === 'number' ? value : other);
/**
 * Entries whose value is no string are left out one by one.
 */
const textsOf = (value: unknown): [string, string][] =>
  Object.entries(fieldsOf(value)).filter((entry): entry is [string, string] => typeof entry[1] === 'string');

/** What belongs to a book beside its manuscript, of whatever was stored. */
function restoreBookOptions(value?: unknown): BookOptions {
  const { metadata, loudness, cover, lexicon } = fieldsOf(value);
  // A cover needs both path and name; with one of them missing it is null.
  const hasCover = isRecord(cover) && typeof cover['path'] === 'string' && typeof cover['name'] === 'string';
  return {
    metadata: Object.fromEntries(
      textsOf(metadata).filter(([key]) => (metadataFields as readonly string[]).includes(key)),
    ),
    loudness: loudness === 'acx' || loudness === 'podcast' ? loudness : 'off',
    cover: hasCover ? (cover as LongformDraft['cover']) : null,
    lexicon: itemsWith(lexicon, 'word', 'pronunciation'),
  };
}

/** A stored document with every field that isn't sound at its blank value; null when it is no document at all. */
export function restoreLongformDraft(stored: unknown): LongformDraft | null {
  // An empty script and an empty list will do, so a new document passes.
  if (!isRecord(stored) || typeof stored['script'] !== 'string' || !Array.isArray(stored['lines'])) return null;
  // A speed out of range goes back to 1 and not to the nearest limit: 3 becomes 1, not 2. NaN
  // passes numberOr, but fails the comparisons below.
  const speed = numberOr(stored['globalSpeed'], 1);
  return {
    ...restoreBookOptions(stored),
    projectId: textOr(stored['projectId'], null),
    importText: textOr(stored['importText'], ''),
    cast: itemsWith(stored['cast'], 'id', 'name'),
    globalSpeed: speed >= 0.5 && speed <= 2 ? speed : 1,
    overrides: normalizeLongformOverrides(stored['overrides']),
    voiceCast: Object.fromEntries(textsOf(stored['voiceCast'])),
    script: stored['script'],
    lines: itemsWith(stored['lines'], 'id', 'text'),
    title: textOr(stored['title'], ''),
    voice: textOr(stored['voice'], null),
    format: stored['format'] === 'mp3' ? 'mp3' : 'm4b',
    language: textOr(stored['language'], 'Auto'),
    output: textOr(stored['output'], ''),
    outputScript: textOr(stored['outputScript'], ''),
    outputMark: textOr(stored['outputMark'], ''),
    outputChapters: itemsWith(stored['outputChapters'], 'title', 'status'),
    outputCachedChapters: numberOr(stored['outputCachedChapters'], 0),
    outputFailedChapters: numberOr(stored['outputFailedChapters'], 0),
  };
}
