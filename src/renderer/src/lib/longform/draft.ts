import * as v from 'valibot';
import {
  growing,
  ifSound,
  readSound,
  soundEntries,
  soundList,
  soundValues,
  usually,
  wholeOrNull,
  word,
} from '#shared/utils/stored.ts';

export const projectMode = v.picklist(['stories', 'audiobook']);
export type ProjectMode = v.InferOutput<typeof projectMode>;

export const metadataFields = ['author', 'narrator', 'year', 'genre', 'description'] as const;

const text = usually(v.string(), '');
const textOrNull = usually(v.nullable(v.string()), null);

export const castMember = growing({
  id: v.string(),
  name: v.string(),
  /** Nobody gave the narrator this name: the page has one in each language. */
  isUnnamed: ifSound(v.boolean()),
  color: ifSound(v.string()),
  profileId: textOrNull,
});
export type CastMember = v.InferOutput<typeof castMember>;

const amount = usually(v.nullable(v.pipe(v.number(), v.finite())), null);
const choice = usually(v.nullable(v.boolean()), null);

/** How a book is spoken; null leaves it to the engine. */
export const longformOverrides = v.object({
  numStep: amount,
  guidanceScale: amount,
  posTemp: amount,
  classTemp: amount,
  postprocess: choice,
  seed: amount,
  emoAlpha: amount,
  emoText: text,
  lineGapMs: amount,
  paragraphGapMs: amount,
  varyRepeats: usually(v.boolean(), false),
  trimEdges: choice,
});
export type LongformOverrides = v.InferOutput<typeof longformOverrides>;

export const DEFAULT_OVERRIDES: LongformOverrides = readSound(longformOverrides, {});

/** One line of a story: spoken by a character, or the title of a chapter. */
const line = growing({
  id: v.string(),
  /** The id of a member of the cast. */
  character: text,
  text: v.string(),
  /** null: the character's voice. */
  profileId: textOrNull,
  /** null: the story's speed. */
  speed: ifSound(v.nullable(v.number())),
});
export type StoryTrack = v.InferOutput<typeof line>;

const chapter = growing({
  title: v.string(),
  /** "cached": unchanged since an earlier render, and taken from it. */
  status: word<'pending' | 'rendering' | 'done' | 'cached' | 'failed'>(),
  duration_s: ifSound(v.number()),
  duration_ms: ifSound(v.number()),
  error: ifSound(v.string()),
});
export type RenderChapter = v.InferOutput<typeof chapter>;

/** The document of one mode: a story's lines and cast, or a book's manuscript, with all that its sound is made by. */
const draft = v.object({
  /** The saved project that it was opened from or last saved as. */
  projectId: textOrNull,
  importText: text,
  cast: soundEntries(castMember),
  globalSpeed: usually(v.pipe(v.number(), v.minValue(0.5), v.maxValue(2)), 1),
  /** In the order in which they were entered: a finished book is known by it. */
  metadata: v.pipe(
    soundValues(v.string()),
    v.transform((fields) =>
      Object.fromEntries(
        Object.entries(fields).filter(([field]) => (metadataFields as readonly string[]).includes(field)),
      ),
    ),
  ),
  loudness: usually(v.picklist(['off', 'acx', 'podcast']), 'off'),
  cover: usually(v.nullable(growing({ path: v.string(), name: v.string() })), null),
  lexicon: soundEntries(growing({ word: v.string(), pronunciation: v.string() })),
  overrides: usually(longformOverrides, DEFAULT_OVERRIDES),
  /** Voices by the names that a manuscript calls them. */
  voiceCast: soundValues(v.string()),
  script: v.string(),
  lines: soundList(line),
  title: text,
  voice: textOrNull,
  format: usually(v.picklist(['m4b', 'mp3']), 'm4b'),
  language: usually(v.string(), 'Auto'),
  /** The file of the last finished render, with the manuscript and chapters as they were then. */
  output: text,
  outputScript: text,
  /** What it was made from, as `renderMark` says it; empty when nobody knows. */
  outputMark: text,
  outputChapters: soundEntries(chapter),
  outputCachedChapters: usually(v.number(), 0),
  outputFailedChapters: usually(v.number(), 0),
});
export type LongformDraft = v.InferOutput<typeof draft>;

export const blankLongformDraft = (): LongformDraft => readSound(draft, { script: '', lines: [] });

/** A stored document with every field that isn't sound at its blank value; null when it is no document at all. */
export const restoreLongformDraft = (stored: unknown): LongformDraft | null => readSound(wholeOrNull(draft), stored);
