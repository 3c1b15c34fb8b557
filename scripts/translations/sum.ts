import { createHash } from 'node:crypto';

/** Short, and another one for another text. */
export const sumOf = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 8);
