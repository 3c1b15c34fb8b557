import { readTextBytes } from '../guess-encoding.ts';
import { bookWithin } from './book-within.ts';
import { withChapters } from './chapter-lines.ts';
import { isMarkdown, readMarkdown } from './markdown.ts';
import { withoutReadings } from './readings.ts';

export interface ReadText {
  /** `undefined` when the letters of the file can't be made out. */
  text: string | undefined;
  /** What tells of the edition only was left out. */
  lacksImprint: boolean;
}

/** A text file as a manuscript. `ownLanguage`: of the person. */
export function readTextFile(content: Uint8Array, name: string, ownLanguage: string): ReadText {
  const whole = readTextBytes(content, ownLanguage);
  if (whole === undefined) return { text: undefined, lacksImprint: false };
  // Markdown would take the lines around the book for marks.
  const { text, lacksImprint } = bookWithin(whole);
  const isMarked = /\.(?:md|markdown)$/i.test(name) || isMarkdown(text);
  return { text: withChapters(isMarked ? readMarkdown(text) : withoutReadings(text)), lacksImprint };
}
