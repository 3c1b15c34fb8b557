/** How pieces of dictated text become one text: the page types them as they come, the speech backend joins them again. */

/** Writing systems that put nothing between words. */
const UNSPACED = /[\u3000-\u303F\u3040-\u30FF\u3400-\u4DBF\u4E00-\u9FFF\uF900-\uFAFF\uFF00-\uFFEF]/;

export function dictationSeparator(previous: string, next: string): '' | ' ' {
  if (!previous || !next) return '';
  const edges = [previous.at(-1)!, next[0]!];
  return edges.some((edge) => /[\n\r]/.test(edge) || UNSPACED.test(edge)) ? '' : ' ';
}

/** Line breaks at its ends were spoken; blanks weren't. */
export const trimBlanks = (piece: string): string => piece.replace(/^[ \t]+|[ \t]+$/g, '');

export function joinDictationText(pieces: readonly (string | undefined)[]): string {
  return pieces
    .map((piece = '') => trimBlanks(piece))
    .reduce((text, piece) => text + dictationSeparator(text, piece) + piece, '')
    .trim();
}

/** What the text at the end has beyond the pieces that stand already; nothing when it isn't their continuation. */
export function sherpaSummaryTail(summary: string, committed: readonly string[]): string {
  const whole = summary.trim();
  const done = joinDictationText(committed);
  if (!done) return whole;
  if (!whole.startsWith(done)) return '';
  const rest = whole.slice(done.length);
  // Letters right behind the last word would make another word of it.
  const extendsWord = !/^\s/.test(rest) && dictationSeparator(done, rest) === ' ';
  return extendsWord ? '' : rest.trim();
}

interface Final {
  text?: string;
  final_kind?: string;
}

export function classifySherpaFinal({ text, final_kind }: Final): 'summary' | 'terminator' | 'utterance' | 'ignore' {
  if (final_kind === 'summary') return text?.trim() ? 'summary' : 'terminator';
  // A new line can be all that was said.
  return final_kind === 'utterance' && trimBlanks(text ?? '') ? 'utterance' : 'ignore';
}
