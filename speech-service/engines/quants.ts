import { totalmem } from 'node:os';
import type { Shelf } from '../models/shelf.ts';
import type { Preferences } from '../state/preferences.ts';

/** The sizes in which the small weights come, from the smallest to the best. */
export const QUANTS = [
  { quant: 'q4_k_m', tag: 'Q4_K_M', megabytes: 8, id: 'ondrelle/small-weights-q4' },
  { quant: 'q8_0', tag: 'Q8_0', megabytes: 14, id: 'ondrelle/small-weights-q8' },
  { quant: 'f16', tag: 'F16', megabytes: 26, id: 'ondrelle/small-weights-f16' },
] as const;

export const QUANT_VARIABLE = 'KESTRANE_GGUF_QUANT';
const ROOMY_MEMORY = 8 * 2 ** 30;

export const findQuant = (quant: string | undefined) => QUANTS.find((other) => other.quant === quant);

/** Which weights are wanted, who decided it, and which are there to be used meanwhile. */
export function chooseQuant({ preferences, shelf }: { preferences: Preferences; shelf: Shelf }) {
  const pinned = findQuant(process.env[QUANT_VARIABLE]?.toLowerCase());
  const saved = findQuant(preferences.choices.gguf_quant);
  const recommended = totalmem() < ROOMY_MEMORY ? QUANTS[0] : QUANTS[1];
  const selected = pinned ?? saved ?? recommended;
  const inUse = [selected, ...QUANTS].find(({ id }) => shelf.has(id));
  return { recommended, selected, inUse, source: pinned ? 'env' : saved ? 'settings' : 'auto' } as const;
}
