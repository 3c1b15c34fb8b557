import { duplicateWords, lexiconMap } from '#shared/utils/manuscript/lexicon.ts';
import { textHash } from '../text-hash.ts';
import { castVoice } from './cast.ts';
import { DEFAULT_OVERRIDES } from './documents.ts';
import type { LongformDraft, LongformOverrides, ProjectMode } from './draft.ts';
import { parseCastNames } from './script-analysis.ts';
import { storyToSpans } from './story-spans.ts';

/** Without those that leave the choice to the engine. */
const chosen = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null)) as {
    [Name in keyof Fields]?: NonNullable<Fields[Name]>;
  };

/** Only what differs from the engine's own way. */
export function overridesToRequest(overrides: LongformOverrides = DEFAULT_OVERRIDES, language?: string | null) {
  const emotion = overrides.emoText.trim();
  return {
    ...(language && language !== 'Auto' && { language }),
    ...chosen({
      num_step: overrides.numStep,
      guidance_scale: overrides.guidanceScale,
      position_temperature: overrides.posTemp,
      class_temperature: overrides.classTemp,
      postprocess_output: overrides.postprocess,
      seed: overrides.seed,
      line_gap_ms: overrides.lineGapMs,
      paragraph_gap_ms: overrides.paragraphGapMs,
      trim_edges: overrides.trimEdges,
    }),
    ...(overrides.varyRepeats && { vary_repeats: true }),
    ...(emotion && { emo_text: emotion }),
    ...(emotion && overrides.emoAlpha !== null && { emo_alpha: overrides.emoAlpha }),
  };
}

function voicesOf(draft: LongformDraft, text: string) {
  const voices = parseCastNames(text).map((name) => [name, castVoice(draft.voiceCast, name)]);
  return {
    ...overridesToRequest(draft.overrides, draft.language),
    default_voice: draft.voice,
    voice_map: Object.fromEntries(voices.filter(([, voice]) => voice)) as Record<string, string>,
    language: draft.language,
  };
}

const bindingOf = ({ format, metadata, title, loudness, cover }: LongformDraft) => ({
  format,
  metadata: { ...metadata, title },
  loudness,
  cover_path: cover?.path ?? null,
});

export const audiobookBody = (draft: LongformDraft) => ({
  ...voicesOf(draft, draft.script),
  ...bindingOf(draft),
  text: draft.script,
  lexicon: lexiconMap(draft.lexicon),
});

export const storyBody = (draft: LongformDraft) => ({
  ...voicesOf(draft, draft.lines.map(({ text }) => text).join('\n')),
  ...bindingOf(draft),
  chapters: storyToSpans(draft.lines, draft.cast, draft.globalSpeed, draft.voiceCast),
});

/** Another one as soon as a new render would be another file. */
export function renderMark(mode: ProjectMode, draft: LongformDraft): string {
  const lexicon = duplicateWords(draft.lexicon) ? [] : draft.lexicon;
  const body = mode === 'audiobook' ? audiobookBody({ ...draft, lexicon }) : storyBody(draft);
  return textHash(JSON.stringify(body));
}

/** Whether the last render was made of something else. One without a mark has at most its manuscript to tell. */
export function isOutdated(mode: ProjectMode, draft: LongformDraft): boolean {
  const { outputMark, outputScript, script } = draft;
  return outputMark ? outputMark !== renderMark(mode, draft) : outputScript !== '' && outputScript !== script;
}

/** One chapter of a book, made exactly as the whole would be. */
export const chapterPreviewBody = (draft: LongformDraft, chapterIndex: number) => ({
  ...voicesOf(draft, draft.script),
  text: draft.script,
  chapter_index: chapterIndex,
  lexicon: lexiconMap(draft.lexicon),
});
