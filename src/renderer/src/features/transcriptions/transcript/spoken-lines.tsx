import { useCallback, useMemo } from 'react';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import { cn } from '#page/lib/cn.ts';
import { segTimeRange } from '#page/lib/transcripts/transcript-text.ts';
import type { TranscriptionSegment } from '#shared/wire/transcripts.ts';

const ROW_HEIGHT = 48;

interface SpokenLinesProps {
  segments: readonly TranscriptionSegment[];
  scrollBox: HTMLElement | null;
}

/** Who says what, and when. */
export function SpokenLines({ segments, scrollBox }: SpokenLinesProps) {
  // Lines have no ids of their own.
  const places = useMemo(() => Array.from(segments.keys()), [segments]);
  const draw = useCallback(
    (at: number) => (
      <SpokenLine segment={segments[at]!} begins={at === 0 || segments[at]!.speaker !== segments[at - 1]!.speaker} />
    ),
    [segments],
  );
  return (
    <VirtualList items={places} keyOf={String} scrollBox={scrollBox} estimate={ROW_HEIGHT} className="mt-2 border-b">
      {draw}
    </VirtualList>
  );
}

/** `begins`: somebody else spoke before. */
function SpokenLine({ segment, begins }: { segment: TranscriptionSegment; begins: boolean }) {
  const { speaker, text } = segment;
  return (
    <div
      className={cn(
        'grid grid-cols-[7.5rem_minmax(0,1fr)] gap-x-4 py-2 @max-[30rem]:grid-cols-[minmax(0,1fr)]',
        begins && 'border-t',
      )}
    >
      <span className="grid content-start gap-0.5">
        {begins && speaker && <bdi className="truncate font-semibold">{speaker}</bdi>}
        <span dir="ltr" className="text-start font-mono text-xs leading-5 text-muted-foreground tabular-nums">
          {segTimeRange(segment)}
        </span>
      </span>
      <span dir="auto" className="text-base wrap-anywhere select-text text-page-start">
        {text}
      </span>
    </div>
  );
}
