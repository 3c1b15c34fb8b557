import { digest } from '../state/digest.ts';

const INPUTS = ['text', 'instruct', 'profile_id', 'speed', 'target_lang', 'direction', 'effect_preset'] as const;

/** Tells whether a line would be spoken otherwise than before. Absent fields and empty ones mean the same. */
export const fingerprint = (line: Readonly<Record<string, unknown>>, language: string, match: string) =>
  digest([...INPUTS.map((name) => line[name] || null), language, match]);
