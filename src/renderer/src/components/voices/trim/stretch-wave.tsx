/*
 * Draws a recording as a wave of bars and lets the kept stretch be moved by pointer or arrow keys.
 * StretchWave doesn't store the stretch: each gesture works out a new one with moveStart, moveEnd
 * or moveStretch and reports it through onChange, and the handles move once the parent passes it
 * back. Handles and shades are placed as shares of the duration, which holds at any zoom. useWave
 * paints just the visible width on a canvas that sticks to the scroll box, and repaints on
 * scrolling, resizing, zooming and as more of the sound is read.
 */
import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type KeyboardEvent,
  type PointerEvent,
  type RefObject,
} from 'react';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { OpenRecording } from '#page/lib/audio/open-recording.ts';
import { moveEnd, moveStart, moveStretch, type Stretch } from '#page/lib/audio/trim.ts';
import { cn } from '#page/lib/cn.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { figure } from '#page/lib/format/figure.ts';

/**
 * In pixels, like the two below. A bar and its gap make a step of 3, so a view 600 wide holds
 * about 200 bars.
 */
const HEIGHT = 130;
const BAR = 2;
const GAP = 1;
/** In seconds, for a press of an arrow key; the larger one with Shift. */
const STEP = 0.1;
const LARGE_STEP = 1;

interface StretchWaveProps {
  recording: OpenRecording;
  stretch: Stretch;
  onChange: (stretch: Stretch) => void;
  disabled: boolean;
  /** In pixels; null shows the whole recording. */
  perSecond: number | null;
  /** The box that scrolls the wave. */
  view: RefObject<HTMLDivElement | null>;
}

/** A recording's wave with the stretch that is kept: its ends and the stretch itself are moved by pointer or arrow keys. */
export function StretchWave({ recording, stretch, onChange, disabled, perSecond, view }: StretchWaveProps) {
  const { t } = useTranslation();
  const { duration } = recording;
  const { canvas, readTo } = useWave(recording, view, perSecond);
  // Where the pointer went down and the stretch as it was then; undefined while nothing is held.
  // The box, the stretch and both ends share it, as one thing is dragged at a time.
  const grabbed = useRef<{ x: number; stretch: Stretch }>(undefined);

  // 20 seconds of 80 become 25%.
  const share = (seconds: number) => `${(100 * seconds) / duration}%`;
  const grab = ({ currentTarget, pointerId, clientX }: PointerEvent<HTMLElement>, from: Stretch) => {
    // With the capture, moves keep arriving here after the pointer has left a narrow handle.
    currentTarget.setPointerCapture(pointerId);
    grabbed.current = { x: clientX, stretch: from };
  };
  /** What takes the pointer is moved by as much as the pointer is. */
  const drag = (move: (from: Stretch, by: number) => Stretch) => ({
    onPointerDown(event: PointerEvent<HTMLElement>) {
      // The handles lie inside the wave's box, whose own press fetches the stretch. If this press
      // went on to it, taking hold of an end would make the whole stretch jump.
      event.stopPropagation();
      if (!disabled && event.button === 0) grab(event, stretch);
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      // The box listens for moves as well and reads the same grabbed value, so a move that bubbled
      // up would shift the whole stretch besides the end.
      event.stopPropagation();
      const width = event.currentTarget.closest<HTMLElement>('[data-wave]')?.offsetWidth;
      if (!grabbed.current || !width) return;
      // Reckoned from the stretch at the press, not from the latest one, so that nothing adds up
      // and a pointer that went past a limit finds its way back. In a box 600 wide for 60 seconds,
      // 50 pixels to the right are 5 seconds.
      onChange(move(grabbed.current.stretch, ((event.clientX - grabbed.current.x) * duration) / width));
    },
    // Capture is lost on release and on a cancelled gesture alike, so this one handler ends every
    // drag.
    onLostPointerCapture: () => void (grabbed.current = undefined),
  });
  const moveAll = (from: Stretch, by: number) => moveStretch(from, from.start + by, duration);
  /** Of hours, a minute is too narrow to be taken hold of: it comes to the pointer. */
  const fetchStretch = (event: PointerEvent<HTMLElement>) => {
    if (disabled || event.button !== 0) return;
    // The left edge of the box moves out of view as it scrolls, so the distance to it already
    // contains the scrolled part.
    const { left, width } = event.currentTarget.getBoundingClientRect();
    const at = ((event.clientX - left) * duration) / width;
    // The stretch is centred on the pointer. In an hour shown on 600 pixels, a press at 300 is
    // second 1800, and a stretch of 60 seconds is asked to start at 1770.
    const fetched = moveStretch(stretch, at - (stretch.end - stretch.start) / 2, duration);
    onChange(fetched);
    // The drag goes on from the fetched stretch, since the stretch prop is still the old one until
    // the next render.
    grab(event, fetched);
  };
  const keys = (move: (from: Stretch, by: number) => Stretch) => (event: KeyboardEvent) => {
    const way = { ArrowLeft: -1, ArrowDown: -1, ArrowRight: 1, ArrowUp: 1 }[event.key];
    // Other keys pass untouched, so that listeners further up can still use them.
    if (!way || disabled) return;
    event.preventDefault();
    onChange(move(stretch, way * (event.shiftKey ? LARGE_STEP : STEP)));
  };
  const ends = [
    { side: 'start', at: stretch.start, move: (from: Stretch, by: number) => moveStart(from, from.start + by) },
    { side: 'end', at: stretch.end, move: (from: Stretch, by: number) => moveEnd(from, from.end + by, duration) },
  ] as const;
  // In the box, onPointerDown comes after the spread of drag and replaces its press handler, while
  // the move and release handlers of drag stay. In the other order a press beside the stretch
  // would not fetch it.
  return (
    // Sound runs from left to right in every language.
    <div ref={view} dir="ltr" className="overflow-x-auto overflow-y-hidden border-y bg-card">
      <div
        data-wave
        className="relative min-w-full touch-pan-x overflow-x-clip"
        style={{ height: HEIGHT, width: perSecond === null ? undefined : perSecond * duration }}
        {...drag(moveAll)}
        onPointerDown={fetchStretch}
      >
        <canvas ref={canvas} aria-hidden className="sticky left-0 block text-foreground" style={{ height: HEIGHT }} />
        {readTo < duration && (
          <Skeleton className="absolute inset-y-0 right-0 rounded-none" style={{ left: share(readTo) }} />
        )}
        <div aria-hidden className="absolute inset-y-0 left-0 bg-card/75" style={{ width: share(stretch.start) }} />
        <div aria-hidden className="absolute inset-y-0 right-0 bg-card/75" style={{ left: share(stretch.end) }} />
        <div
          data-slot="stretch"
          className={cn('absolute inset-y-0 bg-primary/10', !disabled && 'cursor-grab active:cursor-grabbing')}
          style={{ left: share(stretch.start), right: share(duration - stretch.end) }}
          {...drag(moveAll)}
        />
        {ends.map(({ side, at, move }) => (
          <div
            key={side}
            role="slider"
            tabIndex={disabled ? -1 : 0}
            aria-label={t(`trimmer.${side}_label`)}
            aria-valuemin={0}
            aria-valuemax={duration}
            aria-valuenow={at}
            aria-valuetext={`${figure(at, 2)} ${t('trimmer.unit_seconds')}`}
            aria-disabled={disabled}
            className={cn(
              'group absolute inset-y-0 z-10 w-4 -translate-x-1/2 touch-none outline-none',
              'before:absolute before:inset-y-0 before:left-1/2 before:w-0.5 before:-translate-x-1/2 before:bg-primary',
              !disabled && 'cursor-ew-resize',
            )}
            style={{ left: share(at) }}
            onKeyDown={keys(move)}
            {...drag(move)}
          >
            <span className="absolute top-1/2 left-1/2 h-9 w-2 -translate-1/2 rounded-full bg-primary group-focus-visible:outline-2 group-focus-visible:outline-offset-2 group-focus-visible:outline-ring" />
          </div>
        ))}
      </div>
    </div>
  );
}

