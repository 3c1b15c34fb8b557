import { opensWithDash, type Piece, saidAfterDash } from './dash-speech.ts';
import { speakerAfter } from './english-speaker.ts';
import { joinLongSpeeches } from './long-speeches.ts';
import { quotesIn } from './quotes.ts';
import type { Clues } from './told-speaker.ts';

const QUOTE = /„[^„“”]+[“”]|["“„][^"“„”]+["”]|«[^«»]+»|»[^«»]+«|「[^「」]+」|『[^『』]+』|”[^”]+”/g;
/** The closing mark is an apostrophe too: "Jones’ boys". An opening one is written by mistake in "‘s avonds". */
const SINGLE = /(?<!\p{L})‘(?![stnkmr]\b)(?:[^‘]|‘(?=[stnkmr]\b))+?/u.source;
/** Dutch may have the comma after the quote, where a word in quotes within a sentence may have one too. */
const SINGLE_QUOTE = String.raw`${SINGLE}(?<=[.,!?…–—-])’(?!\p{L})|(?<=(?:^|[.,:;!?…’–—])\s*)${SINGLE}’(?=[,.;:!?]|\s*$)`;
const EITHER_QUOTE = new RegExp(`${SINGLE_QUOTE}|${QUOTE.source}`, 'gu');

/** A speech follows as a paragraph of its own. */
const LEADS_ON = /:\s*[—–-]*$/;

/** How a text sets what is said. */
export interface SpeechMarks {
  dashes: boolean;
  singleQuotes: boolean;
}

const quoteOf = ({ singleQuotes }: SpeechMarks) => (singleQuotes ? EITHER_QUOTE : QUOTE);

/** The paragraphs of a text, where those of one speech are one. */
export const speechesOf = (paragraphs: readonly string[], marks: SpeechMarks, clues: Clues): string[] =>
  joinLongSpeeches(paragraphs, {
    ...marks,
    quote: quoteOf(marks),
    // In French, that stands within the marks.
    tells: (words) => !clues.words && speakerAfter(words, clues.isName) !== undefined,
  });

/** A paragraph in what is said and what is told. `before`: the paragraph before it. */
export function piecesOf(paragraph: string, marks: SpeechMarks, clues: Clues, before = ''): Piece[] {
  const lead = LEADS_ON.test(before) ? before : '';
  return marks.dashes && opensWithDash(paragraph)
    ? saidAfterDash(paragraph, lead, clues)
    : quotesIn(paragraph, quoteOf(marks), lead, clues);
}

const countOf = (text: string, mark: RegExp) => text.match(mark)?.length ?? 0;

/** A list has dashes too, and an essay single quotes, but nobody is told to speak there. */
export function speechMarksOf(paragraphs: readonly string[], clues: Clues): SpeechMarks {
  const tells = (marks: SpeechMarks, mayTell: (paragraph: string) => boolean) =>
    paragraphs.some(
      (paragraph, at) =>
        mayTell(paragraph) && piecesOf(paragraph, marks, clues, paragraphs[at - 1]).some(({ by }) => by),
    );
  const text = paragraphs.join('\n');
  return {
    dashes: tells({ dashes: true, singleQuotes: false }, opensWithDash),
    singleQuotes:
      countOf(text, /(?<!\p{L})‘/gu) > countOf(text, /["“„«]/g) &&
      tells({ dashes: false, singleQuotes: true }, (paragraph) => paragraph.includes('‘')),
  };
}
