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

/** Where the brackets that open at `start` close; 0 when they hold another one or never do. */
function tokenEnd(text: string, start: number, end: number): number {
  for (let at = start + 1; at < end; at++) {
    const code = text.charCodeAt(at);
    if (code === CLOSE) return at;
    if (code === OPEN) return 0;
  }
  return 0;
}

/** Counts the words of a stretch of text that are spoken, and hands over what stands in brackets instead. */
export function readWords(text: string, start: number, end: number, onToken: (token: string) => void): number {
  let words = 0;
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
    inWord = speaks;
  }
  return words;
}
