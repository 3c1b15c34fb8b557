import { scriptChapters } from './chapters.ts';
import { splitEmotions } from './emotions.ts';
import { keptSegments } from './kept-segments.ts';
import { parsePauseMarkers } from './pauses.ts';
import { parseSsmlLite } from './reading-tags.ts';
import { cutAt, VOICE_TOKEN } from './tokens.ts';

/** A stretch of speech by one voice, or a silence. */
export interface RenderSpan {
  /** The name or id of a voice; null: the default voice. */
  voice_id: string | null;
  /** Empty in a silence. */
  text: string;
  pause_ms_after: number;
  /** null: the engine's own. */
  speed: number | null;
  join?: 'paragraph' | 'continue';
  emotion?: string;
}

export interface ChapterPlan {
  title: string;
  spans: RenderSpan[];
}

export interface SpanDefaults {
  defaultVoice?: string | null;
  defaultSpeed?: number | null;
  /** For chapters without a title. */
  chapterName?: (n: number) => string;
}

export function parseVoiceRuns(body: string, defaultVoice: string | null): { voice: string | null; text: string }[] {
  const runs: { voice: string | null; text: string }[] = [];
  let voice = defaultVoice;
  for (const [text, token] of cutAt(body, VOICE_TOKEN)) {
    if (text || !token) runs.push({ voice, text });
    if (token) voice = token[1]!.trim() || defaultVoice;
  }
  return runs;
}

function spansOfRun(voice: string | null, run: string, defaultSpeed: number | null): RenderSpan[] {
  let emotion: string | null = null;
  return parsePauseMarkers(run).flatMap(({ text, pause }) => {
    const felt = splitEmotions(parseSsmlLite(text.trim()), emotion);
    emotion = felt.emotion;
    const kept = keptSegments(felt.segments, defaultSpeed);
    if (!kept.length) return pause ? [{ voice_id: voice, text: '', pause_ms_after: pause, speed: null }] : [];
    return kept.map((segment, index) => ({
      voice_id: voice,
      text: segment.text,
      pause_ms_after: index === kept.length - 1 ? pause : 0,
      speed: segment.speed,
      ...(segment.join && { join: segment.join }),
      ...(segment.emotion && { emotion: segment.emotion }),
    }));
  });
}

/** The body of one chapter, or a line of a story. */
export const parseChapterBody = (
  body: string,
  { defaultVoice = null, defaultSpeed = null }: SpanDefaults = {},
): RenderSpan[] =>
  parseVoiceRuns(body, defaultVoice).flatMap(({ voice, text }) => spansOfRun(voice, text, defaultSpeed));

/** A manuscript as it is spoken. Chapters without anything to speak are left out. */
export function parseScriptToSpans(text: string | null | undefined, defaults: SpanDefaults = {}): ChapterPlan[] {
  const plans: ChapterPlan[] = [];
  for (const { title, body } of scriptChapters(text ?? '')) {
    const spans = parseChapterBody(body, defaults);
    const n = plans.length + 1;
    if (spans.length) plans.push({ title: title ?? defaults.chapterName?.(n) ?? `Chapter ${n}`, spans });
  }
  return plans;
}
