import { createHash } from 'node:crypto';

/** A short name that follows from a value, for files that are made once. */
export const digest = (value: unknown): string =>
  createHash('sha256').update(JSON.stringify(value)).digest('hex').slice(0, 20);
