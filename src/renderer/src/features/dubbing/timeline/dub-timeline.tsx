/*
 * Draws the lines of a dub along the length of the film and turns pointer and keys into selection,
 * playback and new times. Lines come in settled from the parent; while one is dragged or nudged,
 * its passing times live in `edits` and are laid over the settled ones by `now`. Zoom and scroll
 * position give the stretch in view, and only the lines near it are drawn. Wide lines get elements
 * of their own, while narrow ones share one drawing and are found by time. Selection goes out
 * through `onSelect` and comes back as `selectedId`, which may then scroll the track.
 */
import { TriangleAlert } from 'lucide-react';
import {
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
} from 'react';
import { useStore } from 'zustand';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { clocks, requestPlaybackRange, requestPlaybackSeek } from '#page/lib/audio/playback-clock.ts';
import { detectOverlaps } from '#page/lib/dubbing/timeline.ts';
import { formatTimestamp } from '#page/lib/format/seconds.ts';
import type { DubLine } from '#page/lib/dubbing/line.ts';
import { FILM_PLAYER } from '../view/line-preview.ts';
import { draggedTiming } from './dragged-timing.ts';
import { LineBlock, NarrowLines } from './line-blocks.tsx';
import { LineButtons } from './line-buttons.tsx';
import { MOST_ZOOM, pixelsOf, timelineDuration, WIDE_ENOUGH } from './measures.ts';
import { Playhead } from './playhead.tsx';
import { SoundDrawing } from './sound-drawing.tsx';
import { useLineDrag } from './use-line-drag.ts';
import { useLineKeys } from './use-line-keys.ts';
import { useLiveEdit } from './use-live-edit.ts';
import { useTrackView } from './use-track-view.ts';
import { ZoomButtons } from './zoom-buttons.tsx';

/**
 * Matches the attribute that `LineBlock` sets on its outer element, which also carries the line's
 * id.
 */
const BLOCK = '[data-timeline-line]';
/**
 * One shared array as the default: a fresh `[]` on every render would look like new data to
 * whatever compares by identity.
 */
const NONE: readonly number[] = [];
/** A line that is chosen elsewhere comes to the middle when it lies in this part of the box, or outside. */
const MARGIN = 0.05;

interface DubTimelineProps {
  /** In the order of their times. */
  segments: readonly DubLine[];
  /** Who speaks, in the order of the cast. */
  speakers: readonly string[];
  disabled: boolean;
  /** In seconds, as all times here. */
  mediaDuration: number;
  onsets?: readonly number[];
  peaks?: readonly number[];
  playbackSource?: string;
  /** The line that is being spoken for a preview. */
  previewingId: string | null;
  selectedId: string | null;
  onSelect: (id: string) => void;
  onPreviewSegment?: (line: DubLine) => void;
  /** Stands on the line of the zoom buttons. */
  children?: ReactNode;
}

