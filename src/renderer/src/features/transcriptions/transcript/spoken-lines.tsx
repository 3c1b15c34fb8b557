import { useMemo } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import type { TranscriptionSegment } from '#page/lib/dictation/transcription-history.ts';
import { cn } from '#page/lib/cn.ts';
import { segTimeRange } from '#page/lib/transcripts/transcript-text.ts';

const ROW_HEIGHT = 48;

interface Line extends TranscriptionSegment {
  key: string;
  /** Somebody else spoke before. */
  begins: boolean;
}

interface SpokenLinesProps {
  segments: readonly TranscriptionSegment[];
  scrollBox: HTMLElement | null;
}

/** Who says what, and when. */
export function SpokenLines({ segments, scrollBox }: SpokenLinesProps) {
  const lines = useMemo(
    () =>
      segments.map((segment, at): Line => ({
        ...segment,
        key: String(at),
        begins: at === 0 || segment.speaker !== segments[at - 1]!.speaker,
      })),
    [segments],
  );
  return (
    <VirtualList items={lines} keyOf={keyOf} scrollBox={scrollBox} estimate={ROW_HEIGHT} className="mt-2 border-b">
      {drawLine}
    </VirtualList>
  );
}

const keyOf = ({ key }: Line) => key;

const drawLine = (line: Line) => (
  <div
    className={cn(
      'grid grid-cols-[7.5rem_minmax(0,1fr)] gap-x-4 py-2 @max-[30rem]:grid-cols-[minmax(0,1fr)]',
      line.begins && 'border-t',
    )}
  >
    <span className="grid content-start gap-0.5">
      {line.begins && line.speaker && <bdi className="truncate font-semibold">{line.speaker}</bdi>}
      <span dir="ltr" className="text-start font-mono text-xs leading-5 text-muted-foreground tabular-nums">
        {segTimeRange(line)}
      </span>
    </span>
    <span dir="auto" className="text-base wrap-anywhere select-text text-page-start">
      {line.text}
    </span>
  </div>
);
