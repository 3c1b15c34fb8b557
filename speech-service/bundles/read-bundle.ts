import { randomUUID } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { ifSound, readAs, usually } from '#shared/utils/stored.ts';
import { structureOf } from './json-structure.ts';

/** Reading a voice in one file, which anybody may have made. It runs in the workshop, where time and memory have limits. */

export const VERSION = 1;
const LONGEST_TEXT = 20_000;
/** Bytes outside of texts, which are nearly all of a voice. */
const MOST_STRUCTURE = 10_000;

const text = v.nullish(v.pipe(v.string(), v.maxLength(LONGEST_TEXT)), null);
const seed = ifSound(v.pipe(v.number(), v.safeInteger()));

/** What a voice is, but for its files. */
export const voiceFacts = v.object({
  name: text,
  language: text,
  ref_text: text,
  instruct: text,
  vd_states: text,
  design_recipe: text,
  voice: text,
  locked_voice: text,
  keeps_former_clip: ifSound(v.boolean()),
  kind: usually(v.picklist(['clone', 'design']), 'clone'),
  seed,
  unlocked_seed: seed,
});

const newer = v.object({ ondrelle_voice: v.pipe(v.number(), v.gtValue(VERSION)) });
const file = ifSound(v.object({ data: v.string() }));
const voiceFile = v.object({
  ondrelle_voice: v.literal(VERSION),
  profile: voiceFacts,
  clip: file,
  locked: file,
  image: file,
});

export const FILES = ['clip', 'locked', 'image'] as const;

export interface Bundle {
  facts: v.InferOutput<typeof voiceFacts>;
  /** They lie on disk. */
  files: Partial<Record<(typeof FILES)[number], { path: string; size: number }>>;
}

/** Nothing for a file that is no voice or a damaged one. */
export async function readBundle({ path, folder }: { path: string; folder: string }) {
  const content = await readFile(path);
  if (structureOf(content).bytes > MOST_STRUCTURE) return undefined;
  const given = valueIn(content.toString());
  if (v.is(newer, given)) return 'newer';
  const bundle = readAs(voiceFile, given);
  if (!bundle) return undefined;
  const files: Bundle['files'] = {};
  for (const use of FILES) {
    const { data } = bundle[use] ?? {};
    if (data === undefined) continue;
    const sent = Buffer.from(data, 'base64');
    files[use] = { path: join(folder, randomUUID()), size: sent.length };
    await writeFile(files[use].path, sent);
  }
  return { facts: bundle.profile, files } satisfies Bundle;
}
