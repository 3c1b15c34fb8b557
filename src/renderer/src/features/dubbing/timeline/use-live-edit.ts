import { useRef, useState } from 'react';
import { moveResizeDubSegment } from '#page/lib/dubbing/line-edits.ts';
import type { Timing } from '#page/lib/dubbing/timeline.ts';

export interface LiveEdit extends Timing {
  id: string;
}

/** A line's times while somebody is still changing them. The dub hears of them once, when they have settled. */
export function useLiveEdit() {
  const [live, setLive] = useState<LiveEdit | null>(null);
  // Events come faster than the page is drawn.
  const latest = useRef<LiveEdit>(null);
  const show = (edit: LiveEdit | null) => {
    latest.current = edit;
    setLive(edit);
  };
  return {
    live,
    latest: () => latest.current,
    show,
    settle(kept = true) {
      const edit = latest.current;
      if (!edit) return;
      show(null);
      if (kept) moveResizeDubSegment(edit.id, { start: edit.start, end: edit.end });
    },
  };
}

export type LiveEdits = ReturnType<typeof useLiveEdit>;
