import { useEffect, useRef } from 'react';

/** Beyond this the drawing is stretched: some graphics cards can't hold a wider one. */
const WIDEST = 8192;
const SOUND_OPACITY = 0.28;
/** Strokes that lie closer together than this, in pixels, are fainter, or they would hide everything else. */
const DENSE = 8;

interface Sound {
  /** Of the whole track, in seconds. */
  duration: number;
  /** How long the sound is that the peaks were measured from: the picture or a line may outlast it. */
  soundDuration: number;
  onsets: readonly number[];
  peaks: readonly number[];
}

/** How loud it is along the film, and a stroke wherever somebody begins to speak. */
export function drawSound(
  pen: CanvasRenderingContext2D,
  { duration, soundDuration, onsets, peaks }: Sound,
  scale: number,
): void {
  const { width, height } = pen.canvas;
  pen.clearRect(0, 0, width, height);
  pen.globalAlpha = SOUND_OPACITY;
  const step = ((soundDuration / duration) * width) / peaks.length;
  // Filled together, since bars of a long film overlap.
  pen.beginPath();
  for (const [at, peak] of peaks.entries()) {
    const reach = Math.min(1, Math.max(0.02, peak)) * 0.42 * height;
    pen.rect(at * step, height / 2 - reach, Math.max(1, 0.65 * step), 2 * reach);
  }
  pen.fill();
  pen.globalAlpha = Math.min(1, pen.canvas.clientWidth / DENSE / onsets.length);
  pen.lineWidth = scale;
  pen.beginPath();
  for (const onset of onsets) {
    if (onset < 0 || onset > duration) continue;
    const x = Math.round((onset / duration) * width) + 0.5;
    pen.moveTo(x, 0.62 * height);
    pen.lineTo(x, height);
  }
  pen.stroke();
}

/** Drawn once for each size, theme and sound; whatever moves lies above it. */
export function SoundDrawing({ duration, soundDuration, onsets, peaks }: Sound) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const element = canvas.current;
    const pen = element?.getContext('2d');
    if (!element || !pen) return;
    const draw = () => {
      const scale = window.devicePixelRatio || 1;
      element.width = Math.min(WIDEST, Math.max(1, Math.round(element.clientWidth * scale)));
      element.height = Math.max(1, Math.round(element.clientHeight * scale));
      pen.fillStyle = pen.strokeStyle = getComputedStyle(element).color;
      drawSound(pen, { duration, soundDuration, onsets, peaks }, scale);
    };
    const sizes = new ResizeObserver(draw);
    sizes.observe(element);
    const themes = new MutationObserver(draw);
    themes.observe(document.documentElement, { attributeFilter: ['class', 'data-theme', 'style'] });
    return () => {
      sizes.disconnect();
      themes.disconnect();
    };
  }, [duration, soundDuration, onsets, peaks]);
  return (
    <canvas ref={canvas} aria-hidden className="pointer-events-none absolute inset-0 size-full text-muted-foreground" />
  );
}
