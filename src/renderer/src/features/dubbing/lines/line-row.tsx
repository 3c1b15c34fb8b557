import type { DubSegment } from '#shared/wire/dubbing.ts';
import { segmentTimeLabel } from './times.ts';

interface LineRowProps {
  line: DubSegment;
  index: number;
}

/** One line: when, who, the source's words and what is spoken. */
export function LineRow({ line }: LineRowProps) {
  return (
    <div className="grid grid-cols-[7rem_minmax(0,1fr)] border-b px-6 py-2.5">
      <span className="font-mono text-xs text-muted-foreground tabular-nums">{segmentTimeLabel(line.start)}</span>
      <p dir="auto" className="text-base text-page-start">
        {line.text}
      </p>
    </div>
  );
}
