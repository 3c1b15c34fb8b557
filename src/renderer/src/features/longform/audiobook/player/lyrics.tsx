import { useEffect, useMemo, useRef, useState } from 'react';
import { VirtualList, type VirtualListHandle } from '#page/components/ui/virtual-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { LyricsTimeline } from '#page/lib/longform/lyrics-timeline.ts';
import { LyricsPassage } from './lyrics-passage.tsx';
import { passagesOf, type Passage } from './passages.ts';

const keyOf = ({ key }: Passage) => key;

interface LyricsProps {
  timeline: LyricsTimeline;
  active: number;
  onSeek: (seconds: number) => void;
}

/** The words of a book of any length, with the one that is heard in view. */
export function Lyrics({ timeline, active, onSeek }: LyricsProps) {
  const { t } = useTranslation();
  const [box, setBox] = useState<HTMLElement | null>(null);
  const list = useRef<VirtualListHandle>(null);
  const passages = useMemo(() => passagesOf(timeline), [timeline]);
  const heard = active < 0 ? -1 : passages.findLastIndex(({ first, end }) => first <= active && first < end);
  // A passage far away isn't drawn yet; once it is, it shows its word by itself.
  useEffect(() => {
    if (heard >= 0) list.current?.scrollToIndex(heard, 'nearest');
  }, [heard]);
  return (
    <section
      ref={setBox}
      aria-label={t('audiobook.lyrics')}
      className="relative max-h-56 overflow-x-hidden overflow-y-auto"
    >
      <VirtualList
        items={passages}
        keyOf={keyOf}
        scrollBox={box}
        estimate={600}
        overscan={1}
        kept={[passages[heard]?.key]}
        handle={list}
      >
        {(passage) => {
          const chapter = passage.chapter === null ? undefined : timeline.chapters[passage.chapter];
          return (
            <LyricsPassage
              passage={passage}
              words={timeline.words}
              chapter={chapter}
              title={chapter?.title || t('audiobook.chapter_n', { n: (passage.chapter ?? 0) + 1 })}
              // Of the others only whether they come before or after it counts.
              active={Math.min(Math.max(active, passage.first - 1), passage.end)}
              onSeek={onSeek}
            />
          );
        }}
      </VirtualList>
    </section>
  );
}
