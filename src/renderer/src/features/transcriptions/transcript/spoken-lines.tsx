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
      <SpokenLine
        segment={segments[at]!}
        begins={at === 0 || segments[at]!.speaker !== segments[at - 1]!.speaker}
        last={segments.at(-1)!}
      />
    ),
    [segments],
  );
  return (
    <VirtualList items={places} keyOf={String} scrollBox={scrollBox} estimate={ROW_HEIGHT} className="mt-2 border-b">
      {draw}
    </VirtualList>
  );
}

interface SpokenLineProps {
  segment: TranscriptionSegment;
  /** Somebody else spoke before. */
  begins: boolean;
  /** Its times are the longest, and all lines leave room for them. */
  last: TranscriptionSegment;
}

function SpokenLine({ segment, begins, last }: SpokenLineProps) {
  const { speaker, text } = segment;
  return (
    <div
      className={cn(
        'grid grid-cols-[minmax(7.5rem,max-content)_minmax(0,1fr)] gap-x-4 py-2 @max-[30rem]:grid-cols-[minmax(0,1fr)]',
        begins && 'border-t',
      )}
    >
      <span className="grid content-start gap-0.5">
        {begins && speaker && <bdi className="w-0 min-w-full truncate font-semibold">{speaker}</bdi>}
        <span
          dir="ltr"
          data-room={segTimeRange(last)}
          className="text-start font-mono text-xs leading-5 whitespace-nowrap text-muted-foreground tabular-nums after:invisible after:block after:h-0 after:content-[attr(data-room)]"
        >
          {segTimeRange(segment)}
        </span>
      </span>
      <span dir="auto" className="text-base wrap-anywhere select-text text-page-start">
        {text}
      </span>
    </div>
  );
}
