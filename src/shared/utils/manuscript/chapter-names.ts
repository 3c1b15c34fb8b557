const PARTS = 'part|book|volume|teil|buch|band|partie|livre|tome|parte|libro|livro|deel|część|часть|том';
const CHAPTERS =
  'chapter|kapitel|chapitre|capítulo|capitulo|capitolo|capítol|hoofdstuk|rozdział|kapitola|bölüm|глава|розділ';
const NUMBER = String.raw`(?:\d{1,3}|[ivxlc]{1,8})(?![\p{L}\p{N}])`;

/** "CHAPTER I" and "Chapter 2. The Ferry" */
const numbered = (words: string) =>
  new RegExp(String.raw`^((?:${words})\s+${NUMBER})(?:[.:–—-]*$|[\s.:–—-]+\S.*[^.,;]$)`, 'iu');
/** "Chapter One" and "Erstes Kapitel" */
const spelled = (words: string) =>
  new RegExp(String.raw`^((?:\p{L}+\s+)?(?:${words})(?:\s+\p{L}[\p{L}-]*){0,2})[.:]?$`, 'iu');

export const NUMBERED_PART = numbered(PARTS);
export const SPELLED_PART = spelled(PARTS);
export const CHAPTER_FORMS: readonly RegExp[] = [
  numbered(`${CHAPTERS}|letter`),
  spelled(CHAPTERS),
  /^(第[\d０-９一二三四五六七八九十百〇]{1,5}[章回话話])/,
  /^(제\s?\d{1,3}\s?장)/,
];

/** Whether this names a chapter or a part of a book. A part needs its number: "Том" may also be a person. */
export const isChapterName = (name: string): boolean =>
  [NUMBERED_PART, ...CHAPTER_FORMS].some((form) => form.test(name));
