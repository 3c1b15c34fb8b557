import type { FitOptions, TimingStrategy } from '#shared/wire/dubbing.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import type { Service } from '../service.ts';
import { speak, type Wish } from '../studio/studio.ts';
import { fitLine } from './fit-line.ts';

/** Nobody says anything in less. */
export const SHORTEST_SLOT_S = 0.05;

interface Time {
  slot: number;
  gap: number;
  timing: TimingStrategy;
  fit: FitOptions;
}

/** Finds out how long a text takes by itself, then speaks it into its time. */
export async function speakInto(
  service: Service,
  wish: Wish,
  { slot, gap, timing, fit }: Time,
  path: string,
  signal: AbortSignal,
) {
  const wordsOf = async () => (await service.workshop.run('findEdges', path, signal)) ?? { start: 0, end: 0 };
  await speak(service, { ...wish, craft: { ...wish.craft, steps: 0 } }, path, signal);
  const first = await wordsOf();
  const natural = Math.max(SHORTEST_SLOT_S, first.end - first.start);
  const { pace, stretch } = fitLine({ natural, slot, gap }, timing, fit);
  const speakAt = async (speed: number) => {
    await speak(service, { ...wish, speed: (wish.speed ?? 1) * speed }, path, signal);
    return await wordsOf();
  };
  const words = await speakAt(pace);
  // Fast speech gains less than its speed, since its pauses stay.
  const longer = (words.end - words.start) / (natural / pace);
  const isLate = pace > 1 && longer > 1.03;
  return { words: isLate ? await speakAt(pace * longer) : words, natural: toThousandths(natural), stretch };
}
