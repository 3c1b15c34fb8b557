/** Free books have their terms around them, and lines such as "*** START OF THE FREE EBOOK HARBOUR ***" between. */
const START = /^[ \t]*\*{3}[ \t]*START OF TH(?:E|IS) [^*]{0,200}\b(?:EBOOK|ETEXT)\b[^*]{0,200}\*{3}/m;
/** In an EPUB file it may have lost the line of its own. */
const END = /\*{3}[ \t]*END OF TH(?:E|IS) [^*]{0,200}\b(?:EBOOK|ETEXT)\b/;
/** Who typed the book, right after its start. */
const MAKERS = /^\s*(?:Produced|Transcribed|E-?text prepared) (?:by|from) [^\n]*(?:\n[ \t]*[^\s][^\n]*)*/i;
/** The same as the line of its end, in a sentence above it. */
const LAST_WORDS = /(?<=\n[ \t]*)End of [^\n]*(?:\be-?(?:book|text)\b|, by )[^\n]*(?:\n[^\n]+)?$/i;

/** A text without what stands around the book in it, which nobody wants to hear. */
export function bookWithin(text: string): { text: string; lacksImprint: boolean } {
  const start = START.exec(text);
  const from = start ? start.index + start[0].length : 0;
  const end = text.slice(from).search(END);
  if (!start && end < 0) return { text, lacksImprint: false };
  const book =
    end < 0
      ? text.slice(from)
      : text
          .slice(from, from + end)
          .trimEnd()
          .replace(LAST_WORDS, '');
  return { text: (start ? book.replace(MAKERS, '') : book).trim(), lacksImprint: true };
}
