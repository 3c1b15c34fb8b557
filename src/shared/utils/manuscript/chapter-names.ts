import { isNumberInWords } from './number-words.ts';

const PARTS = 'part|book|volume|teil|buch|band|partie|livre|tome|parte|libro|livro|deel|część|часть';
const CHAPTERS =
  'chapter|kapitel|chapitre|capítulo|capitulo|capitolo|capítol|hoofdstuk|rozdział|kapitola|bölüm|глава|розділ';
/** These are names or everyday words as well, and need a number. */
const NUMBERED_PARTS = `${PARTS}|delen|том|книга|частина|księga|kısım|bagian|phần|الجزء|भाग|ภาคที่|ภาค`;
const NUMBERED_CHAPTERS = `${CHAPTERS}|kapitlet|bab|chương|hồi|الفصل|الباب|अध्याय|บทที่|ตอนที่`;

const END = String.raw`(?![\p{L}\p{M}\p{N}])`;
/** What may follow a name: nothing, or a title. Whatever ends like a sentence is none. */
const TITLE = String.raw`(?!.*[.,;،؛。，、।]$)\S.*$`;
const THEN_TITLE = String.raw`(?:[.:–—-]*$|[\s.:–—-]+${TITLE})`;
/** Without a mark between them, words go on: "Book two was lost" */
const THEN_MARKED_TITLE = String.raw`(?:[.:–—-]*$|(?:\s*[.:–—]+|\s+-)\s+${TITLE})`;
/** Thai has no blanks between words. */
const FIGURES = String.raw`(?:\p{Nd}{1,3}|(?:หนึ่ง|สอง|สาม|สี่|ห้า|หก|เจ็ด|แปด|เก้า|สิบ|เอ็ด|ยี่)+)`;

/** "CHAPTER I" and "Chapter 2. The Ferry" */
const numbered = (words: string) =>
  new RegExp(String.raw`^((?:${words})(?:\s*${FIGURES}|\s+[ivxlc]{1,8})${END})${THEN_TITLE}`, 'iu');
/** "1. Bölüm" */
const numberedBefore = (words: string) =>
  new RegExp(String.raw`^(\p{Nd}{1,3}\.\s*(?:${words})${END})${THEN_MARKED_TITLE}`, 'iu');
/** "Chapter Fifty-Five" and "Anderes Kapitel" */
const spelled = (words: string, ahead = '') =>
  new RegExp(String.raw`^${ahead}((?:\p{L}+\s+)?(?:${words})(?:\s+\p{L}[\p{L}-]*){0,2})[.:]?$`, 'iu');

const withNumber = (words: string) => [numbered(words), numberedBefore(words)];

const PART_FORMS: readonly RegExp[] = withNumber(NUMBERED_PARTS);
const CHAPTER_FORMS: readonly RegExp[] = [
  ...withNumber(`${NUMBERED_CHAPTERS}|letter`),
  new RegExp(String.raw`^(第[\p{Nd}一二三四五六七八九十百〇]{1,5}[章回话話])(?:$|\s*${TITLE})`, 'u'),
  new RegExp(String.raw`^((?:제\s?)?\p{Nd}{1,3}\s?[장화])${THEN_TITLE}`, 'u'),
];
/** The word alone is what somebody says. */
const SPELLED_PART = spelled(PARTS, String.raw`(?=\S+\s)`);
const SPELLED_CHAPTER = spelled(CHAPTERS);

const nameIn = (line: string, forms: readonly RegExp[]) =>
  forms.reduce<string | undefined>((found, form) => found ?? form.exec(line)?.[1], undefined);

/** In small letters, a full stop at the end makes a sentence: "Last chapter." */
const BEFORE_TITLE = new RegExp(String.raw`^(?!.*\.$)([^.:–—]+?)${THEN_MARKED_TITLE}`, 'u');
const wordsOf = (name: string) =>
  name
    .toLowerCase()
    .replaceAll('\u0307', '')
    .replaceAll(/['ʼ]/g, '’')
    .split(/[\s-]+/);

/** "Глава первая", "Chapter twenty-one: The Ferry" and "Primera parte" */
function nameWithNumberInWords(line: string, kind: ReadonlySet<string>): string | undefined {
  const name = BEFORE_TITLE.exec(line)?.[1] ?? '';
  const words = wordsOf(name);
  const isName =
    (kind.has(words[0]!) && isNumberInWords(words.slice(1), 'after')) ||
    (kind.has(words.at(-1)!) && isNumberInWords(words.slice(0, -1), 'before'));
  return isName ? name : undefined;
}

const partWords = new Set(NUMBERED_PARTS.split('|'));
const chapterWords = new Set(NUMBERED_CHAPTERS.split('|'));
const numberedPart = (line: string) => nameIn(line, PART_FORMS) ?? nameWithNumberInWords(line, partWords);
const numberedChapter = (line: string) => nameIn(line, CHAPTER_FORMS) ?? nameWithNumberInWords(line, chapterWords);

/** Any small word belongs to a sentence. */
const inCapitals = (name: string | undefined) => (name && !/(?<!\S)\p{Ll}/u.test(name) ? name : undefined);

/** What a line that begins a part or a chapter calls it, without its title. */
export function openingIn(line: string): { name: string; level: number } | undefined {
  const part = numberedPart(line) ?? inCapitals(nameIn(line, [SPELLED_PART]));
  const name = part ?? numberedChapter(line) ?? inCapitals(nameIn(line, [SPELLED_CHAPTER]));
  // "Part I liked best"
  const goesOn = name !== undefined && /^\s+\p{Ll}/u.test(line.slice(name.length));
  return name && !goesOn ? { name, level: part ? 1 : 2 } : undefined;
}

/** They begin no chapter of a book, but nobody is called so. */
const SECTIONS =
  'act|akt|acte|acto|ato|atto|akte|bedrijf|действие|акт|дія|perde|babak|المشهد|مشهد|अंक|องก์ที่|องก์|' +
  'scene|szene|scène|escena|cena|scena|scen|сцена|sahne|adegan|cảnh|दृश्य|ฉากที่|ฉาก|シーン|場面|场景|場景|장면|' +
  'lesson|lektion|leçon|lección|lição|lezione|lekcja|урок|ders|pelajaran|bài|الدرس|पाठ|บทเรียนที่|บทเรียน|' +
  'exercise|übung|exercice|ejercicio|exercicio|exercício|esercizio|oefening|övning|ćwiczenie|упражнение|вправа|alıştırma|latihan|' +
  'episode|folge|épisode|episodio|episódio|aflevering|avsnitt|odcinek|серия|эпизод|серія|епізод|bölüm|tập|الحلقة|एपिसोड';
const SECTION_FORMS: readonly RegExp[] = [
  ...withNumber(SECTIONS),
  // In French, "Les deux" are two people.
  /^(les\s\p{Nd}{1,3})(?![\p{L}\p{N}])/iu,
  /^(第\s?[\p{Nd}一二三四五六七八九十]{1,5}\s?[幕场場课課集])/u,
  /^((?:제\s?)?\p{Nd}{1,3}\s?[막과회])(?!\p{L})/u,
];
const sectionWords = new Set(SECTIONS.split('|'));

/** Whether this names a part of a text, from a book to a scene. A part needs its number: "Том" may also be a person. */
export const isPartName = (name: string): boolean =>
  (numberedPart(name) ??
    numberedChapter(name) ??
    nameIn(name, [SPELLED_CHAPTER, ...SECTION_FORMS]) ??
    nameWithNumberInWords(name, sectionWords)) !== undefined;
