import * as v from 'valibot';
import { word } from '#shared/utils/stored.ts';
import { unrolled } from '#shared/utils/scrolling-captions.ts';
import { type Cue, plainText, type Subtitles } from '#shared/utils/subtitles.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { ImportStats } from '#shared/wire/dubbing.ts';

/** The words of a subtitle as they stood in its file, for the day they are written into one again. */
export const keptCue = v.object({ format: word<Subtitles['format']>(), source: v.string(), settings: v.string() });
export type KeptCue = v.InferOutput<typeof keptCue>;

/** A line needs time to be heard. */
const SHORTEST_S = 0.2;
/** Captions that scroll take one another's places with at most so long a pause. */
const SCROLL_PAUSE_S = 0.25;

/** Makes lines of subtitles. They follow one another in time; `name` sets these cues apart from those of other files. */
export function linesOfCues({ format, cues, malformed }: Subtitles, name: string, seconds: number) {
  const stats: ImportStats = {
    imported: 0,
    skipped_malformed: malformed,
    dropped_overlap: 0,
    clamped_to_duration: 0,
    dropped_after_end: 0,
  };
  const kept: Record<string, KeptCue> = {};
  const segments: DubSegment[] = [];
  /** The last line with each text. None before it can still be heard, or both would be one. */
  const latest = new Map<string, DubSegment>();
  const timed = unroll(cues.toSorted((one, other) => one.start - other.start));
  for (const [at, cue] of timed.entries()) {
    const { start, text, speaker } = cue;
    const end = seconds > 0 ? Math.min(cue.end, seconds) : cue.end;
    if (end - start < Math.min(SHORTEST_S, cue.end - start)) {
      stats.dropped_after_end++;
      continue;
    }
    if (end < cue.end) stats.clamped_to_duration++;
    // Two may speak at once, but not with the same words.
    const same = latest.get(text);
    if (same && start < same.end) {
      same.end = Math.max(same.end, end);
      stats.dropped_overlap++;
      continue;
    }
    const id = `${name}-${at + 1}`;
    kept[id] = { format, source: cue.source, settings: cue.settings };
    const line: DubSegment = {
      id,
      start,
      end,
      text,
      text_original: text,
      ...(speaker && { speaker_id: speaker }),
      [format === 'vtt' ? 'webvtt_source' : 'srt_source']: { id, text },
      cue_source_id: id,
    };
    segments.push(line);
    latest.set(text, line);
  }
  stats.imported = segments.length;
  return { segments, stats, kept };
}

/** Leaves each line of scrolling captions where it is first heard. */
function unroll(cues: readonly Cue[]): readonly Cue[] {
  const shown = cues.map(({ source }) => source.split('\n').map(plainText).filter(Boolean));
  const heard = unrolled(shown, (at) => cues[at]!.start - cues[at - 1]!.end <= SCROLL_PAUSE_S);
  if (heard === shown) return cues;
  const left: Cue[] = [];
  for (const [at, cue] of cues.entries()) {
    const last = left.at(-1);
    const text = heard[at]!.join(' ');
    if (text) left.push({ ...cue, text, source: text });
    else if (last) last.end = Math.max(last.end, cue.end);
  }
  return left;
}
