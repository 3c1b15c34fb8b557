import { cn } from '#page/lib/cn.ts';

/** In pixels: two for a bar and one between, as wherever sound is drawn. */
const STEP = 3;
const HEIGHT = 92;

/** Rises and falls like words do, with breaths between them; every `voice` differently. */
function loudness(bar: number, voice: number): number {
  const word = Math.abs(Math.sin(bar * 0.083 + voice));
  const syllable = Math.abs(Math.sin(bar * 0.27 + voice * 3)) ** 0.8;
  const grain = 0.5 + 0.5 * Math.abs(Math.sin(bar * 5.3 + voice * 5));
  return 0.07 + 0.93 * (0.35 + 0.65 * word) * syllable * grain;
}

function drawBars(count: number, voice: number): string {
  const bars = Array.from({ length: count }, (_, bar) => {
    const half = Math.round((HEIGHT / 2) * loudness(bar, voice));
    return `M${bar * STEP + 1} ${-half}v${2 * half}`;
  });
  return bars.join('');
}

interface SpeechWaveProps {
  voice: number;
  bars?: number;
  className?: string;
}

/** Sound as decoration, as wide as its place has room for whole bars. */
export function SpeechWave({ voice, bars = 110, className }: SpeechWaveProps) {
  return (
    <svg aria-hidden className={cn('h-28 w-full max-w-[round(down,100%,3px)] stroke-current stroke-2', className)}>
      <path d={drawBars(bars, voice)} className="translate-y-14" />
    </svg>
  );
}
