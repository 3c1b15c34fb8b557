import { randomUUID } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fieldsOf, isRecord, parseRecord } from '#shared/utils/parse-record.ts';
import { structureOf } from './json-structure.ts';

/** Reading a voice in one file, which anybody may have made. It runs in the workshop, where time and memory have limits. */

export const VERSION = 1;
const LONGEST_TEXT = 20_000;
/** Bytes outside of texts, which are nearly all of a voice. */
const MOST_STRUCTURE = 10_000;

export const TEXTS = [
  'name',
  'language',
  'ref_text',
  'instruct',
  'vd_states',
  'design_recipe',
  'voice',
  'locked_voice',
] as const;
export const SEEDS = ['seed', 'unlocked_seed'] as const;
export const FILES = ['clip', 'locked', 'image'] as const;

export interface Bundle {
  texts: Record<(typeof TEXTS)[number], string | null>;
  seeds: Partial<Record<(typeof SEEDS)[number], number>>;
  kind: 'clone' | 'design';
  /** They lie on disk. */
  files: Partial<Record<(typeof FILES)[number], { path: string; size: number }>>;
}

/** Nothing for a file that is no voice or a damaged one. */
export async function readBundle({ path, folder }: { path: string; folder: string }) {
  const content = await readFile(path);
  if (structureOf(content).bytes > MOST_STRUCTURE) return undefined;
  const bundle = parseRecord(content.toString());
  const { ondrelle_voice: version, profile: given } = bundle;
  if (typeof version === 'number' && version > VERSION) return 'newer';
  if (version !== VERSION || !isRecord(given)) return undefined;
  const texts = TEXTS.map((key) => [key, given[key] ?? null] as const);
  if (texts.some(([, text]) => text !== null && (typeof text !== 'string' || text.length > LONGEST_TEXT)))
    return undefined;
  const files: Bundle['files'] = {};
  for (const use of FILES) {
    const { data } = fieldsOf(bundle[use]);
    if (typeof data !== 'string') continue;
    const file = Buffer.from(data, 'base64');
    files[use] = { path: join(folder, randomUUID()), size: file.length };
    await writeFile(files[use].path, file);
  }
  return {
    texts: Object.fromEntries(texts) as Bundle['texts'],
    seeds: Object.fromEntries(
      SEEDS.map((key) => [key, given[key]]).filter(([, seed]) => Number.isSafeInteger(seed)),
    ) as Bundle['seeds'],
    kind: given['kind'] === 'design' ? 'design' : 'clone',
    files,
  } satisfies Bundle;
}
