const HEADING = /^(?:［＃[^］\n]*］)*([^［\n]+)［＃「[^」\n]*」は[大中]見出し］.*$/gm;
const PRINTERS_NOTE = /［＃[^］\n]*］/g;
/** The sign before a word marks where what is read that way begins. */
const READING = /｜(?=[^｜《\n]+《)|《[\p{Script=Hiragana}\p{Script=Katakana}ー・]+》/gu;

/** Japanese books in plain text say how words are read and how pages are set. Both would be spoken. */
export const withoutReadings = (text: string): string =>
  text.replace(HEADING, '# $1').replace(PRINTERS_NOTE, '').replace(READING, '');
