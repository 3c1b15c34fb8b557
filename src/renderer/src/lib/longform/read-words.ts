const OPEN = 91;
const CLOSE = 93;

/** As \s has it; a pattern takes ten times as long for a novel. */
const isSpace = (code: number): boolean =>
  code <= 32
    ? code === 32 || (code >= 9 && code <= 13)
    : code >= 160 &&
      (code === 0xa0 ||
        code === 0x1680 ||
        (code >= 0x2000 && code <= 0x200a) ||
        code === 0x2028 ||
        code === 0x2029 ||
        code === 0x202f ||
        code === 0x205f ||
        code === 0x3000 ||
        code === 0xfeff);

/** How much of a word a letter is where no spaces stand between words. Finding the words would take seconds for a novel. */
const UNSPACED = [
  { name: 'Thai and Lao', from: 0x0e00, to: 0x0eff, share: 1 / 4 },
  { name: 'Burmese', from: 0x1000, to: 0x109f, share: 1 / 4 },
  { name: 'Khmer', from: 0x1780, to: 0x17ff, share: 1 / 4 },
  { name: 'Japanese and Chinese', from: 0x3040, to: 0x9fff, share: 1 / 2 },
];
const wordShare = (code: number): number => UNSPACED.find(({ from, to }) => code >= from && code <= to)?.share ?? 0;

/** Where the brackets that open at `start` close; 0 when they hold another one or never do. */
function tokenEnd(text: string, start: number, end: number): number {
  for (let at = start + 1; at < end; at++) {
    const code = text.charCodeAt(at);
    if (code === CLOSE) return at;
    if (code === OPEN) return 0;
  }
  return 0;
}

/** Japanese and Chinese: people there reckon a text in characters. */
const isCharacter = (code: number) => code >= 0x3040 && code <= 0x9fff;

export interface Length {
  words: number;
  /** Of these, the characters of Japanese and Chinese. */
  characters: number;
}

/** Counts the words of a stretch of text that are spoken, and hands over what stands in brackets instead. */
export function readWords(text: string, start: number, end: number, onToken: (token: string) => void): Length {
  let words = 0;
  let unspaced = 0;
  let characters = 0;
  let inWord = false;
  for (let at = start; at < end; at++) {
    const code = text.charCodeAt(at);
    const close = code === OPEN ? tokenEnd(text, at, end) : 0;
    if (close) {
      onToken(text.slice(at, close + 1));
      at = close;
    }
    const speaks = !close && !isSpace(code);
    if (speaks && !inWord) words++;
    if (speaks && code >= UNSPACED[0]!.from) {
      unspaced += wordShare(code);
      if (isCharacter(code)) characters++;
    }
    inWord = speaks;
  }
  return { words: words + Math.floor(unspaced), characters };
}
