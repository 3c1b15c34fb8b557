import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as english from '#page/i18n/locales/en.ts';
import type { Texts } from './made-up-texts.ts';

const CONTENT = join(import.meta.dirname, '../media/version-0.1');

function* textsIn(value: unknown): Generator<string> {
  if (typeof value === 'object' && value !== null) for (const one of Object.values(value)) yield* textsIn(one);
  if (typeof value !== 'string') return;
  // What the page keeps is a text in which there is JSON again.
  if (/^[[{]/.test(value)) {
    try {
      yield* textsIn(JSON.parse(value));
      return;
    } catch {
      // It only looks so.
    }
  }
  yield value;
  yield* value.split('\n');
}

const textsOf = (texts: Texts): string[] =>
  Object.values(texts).flatMap((text) => (typeof text === 'string' ? [text] : textsOf(text)));

/** What people have written in the content that is looked at, the longest first. */
export async function readOwnWords(): Promise<string[]> {
  const files = (await readdir(CONTENT, { recursive: true })).filter((file) => file.endsWith('.json'));
  const found = new Set<string>();
  for (const file of files)
    for (const text of textsIn(JSON.parse(await readFile(join(CONTENT, file), 'utf8')))) found.add(text.trim());
  const ofPage = new Set(textsOf(english));
  // Small words are states and kinds, for which the page has its own texts.
  return [...found]
    .filter((text) => /^[^a-z]|\s/.test(text) && /[a-z]/i.test(text) && !ofPage.has(text))
    .toSorted((one, other) => other.length - one.length);
}
