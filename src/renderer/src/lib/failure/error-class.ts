/*
 * Finds a class name for an error; the names listed here all have an entry in `docs-links.ts`. An
 * error with a topic that `failureTopicOf` knows is settled by it alone. Any other is turned into
 * lower-case text and run down `CLASSES` until an entry accepts it, and text that none accepts
 * gives undefined.
 */
import { describeError } from '../api/api-error.ts';
import { failureTopicOf } from './catalogue.ts';

const has = (pattern: RegExp) => (text: string) => pattern.test(text);

const namesDiarisation = has(/pyannote|diarisation|diarization|sortformer/);
/**
 * Keeps refused access out of the two DIARIZATION classes: "failed to load pyannote: 403" passes
 * over DIARIZATION_LOAD_FAILED and ends as PYANNOTE_LICENSE_REQUIRED.
 */
const isRefused = has(/gated|unauthorized|forbidden|401|403|accept the|license|user conditions/);

/** The first that accepts the lower-case text gives the class, so the order counts. */
const CLASSES: readonly [errorClass: string, accepts: (text: string) => boolean][] = [
  ['INVALID_MEDIA_FILE', has(/media file is damaged or incomplete/)],
  [
    'DISK_FULL',
    has(/no space left|dis[kc] quota exceeded|not enough space on the disk|\berrno 28\b|\bwinerror (?:112|39)\b/),
  ],
  ['PKG_RESOURCES_MISSING', has(/pkg_resources/)],
  [
    'POCKETTTS_GATED_WEIGHTS',
    (text) =>
      /pocket[-_ ]?tts|kyutai/.test(text) && /gated|share your contact|access (?:agreement|conditions)/.test(text),
  ],
  [
    'DIARIZATION_MODEL_MISSING',
    (text) =>
      namesDiarisation(text) &&
      !isRefused(text) &&
      /files are missing|filenotfounderror|localentrynotfounderror|model is missing/.test(text),
  ],
  [
    'DIARIZATION_LOAD_FAILED',
    (text) => namesDiarisation(text) && !isRefused(text) && /failed to load|load failed|runtime failed/.test(text),
  ],
  [
    'PYANNOTE_LICENSE_REQUIRED',
    (text) =>
      (namesDiarisation(text) && isRefused(text)) || /\bgated\b|accept.*(?:license|terms|conditions)/s.test(text),
  ],
  ['HF_AUTH_FAILED', has(/\b401\b|hfhub|unauthorized/)],
  ['APPIMAGE_WEBKIT_WHITESCREEN', has(/webkit|white\s*screen/)],
  ['GATEKEEPER_QUARANTINE', has(/quarantine|gatekeeper|\bdamaged\b|已损坏/)],
];

/** The class that an error names, in whatever language it is told; that of any other is guessed from its text. */
export function classifyError(error: unknown): string | undefined {
  const topic = failureTopicOf(error);
  if (topic) return topic;
  // The patterns are in lower case and have no `i` flag, so "No space left" would miss DISK_FULL
  // without this.
  const text = describeError(error ?? '').toLowerCase();
  return CLASSES.find(([, accepts]) => accepts(text))?.[0];
}
