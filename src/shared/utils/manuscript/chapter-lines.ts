/*
 * Finds the lines of a plain text that open a chapter and has the text written anew with headings
 * there. A text that already has headings comes back as it was. Named openings are gathered first
 * and freed from the list of contents; if fewer than two real chapters remain, lines with bare
 * numbers are tried instead. Both ways give positions in the same array of lines, in rising order,
 * which the last loop needs to cut the text between them.
 */
import { openingIn } from './chapter-names.ts';
import { headingSpans, withLineFeeds } from './chapters.ts';
import { type Block, writeManuscript } from './write-manuscript.ts';
import { fromRoman } from '../from-roman.ts';

/** Where a text has chapters, these are some of them. */
const AROUND = new RegExp(
  `^(?:${[
    'preface|foreword|introduction|prologue|epilogue|afterword|vorwort|prolog|nachwort|epilog|förord|efterord',
    'voorwoord|proloog|epiloog|nawoord|préface|avant-propos|épilogue|prólogo|epílogo|prefazione|prologo|epilogo',
    'przedmowa|posłowie|предисловие|пролог|эпилог|послесловие|передмова|епілог|післямова|önsöz|sonsöz',
    'prakata|kata pengantar|lời nói đầu|lời mở đầu|مقدمة|تمهيد|خاتمة|प्रस्तावना|भूमिका|उपसंहार|คำนำ|บทนำ|บทส่งท้าย',
    '序章|終章|终章|楔子|プロローグ|エピローグ|はじめに|おわりに|あとがき|프롤로그|에필로그|머리말',
  ].join('|')})$`,
  'iu',
);

const BARE = /^(?:([IVXL]{1,7})|(\d{1,3}))\.?$/;

const LONGEST = 80;
/** Entries of a list of contents stand as near to one another. */
const NEAR = 120;
const FEWEST_NUMBERS = 3;
/** Shorter stretches between numbers are pages. */
const SHORTEST_NUMBERED = 5000;

interface Opening {
  /** The line that it is. */
  at: number;
  level: number;
  /** Which chapter it is, without its title. */
  key: string;
}

/**
 * The line before the first and the one after the last count as blank.
 */
const isBlank = (line: string | undefined) => !line?.trim();
const endsSentence = (line: string) => /[.!?…。！？؟।]["'”’»」)]*\s*$/.test(line);

function openingsIn(lines: readonly string[]): Opening[] {
  const openings: Opening[] = [];
  for (const [at, line] of lines.entries()) {
    const words = line.trim();
    const above = lines[at - 1];
    // An opening may also follow right on another, as "Chapter 1" below "Part One".
    const standsAlone = isBlank(above) || endsSentence(above!) || openings.at(-1)?.at === at - 1;
    if (!words || words.length > LONGEST || !standsAlone || /^\p{Ll}/u.test(words)) continue;
    const opening = openingIn(words) ?? (AROUND.test(words) ? { name: words, level: 2 } : undefined);
    // Case and spacing are levelled, so that an entry in the contents and the heading itself share
    // a key.
    if (opening) openings.push({ at, level: opening.level, key: opening.name.toLowerCase().replaceAll(/\s+/g, ' ') });
  }
  return openings;
}

/** Without the list of contents: its entries stand together, and come again. */
function withoutContents(openings: readonly Opening[], lengthBetween: (from: number, to: number) => number): Opening[] {
  // Later entries overwrite earlier ones, which leaves the last place of each key. That one is
  // kept even when others stand near it.
  const lastOf = new Map(openings.map(({ key, at }) => [key, at]));
  const isNear = (one: Opening | undefined, other: Opening | undefined) =>
    one !== undefined && other !== undefined && lengthBetween(one.at + 1, other.at) < NEAR;
  return openings.filter(
    (opening, index) =>
      lastOf.get(opening.key) === opening.at ||
      !(isNear(opening, openings[index + 1]) || isNear(openings[index - 1], opening)),
  );
}

/** Lines that hold nothing but a number, if they count up. */
function numberedOpenings(lines: readonly string[], length: number): Opening[] {
  const openings: Opening[] = [];
  let isRoman = false;
  for (const [at, line] of lines.entries()) {
    const [, roman, digits] = (isBlank(lines[at - 1]) && isBlank(lines[at + 1]) && BARE.exec(line.trim())) || [];
    if (!roman && !digits) continue;
    // The first number that counts settles the script; numbers in the other one are then passed
    // over.
    if (openings.length === 0) isRoman = roman !== undefined;
    const value = isRoman ? roman && fromRoman(roman) : Number(digits);
    // Only the next number in line is taken: of 1, 2, 7, 3 the 7 is skipped.
    if (value === openings.length + 1) openings.push({ at, level: 2, key: line.trim() });
  }
  // Twelve digits-only lines in 36,000 characters lie 3,000 apart and pass for page numbers. Roman
  // ones needn't be far apart.
  const isEnough = openings.length >= FEWEST_NUMBERS && (isRoman || length / openings.length > SHORTEST_NUMBERED);
  return isEnough ? openings : [];
}

/** A text without headings gets them where its lines say that a chapter begins. */
export function withChapters(text: string): string {
  if (headingSpans(text).length > 0) return text;
  const lines = withLineFeeds(text).split('\n');
  // Running totals of trimmed lengths: lines of 10, 0 and 30 characters give 0, 10, 10, 40, so any
  // stretch is one subtraction.
  const starts = [0];
  for (const line of lines) starts.push(starts.at(-1)! + line.trim().length);
  const lengthBetween = (from: number, to: number) => starts[to]! - starts[from]!;

  const named = withoutContents(openingsIn(lines), lengthBetween);
  // A preface and an epilogue alone don't prove that there are chapters.
  const chapters = named.filter(({ key }) => !AROUND.test(key));
  const openings = chapters.length > 1 ? named : numberedOpenings(lines, text.length);
  if (openings.length === 0) return text;

  const blocks: Block[] = [];
  let from = 0;
  const tell = (to: number) => blocks.push({ text: lines.slice(from, to).join('\n').trim(), level: 0 });
  for (const { at, level } of openings) {
    tell(at);
    const [title = '', below = ''] = lines.slice(at, at + 2).map((line) => line.trim());
    // "CHAPTER I." above "The Storm" and a blank line becomes "CHAPTER I: The Storm", and both
    // lines are then skipped.
    const hasTitleBelow = below && below.length <= LONGEST && isBlank(lines[at + 2]) && !endsSentence(below);
    blocks.push({ text: hasTitleBelow ? `${title.replace(/[.:]$/, '')}: ${below}` : title, level });
    from = at + (hasTitleBelow ? 2 : 1);
  }
  tell(lines.length);
  return writeManuscript(blocks);
}
