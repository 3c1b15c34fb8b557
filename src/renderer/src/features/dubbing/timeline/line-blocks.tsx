/*
 * Draws the lines on the track in two ways, parted by their width in pixels. A wide line is an
 * element of its own that can be focused and grabbed, and shows number, speaker and grips as its
 * width allows. The narrow ones become two paths in a single drawing, one for all and one for
 * those that overlap. Both place themselves by shares of the film's length, so they stretch with
 * the track without being measured again.
 */
import { memo, useMemo } from 'react';
import { SpeakerDot } from '#page/components/speaker-dot.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { Timing } from '#page/lib/dubbing/timeline.ts';
import { formatTimestamp } from '#page/lib/format/seconds.ts';
import { pixelsOf, share, WIDE_ENOUGH, type Scale } from './measures.ts';

/**
 * Shared by the blocks and the drawing, so that both lie at the same height.
 */
export const BLOCK_PLACE = 'absolute top-2 h-10 [@media(max-height:700px)]:top-1';

interface LineBlockProps {
  id: string;
  /** From 1. */
  number: number;
  count: number;
  start: number;
  end: number;
  duration: number;
  /** In pixels. */
  width: number;
  /** The speaker's place in the cast, or -1. */
  speaker: number;
  selected: boolean;
  /**
   * Sets the tab order: a block with this flag can be reached by Tab, the others take focus only
   * from code or pointer.
   */
  reachable: boolean;
  nudging: boolean;
  overlapping: boolean;
  fixed: boolean;
}

/**
 * The width reckoned for one digit. The number 1234 needs 4 times 7 plus 4, which is 32 pixels,
 * unless the general minimum is higher.
 */
const DIGIT_PX = 7;
/** Of a longer number a narrow block would show a part, which is another number. */
const hasNumber = (number: number, width: number) =>
  width >= Math.max(WIDE_ENOUGH.number, DIGIT_PX * String(number).length + 4);

/**
 * Every prop is a string, number or boolean, so `memo` can skip each block whose values stayed the
 * same while another is dragged. An object or inline function among the props would undo that.
 */
export const LineBlock = memo(function LineBlock(props: LineBlockProps) {
  const { id, number, count, start, end, duration, width, speaker, selected, reachable, nudging, overlapping, fixed } =
    props;
  const { t } = useTranslation();
  // Without the edges there is no `data-edge` to take hold of, and a drag moves the whole line.
  const hasEdges = width >= WIDE_ENOUGH.edges;
  return (
    <div
      data-timeline-line={id}
      role="option"
      aria-selected={selected}
      aria-posinset={number}
      aria-setsize={count}
      aria-label={`${t('common.named', { action: t('clone.text_label'), name: number })}, ${formatTimestamp(start)} - ${formatTimestamp(end)}`}
      tabIndex={reachable ? 0 : -1}
      className={cn(
        BLOCK_PLACE,
        'flex items-start gap-1 overflow-hidden rounded-md border border-foreground/14 bg-foreground/7 text-xs outline-offset-1',
        selected && 'z-10 border-primary bg-primary/20',
        overlapping && ['border-destructive', selected ? 'bg-destructive/35' : 'bg-destructive/20'],
        nudging && 'outline-2 outline-ring',
        !fixed && width >= WIDE_ENOUGH.drag && 'cursor-grab active:cursor-grabbing',
      )}
      style={{ left: share(start, duration), width: share(end - start, duration) }}
    >
      {hasNumber(number, width) && (
        <span
          className={cn(
            'pointer-events-none mx-auto flex items-center gap-1 pt-0.5 tabular-nums [text-shadow:0_0_2px_var(--background),0_0_4px_var(--background)]',
            width >= WIDE_ENOUGH.speaker && 'ms-1.5',
          )}
        >
          {width >= WIDE_ENOUGH.speaker && speaker >= 0 && <SpeakerDot place={speaker} />}
          {number}
        </span>
      )}
      {hasEdges &&
        (['start', 'end'] as const).map((edge) => (
          <span
            key={edge}
            data-edge={edge}
            className={cn(
              'absolute inset-y-0 w-1.5',
              edge === 'start' ? 'left-0' : 'right-0',
              !fixed && 'cursor-ew-resize',
              selected &&
                width >= WIDE_ENOUGH.grips &&
                'before:absolute before:inset-y-2.5 before:left-[2px] before:w-0.5 before:rounded-full before:bg-primary',
            )}
          />
        ))}
    </div>
  );
});

/**
 * One closed rectangle for each line, in seconds across and 1 high: a line from 2 to 5 becomes "M2
 * 0H5V1H2Z". The view box counts in seconds as well and is stretched to the track, so the times
 * need no conversion.
 */
const outline = (lines: readonly Timing[]) => lines.map(({ start, end }) => `M${start} 0H${end}V1H${start}Z`).join('');

interface NarrowLinesProps extends Scale {
  lines: readonly { line: Timing & { id: string } }[];
  overlapping: ReadonlySet<string>;
  /** The stretch of the film that is drawn, in seconds. */
  from: number;
  to: number;
}

/** Of thousands of lines most are too narrow to hold anything: together they are one drawing. */
export function NarrowLines({ lines, overlapping, from, to, width, duration }: NarrowLinesProps) {
  // The same limit decides in the timeline which lines get a block. The two must stay alike, or
  // lines would be drawn twice or not at all.
  const narrow = useMemo(
    () => lines.flatMap(({ line }) => (pixelsOf(line, { width, duration }) < WIDE_ENOUGH.drag ? [line] : [])),
    [lines, width, duration],
  );
  // Kept apart from the overlapping path, which is built anew on each render: during a drag the
  // overlaps change with every move, while this outline can stay. The overlapping lines are drawn
  // second and so lie on top.
  const all = useMemo(() => outline(narrow), [narrow]);
  return (
    <svg
      aria-hidden
      className={cn(BLOCK_PLACE, 'pointer-events-none')}
      style={{ left: share(from, duration), width: share(to - from, duration) }}
      viewBox={`${from} 0 ${to - from} 1`}
      preserveAspectRatio="none"
    >
      <path d={all} className="fill-foreground/14" />
      <path d={outline(narrow.filter(({ id }) => overlapping.has(id)))} className="fill-destructive/60" />
    </svg>
  );
}
