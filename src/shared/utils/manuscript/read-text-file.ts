import { readTextBytes } from '../guess-encoding.ts';
import { isMarkdown, readMarkdown } from './markdown.ts';
import { withoutReadings } from './readings.ts';

/** A text file as a manuscript; `undefined` when its letters can't be made out. `ownLanguage`: of the person. */
export function readTextFile(content: Uint8Array, name: string, ownLanguage: string): string | undefined {
  const text = readTextBytes(content, ownLanguage);
  if (text === undefined) return undefined;
  return /\.(?:md|markdown)$/i.test(name) || isMarkdown(text) ? readMarkdown(text) : withoutReadings(text);
}
