/*
 * Reads a saved story or audiobook leniently with valibot schemas, where a field can name the
 * value that takes the place of one it doesn't accept.
 */
import * as v from 'valibot';
import { castMember, longformOverrides, DEFAULT_OVERRIDES, projectMode } from '#page/lib/longform/draft.ts';
import { anyRecord, growing, soundEntries, soundValues, usually } from '#shared/utils/stored.ts';

/**
 * Each byte gives one character of 0-9 or a-z: 45 % 36 is 9 and gives '9', 46 % 36 is 10 and gives
 * 'a'.
 */
const newProjectId = (): string =>
  `p_${Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) => (byte % 36).toString(36)).join('')}`;

const text = usually(v.string(), '');
const textOrNull = usually(v.nullable(v.string()), null);
const record = soundValues(v.unknown());
/**
 * Refuses '' and blanks alone, but passes other text on untrimmed. As an id, a refused value is
 * replaced by a new one, because valibot calls a function given as fallback.
 */
const words = v.pipe(
  v.string(),
  v.check((name) => name.trim() !== ''),
);

const storyLine = growing({
  id: v.string(),
  character: text,
  text,
  profileId: textOrNull,
  emotion: text,
  speed: usually(v.number(), 1),
});

/** A saved story or audiobook, as older versions of this store wrote it. */
export const longformProject = growing({
  id: v.fallback(words, newProjectId),
  name: usually(words, 'Untitled'),
  mode: usually(projectMode, 'stories'),
  cast: soundEntries(castMember),
  tracks: soundEntries(storyLine),
  script: text,
  meta: record,
  lexicon: record,
  coverRef: usually(v.nullable(anyRecord), null),
  outputFormat: usually(v.picklist(['m4b', 'mp3']), 'm4b'),
  loudness: usually(v.picklist(['off', 'acx', 'podcast']), 'off'),
  defaultVoice: textOrNull,
  language: usually(v.string(), 'Auto'),
  overrides: usually(longformOverrides, DEFAULT_OVERRIDES),
  voiceCast: soundValues(v.string()),
  updatedAt: usually(v.pipe(v.number(), v.finite()), 0),
});
