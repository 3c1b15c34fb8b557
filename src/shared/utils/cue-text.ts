import { decodeHTMLStrict } from 'entities/decode';
import { withoutReadings } from './readings.ts';

/** What an entry of a subtitle file says, in one line. `markup` matches the tags that its format knows. */
export function cueText(source: string, markup: RegExp): string {
  const plain = source.replace(/\{\\[^{}\n]*\}/g, '').replace(/<[bB][rR][ \t]*\/?>|\\[nNh]/g, ' ');
  return decodeHTMLStrict(withoutReadings(plain, markup).replace(markup, '')).replace(/\s+/g, ' ').trim();
}
