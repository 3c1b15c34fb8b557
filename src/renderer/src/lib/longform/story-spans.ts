import { chapterTitle, isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { parseChapterBody, type ChapterPlan, type RenderSpan } from '#shared/utils/manuscript/spans.ts';
import { castVoice, effectiveProfile } from './cast.ts';
import type { CastMember, LongformDraft, StoryTrack } from './draft.ts';

/** How a line speaks where it doesn't say otherwise itself. */
export interface LineOptions {
  profileId?: string | null;
  /** 0: none of its own. */
  speed?: number | null;
  voiceCast?: LongformDraft['voiceCast'];
}

/** The editor writes it where another voice within a line ends. */
export const OWN_VOICE = 'default';

export function lineSpans(text: string, { profileId, speed, voiceCast = {} }: LineOptions): RenderSpan[] {
  const voice = profileId || null;
  const spans = parseChapterBody(text, { defaultVoice: voice, defaultSpeed: speed || null });
  if (castVoice(voiceCast, OWN_VOICE)) return spans;
  return spans.map((span) => (span.voice_id === OWN_VOICE ? { ...span, voice_id: voice } : span));
}

/** A story as it is spoken. Chapters without anything to speak are left out. */
export function storyToSpans(
  lines: readonly StoryTrack[],
  cast: readonly CastMember[],
  globalSpeed: number | null = null,
  voiceCast: LongformDraft['voiceCast'] = {},
): ChapterPlan[] {
  const general = globalSpeed === 1 ? null : globalSpeed;
  const chapters: ChapterPlan[] = [{ title: '', spans: [] }];
  for (const line of lines) {
    if (isChapterLine(line.text)) {
      chapters.push({ title: chapterTitle(line.text), spans: [] });
      continue;
    }
    const { spans } = chapters.at(-1)!;
    const own = lineSpans(line.text, {
      profileId: effectiveProfile(line, cast),
      speed: line.speed || general,
      voiceCast,
    });
    const before = spans.at(-1);
    // A silence that a line begins with belongs to what was said before.
    if (before && own[0]?.text === '') before.pause_ms_after += own.shift()!.pause_ms_after;
    spans.push(...own);
  }
  return chapters.filter(({ spans }) => spans.length > 0);
}
