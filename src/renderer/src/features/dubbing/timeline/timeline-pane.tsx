/*
 * Connects the open dub to the timeline component. Lines, speakers, duration and sound marks come
 * in through hooks, the selected and the speaking line from the view state. Selecting goes back
 * out through `selectLine`, and a preview request is resolved against the session first.
 */
import type { ReactNode } from 'react';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { useDubView } from '../view/dub-view.ts';
import { useSpeakers, useTimedLines } from '../view/line-facts.ts';
import { previewDubSegment } from '../view/line-preview.ts';
import { selectLine } from '../view/shown-lines.ts';
import { DubTimeline } from './dub-timeline.tsx';
import { useDubOnsets } from './use-dub-onsets.ts';

/** The open dub's timeline. */
export function TimelinePane({ children }: { children?: ReactNode }) {
  const lines = useTimedLines();
  const speakers = useSpeakers();
  const duration = useDub((session) => session.duration);
  const jobId = useDub((session) => session.jobId);
  // Onsets and peaks are asked for in these two phases alone, and not before there is a line.
  // Those already held for the same job stay in place during other phases.
  const settled = useDub(({ phase }) => phase === 'editing' || phase === 'done');
  const { onsets, peaks } = useDubOnsets(jobId, settled && lines.length > 0);
  const disabled = useDubLocked();
  const selected = useDubView((view) => view.current);
  const speaking = useDubView((view) => view.speaking);
  return (
    <DubTimeline
      segments={lines}
      speakers={speakers}
      disabled={disabled}
      mediaDuration={duration}
      onsets={onsets}
      peaks={peaks}
      previewingId={speaking}
      selectedId={selected}
      onSelect={selectLine}
      onPreviewSegment={({ id }) => {
        // Looked up again by id when the preview is asked for, so the session's present line is
        // played and not the one last rendered. If it is gone by then, nothing happens.
        const line = dubSession.getState().segments.find((one) => one.id === id);
        if (line) void previewDubSegment(line);
      }}
    >
      {children}
    </DubTimeline>
  );
}
