import * as v from 'valibot';
import {
  castMember,
  longformOverrides,
  DEFAULT_OVERRIDES,
  type CastMember,
  projectMode,
  type ProjectMode,
} from '#page/lib/longform/draft.ts';
import { anyRecord, readSound, soundEntries, soundValues, usually, growing } from '#shared/utils/stored.ts';

export const NARRATOR: CastMember = { id: 'narrator', name: 'Narrator', color: '#fabd2f', profileId: null };

const text = usually(v.string(), '');
const textOrNull = usually(v.nullable(v.string()), null);
const record = soundValues(v.unknown());

const storyLine = growing({
  id: v.string(),
  character: text,
  text,
  profileId: textOrNull,
  emotion: text,
  speed: usually(v.number(), 1),
});
export type StoryLine = v.InferOutput<typeof storyLine>;

/** The document beside its lines and its cast. */
const documentFields = {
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
};
const document = v.object(documentFields);
export type DocumentFields = v.InferOutput<typeof document>;
export const SLICE_DEFAULTS: DocumentFields = readSound(document, {});

export const newProjectId = (): string =>
  `p_${Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) => (byte % 36).toString(36)).join('')}`;

export const projectModeOf = (value: unknown): ProjectMode => (value === 'audiobook' ? 'audiobook' : 'stories');

const words = v.pipe(
  v.string(),
  v.check((name) => name.trim() !== ''),
);

export const longformProject = growing({
  ...documentFields,
  id: v.fallback(words, newProjectId),
  name: usually(words, 'Untitled'),
  mode: usually(projectMode, 'stories'),
  cast: soundEntries(castMember),
  tracks: soundEntries(storyLine),
  updatedAt: usually(v.pipe(v.number(), v.finite()), 0),
});
export type LongformProject = v.InferOutput<typeof longformProject>;
