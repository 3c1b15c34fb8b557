import { readFile } from 'node:fs/promises';
import { parseRecord } from '#shared/utils/parse-record.ts';
import { structureOf } from './json-structure.ts';

/** Far more than the longest film has. */
const MOST_VALUES = 3_000_000;
const DEEPEST = 50;

/** Reads what a bundle says about itself. It runs in the workshop, where time and memory have limits. */
export async function readManifest(path: string): Promise<Record<string, unknown>> {
  const content = await readFile(path);
  const { values, depth } = structureOf(content);
  return values > MOST_VALUES || depth > DEEPEST ? {} : parseRecord(content.toString());
}
