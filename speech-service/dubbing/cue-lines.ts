import * as v from 'valibot';
import { word } from '#shared/utils/stored.ts';
import { type Cue, plainText, type Subtitles } from '#shared/utils/subtitles.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { ImportStats } from '#shared/wire/dubbing.ts';

/** The words of a subtitle as they stood in its file, for the day they are written into one again. */
export const keptCue = v.object({ format: word<Subtitles['format']>(), source: v.string(), settings: v.string() });
export type KeptCue = v.InferOutput<typeof keptCue>;

/** A line needs time to be heard. */
const SHORTEST_S = 0.2;
/** Captions that scroll repeat the last line of the one before; subtitles do so by chance only. */
const SCROLLING = { share: 0.3, least: 3 };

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
  const timed = unroll(cues.toSorted((one, other) => one.start - other.start));
  const changed = new Set<DubSegment>();
  for (const [at, cue] of timed.entries()) {
    const { start, text, speaker } = cue;
    const end = seconds > 0 ? Math.min(cue.end, seconds) : cue.end;
    if (end - start < Math.min(SHORTEST_S, cue.end - start)) {
      stats.dropped_after_end++;
      continue;
    }
    if (end < cue.end) stats.clamped_to_duration++;
    const last = segments.at(-1);
    if (last && start < last.end) {
      if (text === last.text) {
        last.end = Math.max(last.end, end);
        stats.dropped_overlap++;
        continue;
      }
      if (start - last.start >= SHORTEST_S) last.end = start;
      else {
        // Two who speak at once, in two entries: no word may be lost.
        last.end = Math.max(last.end, end);
        last.text = last.text_original = `${last.text} ${text}`;
        changed.add(last);
        continue;
      }
    }
    const id = `${name}-${at + 1}`;
    kept[id] = { format, source: cue.source, settings: cue.settings };
    segments.push({
      id,
      start,
      end,
      text,
      text_original: text,
      ...(speaker && { speaker_id: speaker }),
      [format === 'vtt' ? 'webvtt_source' : 'srt_source']: { id, text },
      cue_source_id: id,
    });
  }
  for (const line of changed) for (const mark of ['webvtt_source', 'srt_source', 'cue_source_id']) delete line[mark];
  stats.imported = segments.length;
  return { segments, stats, kept };
}

/** Leaves each line of scrolling captions where it is first heard. */
function unroll(cues: readonly Cue[]): readonly Cue[] {
  const partsOf = ({ source }: Cue) => source.split('\n').map(plainText).filter(Boolean);
  const repeats = (at: number) => at > 0 && partsOf(cues[at - 1]!).at(-1) === partsOf(cues[at]!)[0];
  const repeated = cues.filter((_, at) => repeats(at)).length;
  if (repeated < Math.max(SCROLLING.least, cues.length * SCROLLING.share)) return cues;
  const left: Cue[] = [];
  for (const [at, cue] of cues.entries()) {
    const parts = partsOf(cue).slice(repeats(at) ? 1 : 0);
    const last = left.at(-1);
    const text = parts.join(' ');
    if (text) left.push({ ...cue, text, source: text });
    else if (last) last.end = Math.max(last.end, cue.end);
  }
  return left;
}