/** Every line over the length of the film, to be found, listened to and put in its right place. */
export function DubTimeline({
  segments: lines,
  speakers,
  disabled,
  mediaDuration,
  onsets = NONE,
  peaks = NONE,
  playbackSource = FILM_PLAYER,
  previewingId,
  selectedId,
  onSelect,
  onPreviewSegment,
  children,
}: DubTimelineProps) {
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const track = useRef<HTMLDivElement>(null);
  const [zoom, setZoom] = useState(1);
  const view = useTrackView(box);
  // Selects only the length, so the moving playback time in the same store doesn't render the
  // whole timeline again.
  const playable = useStore(clocks, (all) => all.get(playbackSource)?.duration ?? 0);
  const duration = useMemo(() => timelineDuration(lines, mediaDuration, playable), [lines, mediaDuration, playable]);
  // The width of the whole track, not of the visible box: a box of 800 pixels at zoom 4 gives
  // 3200.
  const scale = { width: view.width * zoom, duration };

  const selectedIndex = lines.findIndex(({ id }) => id === selectedId);
  // The one line that the Tab key can land on. Without a selection the index is -1, which becomes
  // 0 and picks the first line; an empty list gives `undefined`.
  const reachable = lines[Math.max(0, selectedIndex)]?.id;
  const edits = useLiveEdit();
  const { live } = edits;
  const liveId = live?.id;
  // Gives a line as it should look at this moment. Anything that draws must go through it, or it
  // would lag behind the drag.
  const now = (line: DubLine) => (live?.id === line.id ? { ...line, start: live.start, end: live.end } : line);
  // The view counts in widths of the box, so dividing by the zoom gives a share of the track. At
  // zoom 4 over 600 seconds, a view that starts at 1 begins at 150 seconds. Both ends are kept
  // within the film.
  const from = Math.max(0, view.from / zoom) * duration;
  const to = Math.min(1, view.to / zoom) * duration;
  // A drag goes through these alone, however long the film is.
  const near = useMemo(
    () =>
      lines.flatMap((line, index) => {
        // A line counts when any part of it touches the view. The reachable line stays in even
        // when it is far off, so that keys can still get to it, and so does the line under edit,
        // whose settled place may be out of view. The index is that in the full list, which
        // numbering and neighbours rely on.
        const { id, start, end } = line;
        return (end >= from && start <= to) || id === reachable || id === liveId ? [{ line, index }] : [];
      }),
    [lines, from, to, reachable, liveId],
  );
  // The full list is checked only when it changes. During an edit the next line checks just the
  // near lines, with the live times laid over them.
  const settledOverlaps = useMemo(() => detectOverlaps(lines), [lines]);
  const overlapping = live ? detectOverlaps(near.map(({ line }) => now(line))) : settledOverlaps;

  /** Whoever clicks on a line sees it already: the track stays where it is. */
  const clicked = useRef<string>(null);
  // As an effect event it reads the newest lines and scale without making the effect depend on
  // them. Otherwise each zoom or edit would pull the track back to the selected line.
  const reveal = useEffectEvent((id: string) => {
    const seen = clicked.current === id;
    clicked.current = null;
    const line = lines.find((one) => one.id === id);
    if (!box.current || !line || seen) return;
    // For a line from 295 to 305 seconds in a film of 600, on a track of 3200 pixels, the middle
    // is at 1600. In a box of 800 pixels that isn't scrolled, its place is 2, which is outside, so
    // the box scrolls to 1200 and the line is centred.
    const middle = (((line.start + line.end) / 2) * scale.width) / duration;
    const place = (middle - box.current.scrollLeft) / view.width;
    if (place < MARGIN || place > 1 - MARGIN) box.current.scrollLeft = middle - view.width / 2;
  });
  useEffect(() => {
    if (selectedId !== null) reveal(selectedId);
  }, [selectedId]);

  // Waits a frame, because the line may get its element, or its place in the tab order, only with
  // the render that the selection causes. Scrolling is left to `reveal`, hence `preventScroll`.
  const focus = (id: string) =>
    requestAnimationFrame(() =>
      track.current
        ?.querySelector<HTMLElement>(`[data-timeline-line="${CSS.escape(id)}"]`)
        ?.focus({ preventScroll: true }),
    );
  const goTo = (id: string) => {
    onSelect(id);
    focus(id);
  };
  const click = (id: string) => {
    // Must be set before the selection changes, since `reveal` reads it afterwards. `goTo` alone,
    // as the keys use it, leaves the mark unset, so the track follows.
    clicked.current = id;
    goTo(id);
  };

  const drag = useLineDrag({
    onDrag({ id, ...hold }, free) {
      // Looked up anew on each move, as the list may change during a drag; a line that has gone is
      // no longer moved.
      const index = lines.findIndex((line) => line.id === id);
      if (index < 0 || disabled) return;
      // Read from the store at this moment instead of subscribed to, since only the snapping of a
      // drag needs it.
      const playhead = clocks.getState().get(playbackSource)?.time ?? 0;
      edits.show({ id, ...draggedTiming(hold, { ...scale, lines, index, onsets, playhead }, free) });
    },
    onDrop: (kept) => edits.settle(kept),
  });
  const keys = useLineKeys({ duration, onsets, disabled, playbackSource, edits, goTo });

  const timeAt = ({ clientX }: MouseEvent) => {
    // The measured left edge already contains the scrolling. With the edge at -1100, a width of
    // 3200 and the pointer at 500, the share is a half, which is 300 of 600 seconds.
    const { left, width } = track.current!.getBoundingClientRect();
    return ((clientX - left) / width) * duration;
  };
  const blockAt = ({ target }: MouseEvent) => (target as Element).closest<HTMLElement>(BLOCK);
  // A block under the pointer names its line. Otherwise only narrow lines are searched by time, as
  // their drawing takes no pointer events. Wide lines are left out there: a click above or below
  // their block counts as empty track.
  const lineAt = (event: MouseEvent) => {
    const block = blockAt(event);
    if (block) return lines.find(({ id }) => id === block.dataset['timelineLine']);
    const time = timeAt(event);
    return lines.find((line) => line.start <= time && time <= line.end && pixelsOf(line, scale) < WIDE_ENOUGH.drag);
  };

  function onPointerDown(event: PointerEvent) {
    // Only a block that is wide enough can be dragged. The narrow reachable line has an element,
    // too, but it can merely be chosen.
    const block = blockAt(event);
    const line = block && lineAt(event);
    if (event.button !== 0 || disabled || !line || pixelsOf(line, scale) < WIDE_ENOUGH.drag) return;
    // The grips at the ends of a block carry this mark; anywhere else on the block the whole line
    // moves.
    const { edge } = (event.target as HTMLElement).dataset;
    const { id, start, end } = line;
    const gesture = edge === 'start' || edge === 'end' ? edge : 'move';
    drag.take(block, event, { id, gesture, from: { start, end } });
    click(id);
  }
  function onClick(event: MouseEvent) {
    const line = lineAt(event);
    if (line) click(line.id);
    else requestPlaybackSeek(playbackSource, timeAt(event));
  }
  function onZoomKey(event: KeyboardEvent) {
    // Leaves combinations such as the browser's own zoom keys alone.
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    // The plus key often gives "=" without Shift, and the longer minus sign is a character of its
    // own. Below, the result is held between 1 and the greatest zoom, so "-" at zoom 1 changes
    // nothing.
    const next = { '+': zoom * 2, '=': zoom * 2, '-': zoom / 2, '−': zoom / 2, Home: 1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    setZoom(Math.min(MOST_ZOOM, Math.max(1, next)));
  }

  function showOverlap() {
    const [first] = lines.filter(({ id }) => settledOverlaps.has(id)).toSorted((one, other) => one.start - other.start);
    if (!first) return;
    setZoom(MOST_ZOOM);
    // Marks the line as seen, so `reveal` doesn't scroll by the old scale; the callback below does
    // it instead.
    click(first.id);
    // The wider track must be in the page before `scrollWidth` is read, so the scrolling waits for
    // the next frame.
    requestAnimationFrame(() => {
      const middle = (first.start + first.end) / 2 / duration;
      box.current?.scrollTo({ left: middle * box.current.scrollWidth - box.current.clientWidth / 2 });
    });
  }

  // With no selection the index is -1 and this is `undefined`, so no buttons are drawn.
  const selected = lines[selectedIndex] && now(lines[selectedIndex]);
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- keys for the buttons in it
    <section
      aria-label={t('segmentEditing.timeline')}
      className="shrink-0 border-b px-(--lines-margin) pt-1 pb-2"
      onKeyDown={onZoomKey}
    >
      <div className="flex h-8 items-center gap-0.5">
        <div className="me-auto flex min-w-0 items-center">{children}</div>
        <ZoomButtons zoom={zoom} onZoom={setZoom} />
      </div>
      {/* Sound runs from left to right in every language. */}
      <div dir="ltr">
        <div ref={box} className="overflow-x-auto overflow-y-hidden rounded-md bg-foreground/4">
          <div
            ref={track}
            data-slot="track"
            className="relative h-16 touch-none bg-[repeating-linear-gradient(90deg,transparent_0_calc(10%-1px),var(--border)_calc(10%-1px)_10%)] select-none [@media(max-height:700px)]:h-14"
            style={{ width: `${zoom * 100}%` }}
            onBlur={keys.onBlur}
          >
            <SoundDrawing duration={duration} soundDuration={mediaDuration || duration} onsets={onsets} peaks={peaks} />
            <div
              role="listbox"
              aria-label={t('segmentEditing.timeline')}
              aria-orientation="horizontal"
              tabIndex={-1}
              className="absolute inset-0 outline-none"
              {...drag.handlers}
              onKeyDown={keys.onKeyDown}
              onKeyUp={keys.onKeyUp}
              onPointerDown={onPointerDown}
              onClick={onClick}
              onDoubleClick={(event) => {
                const line = lineAt(event);
                if (line) requestPlaybackRange(playbackSource, line.start, line.end);
              }}
            >
              <NarrowLines lines={near} overlapping={overlapping} from={from} to={to} {...scale} />
              {near.map(({ line, index }) => {
                const { id, start, end } = now(line);
                const width = pixelsOf({ start, end }, scale);
                // Narrow lines are left to the shared drawing, save the reachable one, which needs
                // an element to hold the focus.
                if (width < WIDE_ENOUGH.drag && id !== reachable) return null;
                return (
                  <LineBlock
                    key={id}
                    id={id}
                    number={index + 1}
                    count={lines.length}
                    start={start}
                    end={end}
                    duration={duration}
                    width={width}
                    speaker={speakers.indexOf(line.speaker_id ?? '')}
                    selected={id === selectedId}
                    reachable={id === reachable}
                    nudging={keys.editing && id === selectedId}
                    overlapping={overlapping.has(id)}
                    fixed={disabled}
                  />
                );
              })}
            </div>
            {selected && (
              <LineButtons
                line={selected}
                number={selectedIndex + 1}
                duration={duration}
                width={pixelsOf(selected, scale)}
                previewing={previewingId}
                onPlay={() => requestPlaybackRange(playbackSource, selected.start, selected.end)}
                onPreview={onPreviewSegment && (() => onPreviewSegment(selected))}
              />
            )}
            <Playhead source={playbackSource} duration={duration} />
          </div>
        </div>
        <div className="flex min-h-6 items-center justify-between gap-2 pt-1 font-mono text-xs text-muted-foreground tabular-nums">
          <span>{formatTimestamp(0)}</span>
          {overlapping.size + settledOverlaps.size > 0 && (
            <Button
              variant="ghost"
              size="xs"
              title={t('segmentEditing.overlap')}
              className="min-w-0 shrink font-sans text-warning-foreground"
              onClick={showOverlap}
            >
              <TriangleAlert aria-hidden />
              <span className="truncate">{t('segmentEditing.overlap')}</span>
            </Button>
          )}
          <span>{formatTimestamp(duration)}</span>
        </div>
      </div>
    </section>
  );
}
