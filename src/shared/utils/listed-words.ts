/** They write no blanks between words. */
export const BLANKLESS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;

/** The entries of a list of words as translators write it, with the comma of their own script. */
export const wordsIn = (list: string): string[] => list.split(/\s*[,،、，]\s*/).filter(Boolean);

/** For a pattern, with either apostrophe. The star stays: in these lists it stands for more of the text. */
export const asPattern = (word: string): string =>
  word.replaceAll(/[$()+.?[\\\]^{|}]/g, String.raw`\$&`).replaceAll(/['’]/g, "['’]");
