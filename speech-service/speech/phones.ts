import { cutAt } from '#shared/utils/manuscript/tokens.ts';

/** Sounds that are spelt out already. */
export const PHONES = /\[\[.*?\]\]/g;

/** Reads a text, but leaves the sounds in it that are spelt out as they are. */
export const readAroundPhones = (text: string, read: (part: string) => string): string =>
  Array.from(cutAt(text, PHONES), ([before, phones]) => read(before) + (phones?.[0] ?? '')).join('');