/** Draws what of the wave is in view, anew whenever that changes, and tells up to where there is one. */
function useWave(recording: OpenRecording, view: StretchWaveProps['view'], perSecond: number | null) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [readTo, setReadTo] = useState(0);
  const { theme, paletteId } = useTheme();

  // An effect event sees the latest props, so the listeners below needn't be attached again for
  // each render.
  const draw = useEffectEvent(() => {
    const brush = canvas.current?.getContext('2d');
    if (!brush || !view.current) return;
    const { clientWidth: width, scrollLeft, scrollWidth } = view.current;
    const ratio = window.devicePixelRatio;
    // Setting the size of a canvas also empties it and resets its scale, which is why nothing is
    // cleared and the scale is set on each drawing. At a ratio of 1.5, a view of 600 by 130 gets
    // 900 by 195 pixels.
    Object.assign(brush.canvas, { width: Math.round(width * ratio), height: Math.round(HEIGHT * ratio) });
    brush.canvas.style.width = `${width}px`;
    brush.scale(ratio, ratio);
    brush.fillStyle = getComputedStyle(brush.canvas).color;
    // Seconds for one pixel: 60 seconds on a scroll width of 1200 give 0.05, so a bar stands for
    // 0.15 seconds.
    const seconds = recording.duration / scrollWidth;
    const step = BAR + GAP;
    // Bars keep their places in the sound while it scrolls.
    for (let at = Math.floor(scrollLeft / step) * step; at < scrollLeft + width; at += step) {
      // Silence still shows as a dot of 2 pixels. A loudness of 0.5 gives 57 pixels, and 1 gives
      // 114, which leaves 8 above and below.
      const height = Math.max(BAR, recording.loudness(at * seconds, (at + step) * seconds) * (HEIGHT - 16));
      brush.beginPath();
      brush.roundRect(at - scrollLeft, (HEIGHT - height) / 2, BAR, height, BAR / 2);
      brush.fill();
    }
  });

  // By now the box has its new width, and the wave is drawn before the browser paints. Theme and
  // palette are listed because the bar colour is read from the computed style.
  useLayoutEffect(() => draw(), [recording, perSecond, theme, paletteId]);
  useEffect(() => {
    const left = new AbortController();
    // A damaged part leaves the wave as far as it got: all that can be read can be cut out.
    recording
      .listen(left.signal, () => {
        draw();
        setReadTo(recording.readTo());
      })
      .catch(() => undefined)
      .finally(() => !left.signal.aborted && setReadTo(Infinity));
    // An aborted reading also skips the final Infinity, which would otherwise remove the
    // placeholder of the recording that follows.
    return () => left.abort();
  }, [recording]);
  useEffect(() => {
    const box = view.current;
    if (!box) return;
    const again = () => draw();
    const size = new ResizeObserver(again);
    size.observe(box);
    box.addEventListener('scroll', again, { passive: true });
    return () => {
      size.disconnect();
      box.removeEventListener('scroll', again);
    };
  }, [view]);
  return { canvas, readTo };
}
