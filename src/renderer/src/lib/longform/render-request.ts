import { duplicateWords, lexiconMap } from '#shared/utils/manuscript/lexicon.ts';
import { textHash } from '../text-hash.ts';
import { castVoice } from './cast.ts';
import { DEFAULT_OVERRIDES } from './documents.ts';
import type { LongformDraft, LongformOverrides, ProjectMode } from './draft.ts';
import { parseCastNames } from './script-analysis.ts';
import { storyToSpans } from './story-spans.ts';

const REQUEST_FIELDS = {
  numStep: 'num_step',
  guidanceScale: 'guidance_scale',
  posTemp: 'position_temperature',
  classTemp: 'class_temperature',
  postprocess: 'postprocess_output',
  seed: 'seed',
  lineGapMs: 'line_gap_ms',
  paragraphGapMs: 'paragraph_gap_ms',
  trimEdges: 'trim_edges',
} as const satisfies Partial<Record<keyof LongformOverrides, string>>;

/** Only what differs from the engine's own way. */
export function overridesToRequest(
  overrides: LongformOverrides = DEFAULT_OVERRIDES,
  language?: string | null,
): Record<string, string | number | boolean> {
  const set = Object.entries(REQUEST_FIELDS).flatMap(([setting, field]) => {
    const value = overrides[setting as keyof typeof REQUEST_FIELDS];
    return value === null ? [] : [[field, value] as const];
  });
  const emotion = overrides.emoText.trim();
  return {
    ...(language && language !== 'Auto' && { language }),
    ...Object.fromEntries(set),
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

export function renderBody(mode: ProjectMode, draft: LongformDraft): object {
  const { script, lines, cast, globalSpeed, voiceCast, format, metadata, title, loudness, cover } = draft;
  const text = mode === 'audiobook' ? script : lines.map((line) => line.text).join('\n');
  return {
    ...voicesOf(draft, text),
    format,
    metadata: { ...metadata, title },
    loudness,
    cover_path: cover?.path ?? null,
    ...(mode === 'audiobook'
      ? { text, lexicon: lexiconMap(draft.lexicon) }
      : { chapters: storyToSpans(lines, cast, globalSpeed, voiceCast) }),
  };
}

/** Another one as soon as a new render would be another file. */
export function renderMark(mode: ProjectMode, draft: LongformDraft): string {
  const lexicon = duplicateWords(draft.lexicon) ? [] : draft.lexicon;
  return textHash(JSON.stringify(renderBody(mode, { ...draft, lexicon })));
}

/** Whether the last render was made of something else. One without a mark has at most its manuscript to tell. */
export function isOutdated(mode: ProjectMode, draft: LongformDraft): boolean {
  const { outputMark, outputScript, script } = draft;
  return outputMark ? outputMark !== renderMark(mode, draft) : outputScript !== '' && outputScript !== script;
}

/** One chapter of a book, made exactly as the whole would be. */
export const chapterPreviewBody = (draft: LongformDraft, chapterIndex: number): object => ({
  ...voicesOf(draft, draft.script),
  text: draft.script,
  chapter_index: chapterIndex,
  lexicon: lexiconMap(draft.lexicon),
});
