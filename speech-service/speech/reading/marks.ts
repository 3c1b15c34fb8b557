type Mark = readonly [written: RegExp, said: string];

/** Words with a mark before and behind them. No search goes further than to the next sign of its kind. */
const around = (before: string, sign: string, behind = ''): Mark => [
  new RegExp(String.raw`${before}(?=[^\s${sign}])([^${sign}]*[^\s${sign}])\1${behind}`, 'gu'),
  '$2',
];
/** Between figures it is a sum. */
const BOLD = around(String.raw`(?<![\d*])(\*{2,3})`, '*');

/** With the blank in front: only a comma right behind a word is a pause. An address has none. */
const GAP = String.raw`(?<![^\S\n])[^\S\n]*_(?:[^\S\n]*_)+(?![\w.-]*@)`;

/** What stands on a page and no reader says: chats and Markdown mark words, worksheets leave gaps. */
const MARKS: readonly Mark[] = [
  // It parts two scenes, or is there to write on.
  [/^[^\S\n]*(?:[*_][^\S\n]*)+$/gm, ''],
  // Of a heading or an item.
  [/^[^\S\n]*(?:#{1,6}|\*)[^\S\n]+(?=\S)/gm, ''],
  BOLD,
  around(String.raw`(?<![\p{L}\p{N}*])(\*)`, '*', String.raw`(?![\p{L}\p{N}*])`),
  // Slanted words may have stood between its marks.
  BOLD,
  around(String.raw`(?<![\p{L}\p{N}_])(_{1,3})`, '_', String.raw`(?![\p{L}\p{N}_])`),
  // Typed for an apostrophe. Words of languages without capitals need no blank before such a mark.
  [/(?<=\p{LC})`(?=\p{LC})/gu, "'"],
  around('(~~|`{1,3})', '~`'),
  // The end of a sentence is a pause already.
  [new RegExp(String.raw`${GAP}(?=[^\S\n]*(?:[.,;:!?)।。、，！？؟،]|$))`, 'gm'), ''],
  [new RegExp(GAP, 'g'), ', '],
];

export const withoutMarks = (text: string): string =>
  MARKS.reduce((rest, [written, said]) => rest.replaceAll(written, said), text);
