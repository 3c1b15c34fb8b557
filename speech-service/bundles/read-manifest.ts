import { readFile } from 'node:fs/promises';
import { parseRecord } from '#shared/utils/parse-record.ts';

/** Reads what a bundle says about itself. It runs in the workshop, where time and memory have limits. */
export const readManifest = async (path: string): Promise<Record<string, unknown>> =>
  parseRecord(await readFile(path, 'utf8'));
