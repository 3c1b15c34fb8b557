import {
  clampSegmentEdit,
  snapCandidates,
  snapTime,
  type TimelineGesture,
  type Timing,
} from '#page/lib/dubbing/timeline.ts';
import type { Scale } from './measures.ts';

const SNAP_PX = 8;

interface Drag {
  gesture: TimelineGesture;
  /** The line as it was when it was taken hold of. */
  from: Timing;
  /** How far the pointer has come since, in pixels. */
  by: number;
}

interface Surroundings extends Scale {
  lines: readonly Timing[];
  index: number;
  onsets: readonly number[];
  playhead: number;
}

/** Where a line lies while it is dragged. `free`: it goes exactly where the pointer is, if need be a little over others. */
export function draggedTiming(
  { gesture, from, by }: Drag,
  { lines, index, onsets, playhead, width, duration }: Surroundings,
  free: boolean,
): Timing {
  const moved = (by / width) * duration;
  const proposed = {
    start: gesture === 'end' ? from.start : from.start + moved,
    end: gesture === 'start' ? from.end : from.end + moved,
  };
  if (!free) {
    const edge = gesture === 'end' ? 'end' : 'start';
    const candidates = snapCandidates({
      onsets,
      previousEnd: lines[index - 1]?.end,
      nextStart: lines[index + 1]?.start,
      playhead,
      pxPerSec: width / duration,
      time: proposed[edge],
    });
    proposed[edge] = snapTime(proposed[edge], candidates, (SNAP_PX / width) * duration).time;
    if (gesture === 'move') proposed.end = proposed.start + from.end - from.start;
  }
  return clampSegmentEdit(lines, index, gesture, proposed, { allowOverlap: free, duration });
}
