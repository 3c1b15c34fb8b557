import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubSegment } from '#shared/wire/dubbing.ts';
import { LineRow } from './line-row.tsx';

const ROW_HEIGHT = 88;
const OVERSCAN = 12;

const lineId = ({ id }: DubSegment) => id;
const drawLine = (line: DubSegment, index: number) => <LineRow line={line} index={index} />;

export function LineList({ scrollBox }: { scrollBox: HTMLElement | null }) {
  const lines = useDub(({ segments }) => segments);
  return (
    <VirtualList items={lines} keyOf={lineId} scrollBox={scrollBox} estimate={ROW_HEIGHT} overscan={OVERSCAN}>
      {drawLine}
    </VirtualList>
  );
}
