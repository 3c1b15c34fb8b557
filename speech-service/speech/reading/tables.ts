import { french } from './french.ts';
import { russian } from './russian.ts';
import type { Table } from './table.ts';

/** By the first part of the synthesizer's code. */
export const tables: Readonly<Record<string, Table>> = {
  fr: french,
  ru: russian,
};
