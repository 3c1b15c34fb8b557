import type { TranslationPlan } from '#shared/wire/dub-line.ts';

/** Letters that stand for a syllable or a word take as long as several others. */
const FULL = /[\p{Script=Han}\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}]/gu;
const SECONDS = { letter: 0.062, full: 0.19, pause: 0.18 };
/** Of its time, so much more can still be hurried through. */
const TIGHT = 1.12;
const IMPOSSIBLE = 2;

/** About how long a text takes to say. */
export function estimateSeconds(text: string): number {
  const full = text.match(FULL)?.length ?? 0;
  const letters = (text.match(/[\p{L}\p{N} ]/gu)?.length ?? 0) - full;
  const pauses = text.trim().match(/[,.!?;:…、。！？](?=\s|\S*$)/gu)?.length ?? 0;
  return letters * SECONDS.letter + full * SECONDS.full + Math.max(0, pauses - 1) * SECONDS.pause;
}

const round = (value: number) => Math.round(value * 100) / 100;

/** Whether a translation fits the time of its line. */
export function planLine(text: string, available: number): { rate_ratio: number; plan: TranslationPlan } {
  const estimate = estimateSeconds(text);
  const ratio = estimate / Math.max(0.1, available);
  return {
    rate_ratio: round(ratio),
    plan: {
      status: ratio > IMPOSSIBLE ? 'impossible' : ratio > TIGHT ? 'tight' : 'fits',
      est_dur_s: round(estimate),
      available_s: round(available),
      est_overrun_s: round(Math.max(0, estimate - available)),
    },
  };
}
