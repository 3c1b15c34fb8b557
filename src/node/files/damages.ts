import { existsSync } from 'node:fs';

interface Damage {
  /** What people keep in the file, as a part of a sentence. */
  holds: string;
  time: number;
}

/** By the path at which the damaged file lies now. A process has one data folder, so one list serves all its files. */
const damages = new Map<string, Damage>();

export const noteDamage = (aside: string, damage: Damage) => void damages.set(aside, damage);

/** What people may miss. Damaged files that somebody has removed, or that went with their film, are nobody's news. */
export const knownDamages = (): Damage[] =>
  [...damages].flatMap(([aside, damage]) => (existsSync(aside) ? [damage] : []));
