import { useEffect, useEffectEvent, useRef } from 'react';
import { cn } from '#page/lib/cn.ts';

const BAR = 2;
const STEP = 3;
/** One bar for so much time: the strip is full after about ten seconds, and then moves on. */
const BAR_MS = 50;
const TOLD_MS = 500;

interface LevelStripProps {
  label: string;
  /** How loud it is now, from 0 to 1. */
  level: () => number;
  /** Its height is the strip's. */
  className?: string;
}

/** Sound as it comes in. */
export function LevelStrip({ label, level, className }: LevelStripProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const read = useEffectEvent(level);

  useEffect(() => {
    const element = canvas.current;
    const pen = element?.getContext('2d');
    if (!element || !pen) return;
    const bars: number[] = [];
    let loudest = 0;
    let barFrom = performance.now();
    let told = 0;
    let frame = requestAnimationFrame(function draw(now) {
      frame = requestAnimationFrame(draw);
      loudest = Math.max(loudest, Math.min(1, Math.max(0, read())));
      if (now - barFrom < BAR_MS) return;
      barFrom = now;
      bars.push(loudest);
      paint(element, pen, bars);
      if (now - told > TOLD_MS) {
        told = now;
        element.ariaValueNow = String(Math.round(loudest * 100));
      }
      loudest = 0;
    });
    return () => cancelAnimationFrame(frame);
  }, []);

  return (
    <canvas
      ref={canvas}
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={0}
      className={cn('block h-14 w-full text-primary', className)}
    />
  );
}

function paint(element: HTMLCanvasElement, pen: CanvasRenderingContext2D, bars: number[]) {
  const { clientWidth: width, clientHeight: height } = element;
  const scale = window.devicePixelRatio;
  element.width = width * scale;
  element.height = height * scale;
  pen.scale(scale, scale);
  const room = Math.floor(width / STEP);
  bars.splice(0, bars.length - room);
  const { color } = getComputedStyle(element);
  for (let at = 0; at < room; at++) {
    const loudness = bars[at];
    const tall = Math.max(loudness === undefined ? 1 : BAR, (loudness ?? 0) * height);
    pen.fillStyle = color;
    // What is still to come is a dotted line.
    pen.globalAlpha = loudness === undefined ? 0.35 : 1;
    pen.fillRect(at * STEP, (height - tall) / 2, BAR, tall);
  }
}
