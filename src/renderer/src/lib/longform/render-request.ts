/*
 * Builds the JSON bodies for a full render and for a chapter preview, and tells whether a finished
 * render still fits its draft. The bodies are merged from shared parts: voices with speech
 * settings, binding, and manuscript. A story sends its lines as chapters in place of text and
 * lexicon, and a preview goes without the binding. The mark is a hash of the full body, so a field
 * added to a body also makes earlier renders count as outdated.
 */
import { duplicateWords, lexiconMap } from '#shared/utils/manuscript/lexicon.ts';
import type { binding, reading } from '#shared/wire/book-wish.ts';
import type { AskedOf, Given } from '#shared/wire/route.ts';
import type * as audiobookRoutes from '#shared/wire/routes/audiobook.ts';
import { textHash } from '../text-hash.ts';
import { castVoice } from './cast.ts';
import { DEFAULT_OVERRIDES, type LongformDraft, type LongformOverrides, type ProjectMode } from './draft.ts';
import { parseCastNames } from './script-analysis.ts';
import { storyToSpans } from './story-spans.ts';

type Manuscript = Pick<AskedOf<typeof audiobookRoutes.render>['json'], 'text' | 'lexicon'>;

/** Only what differs from the engine's own way. */
export function overridesToRequest(overrides: LongformOverrides = DEFAULT_OVERRIDES, language?: string | null) {
  // An emotion of nothing but spaces counts as none, and its strength is then left out with it.
  const emotion = overrides.emoText.trim();
  const wishes: Given<typeof reading> = {
    language: language === 'Auto' ? null : language || null,
    num_step: overrides.numStep,
    guidance_scale: overrides.guidanceScale,
    position_temperature: overrides.posTemp,
    class_temperature: overrides.classTemp,
    postprocess_output: overrides.postprocess,
    seed: overrides.seed,
    line_gap_ms: overrides.lineGapMs,
    paragraph_gap_ms: overrides.paragraphGapMs,
    trim_edges: overrides.trimEdges,
    vary_repeats: overrides.varyRepeats || null,
    emo_text: emotion || null,
    emo_alpha: emotion ? overrides.emoAlpha : null,
  };
  // Only null is dropped. A 0 or a false stays in, so a seed of 0 is still sent.
  return Object.fromEntries(Object.entries(wishes).filter(([, value]) => value !== null)) as typeof wishes;
}

function voicesOf(draft: LongformDraft, text: string): Given<typeof reading> {
  // Names without a voice are kept out of voice_map.
  const voices = parseCastNames(text).map((name) => [name, castVoice(draft.voiceCast, name)]);
  const cast: Given<typeof reading> = {
    default_voice: draft.voice,
    voice_map: Object.fromEntries(voices.filter(([, voice]) => voice)) as Record<string, string>,
    language: draft.language,
  };
  // The cast goes last and so brings its own language: "Auto", which overridesToRequest leaves
  // out, is sent here as it stands.
  return { ...overridesToRequest(draft.overrides, draft.language), ...cast };
}

/**
 * The draft's title wins over a title in the metadata, and of the cover only the path is sent.
 */
const bindingOf = ({ format, metadata, title, loudness, cover }: LongformDraft): Given<typeof binding> => ({
  format,
  metadata: { ...metadata, title },
  loudness,
  cover_path: cover?.path ?? null,
});

const manuscriptOf = ({ script, lexicon }: LongformDraft): Manuscript => ({
  text: script,
  lexicon: lexiconMap(lexicon),
});

export const audiobookBody = (draft: LongformDraft) => ({
  ...voicesOf(draft, draft.script),
  ...bindingOf(draft),
  ...manuscriptOf(draft),
});

/**
 * The lines are joined so that voices named within any of them reach voice_map too.
 */
export const storyBody = (draft: LongformDraft) => ({
  ...voicesOf(draft, draft.lines.map(({ text }) => text).join('\n')),
  ...bindingOf(draft),
  chapters: storyToSpans(draft.lines, draft.cast, draft.globalSpeed, draft.voiceCast),
});

/** Another one as soon as a new render would be another file. */
export function renderMark(mode: ProjectMode, draft: LongformDraft): string {
  // A lexicon with duplicate words is hashed as an empty one. The body of a story holds no
  // lexicon, so there it makes no difference.
  const lexicon = duplicateWords(draft.lexicon) ? [] : draft.lexicon;
  const body = mode === 'audiobook' ? audiobookBody({ ...draft, lexicon }) : storyBody(draft);
  return textHash(JSON.stringify(body));
}

/** Whether the last render was made of something else. One without a mark has at most its manuscript to tell. */
export function isOutdated(mode: ProjectMode, draft: LongformDraft): boolean {
  const { outputMark, outputScript, script } = draft;
  // A draft never rendered has neither mark nor script of an output, and so isn't outdated.
  return outputMark ? outputMark !== renderMark(mode, draft) : outputScript !== '' && outputScript !== script;
}

/** One chapter of a book, made exactly as the whole would be. */
export const chapterPreviewBody = (draft: LongformDraft, chapterIndex: number) => ({
  ...voicesOf(draft, draft.script),
  ...manuscriptOf(draft),
  chapter_index: chapterIndex,
});
