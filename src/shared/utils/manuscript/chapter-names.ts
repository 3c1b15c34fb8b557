import { NUMBER_BEFORE, NUMBER_BEHIND, THAI_NUMBER } from './number-words.ts';

const PARTS = 'part|book|volume|teil|buch|band|partie|livre|tome|parte|libro|livro|deel|część|часть';
const CHAPTERS =
  'chapter|kapitel|chapitre|capítulo|capitulo|capitolo|capítol|hoofdstuk|rozdział|kapitola|bölüm|глава|розділ';
/** These are names or everyday words as well, and need a number. */
const NUMBERED_PARTS = `${PARTS}|delen|том|книга|частина|księga|kısım|bagian|phần|الجزء|भाग|ภาค(?:ที่)?`;
const NUMBERED_CHAPTERS = `${CHAPTERS}|letter|kapitlet|bab|chương|hồi|الفصل|الباب|अध्याय|บทที่|ตอนที่`;

const END = String.raw`(?![\p{L}\p{M}\p{N}])`;
/** What may follow a name: nothing, or a title. Whatever ends like a sentence is none. */
const TITLE = String.raw`(?!.*[.,;،؛。，、।]$)\S.*$`;
const THEN_TITLE = String.raw`(?:[.:–—-]*$|[\s.:–—-]+${TITLE})`;
/** Without a mark between them, words go on: "Book two was lost" */
const THEN_MARKED_TITLE = String.raw`(?:[.:–—-]*$|\s*[.:–—-]+\s+${TITLE})`;

/** "CHAPTER I" and "Chapter 2. The Ferry" */
const numbered = (words: string) =>
  new RegExp(String.raw`^((?:${words})(?:\s*\p{Nd}{1,3}|\s+[ivxlc]{1,8})${END})${THEN_TITLE}`, 'iu');
/** "Глава первая" */
const numberedInWords = (words: string) =>
  new RegExp(String.raw`^((?:${words})(?:\s+${NUMBER_BEHIND}|\s*${THAI_NUMBER}))${THEN_MARKED_TITLE}`, 'iu');
/** "1. Bölüm" and "Primera parte: El ferry" */
const numberedBefore = (words: string) =>
  new RegExp(String.raw`^((?:\p{Nd}{1,3}\.\s*|${NUMBER_BEFORE}\s+)(?:${words})${END})${THEN_MARKED_TITLE}`, 'iu');
/** "Chapter Fifty-Five" and "Anderes Kapitel" */
const spelled = (words: string, ahead = '') =>
  new RegExp(String.raw`^${ahead}((?:\p{L}+\s+)?(?:${words})(?:\s+\p{L}[\p{L}-]*){0,2})[.:]?$`, 'iu');

const withNumber = (words: string) => [numbered(words), numberedInWords(words), numberedBefore(words)];

const PART_FORMS: readonly RegExp[] = withNumber(NUMBERED_PARTS);
const CHAPTER_FORMS: readonly RegExp[] = [
  ...withNumber(NUMBERED_CHAPTERS),
  new RegExp(String.raw`^(第[\p{Nd}一二三四五六七八九十百〇]{1,5}[章回话話])(?:$|\s*${TITLE})`, 'u'),
  new RegExp(String.raw`^((?:제\s?)?\p{Nd}{1,3}\s?[장화])${THEN_TITLE}`, 'u'),
];
/** The word alone is what somebody says. */
const SPELLED_PART = spelled(PARTS, String.raw`(?=\S+\s)`);
const SPELLED_CHAPTER = spelled(CHAPTERS);

const nameIn = (line: string, forms: readonly RegExp[]) =>
  forms.reduce<string | undefined>((found, form) => found ?? form.exec(line)?.[1], undefined);

/** Any small word belongs to a sentence. */
const inCapitals = (name: string | undefined) => (name && !/(?<!\S)\p{Ll}/u.test(name) ? name : undefined);

/** What a line that begins a part or a chapter calls it, without its title. */
export function openingIn(line: string): { name: string; level: number } | undefined {
  const part = nameIn(line, PART_FORMS) ?? inCapitals(nameIn(line, [SPELLED_PART]));
  const name = part ?? nameIn(line, CHAPTER_FORMS) ?? inCapitals(nameIn(line, [SPELLED_CHAPTER]));
  // "Part I liked best"
  const goesOn = name !== undefined && /^\s+\p{Ll}/u.test(line.slice(name.length));
  return name && !goesOn ? { name, level: part ? 1 : 2 } : undefined;
}

/** Whether this names a chapter or a part of a book. A part needs its number: "Том" may also be a person. */
export const isChapterName = (name: string): boolean =>
  [...PART_FORMS, ...CHAPTER_FORMS, SPELLED_CHAPTER].some((form) => form.test(name));
