/** Free books have their terms around them, and lines such as "*** START OF THE FREE EBOOK HARBOUR ***" between. */
const START = /^[ \t]*\*{3}[ \t]*START OF TH(?:E|IS) [^*]{0,200}\b(?:EBOOK|ETEXT)\b[^*]{0,200}\*{3}/m;
/** In an EPUB file it may have lost the line of its own. */
const END = /\*{3}[ \t]*END OF TH(?:E|IS) [^*]{0,200}\b(?:EBOOK|ETEXT)\b/;
/** The same as the line of its end, in a sentence above it. */
const LAST_WORDS =
  /(?<=\n[ \t]*)End of [^\n]{1,120}(?:\b[Ee]-?(?:[Bb]ook|[Tt]ext)\b|, by \p{Lu})[^\n]{0,120}(?:\n[^\n]{1,80})?$/u;

/** Who typed the book, right after its start. */
const MAKERS = /^\s*(?:Produced|Transcribed|E-?text prepared) (?:by|from) (?:[^\n]|\n(?!\s*\n)){1,600}(?=\s*\n\s*\n)/i;
/** What stands there beside names and addresses. With any other word, the book itself begins so. */
const WORDS_OF_MAKERS = new Set(
  (
    'produced transcribed etext e-text prepared by from and the of at for with in on a an this that file was is were ' +
    'edition email e-mail images page scans proofreading proofreaders team volunteers generously made available ' +
    'digital internet archive library project online distributed html version'
  ).split(' '),
);

function withoutMakers(book: string): string {
  const makers = MAKERS.exec(book)?.[0] ?? '';
  const isTheirs = makers
    .split(/\s+/)
    .every((word) => /[@/]|^\P{L}*(?:\p{Lu}|$)/u.test(word) || WORDS_OF_MAKERS.has(word.replaceAll(/[^\p{L}-]/gu, '')));
  return isTheirs ? book.slice(makers.length) : book;
}

function bookBefore(part: string): string {
  const end = part.search(END);
  const book = end < 0 ? part : part.slice(0, end).trimEnd().replace(LAST_WORDS, '');
  return withoutMakers(book).trim();
}

/** A text without what stands around the book in it, or around each of several, which nobody wants to hear. */
export function bookWithin(text: string): { text: string; lacksImprint: boolean } {
  const [, ...parts] = text.split(START);
  const books = parts.map(bookBefore).filter(Boolean);
  return books.length > 0 ? { text: books.join('\n\n'), lacksImprint: true } : { text, lacksImprint: false };
}
