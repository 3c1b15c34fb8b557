import { isCapital } from './named-person.ts';
import { beginsToTell, type Clues, toldAmid, toldSpeaker } from './told-speaker.ts';

/** What is said or told, without its marks. */
export interface Piece {
  text: string;
  isSaid?: boolean;
  /** Nothing names its speaker but an earlier speech of the paragraph. */
  namedEarlier?: boolean;
  /** It is told that whoever has spoken before does so again, as in "he went on". */
  toldToContinue?: boolean;
  /** As the narration names who says it; `undefined` when it doesn't, or tells itself. */
  by?: string | undefined;
}

/** French may have a quotation mark before the first speech, and its end only after the last. */
const OPENING = /^(?:«\s*)?(?:[—–―]|--?(?!-))\s*(?=\S)|^«\s*(?=[^»]+$)/;
/** With the mark of the speech that it interrupts: "—Hola —dijo Marta—. ¿Vienes?" A typed one may be a hyphen. */
const DASH = /\s*(?:[—–―]|--|(?<=\s)-|-(?=[.,;:]?\s))[.,;:]?\s*/g;
/** Between two words without blanks it rather joins them. */
const JOINS = /[\p{L}\p{N}](?:[—–―]|--)$/u;
/** Spanish has its blank outside of what is told. */
const OPENS_ASIDE = /^\s.*\S$/;

export const opensWithDash = (paragraph: string): boolean => OPENING.test(paragraph);

interface Part {
  text: string;
  isTold: boolean;
}

/** A speech in what is said and what is told, which take turns, while some dashes are only part of a sentence. */
function partsOf(speech: string, clues: Clues): Part[] {
  const dashes = [...speech.matchAll(DASH)].filter(
    ({ 0: dash, index }) =>
      !JOINS.test(speech.slice(Math.max(0, index - 1), index + dash.length)) ||
      beginsToTell(speech.slice(index + dash.length), clues),
  );
  const texts = [...dashes, { 0: '', index: speech.length }].map(({ index }, at) => {
    const last = dashes[at - 1];
    return speech.slice(last ? last.index + last[0].length : 0, index);
  });
  const tells = texts.map((text, at) => at > 0 && beginsToTell(text, clues));
  const parts: Part[] = [];
  for (const [at, text] of texts.entries()) {
    const last = parts.at(-1);
    const mark = texts[at - 1]?.at(-1) ?? '';
    const dash = dashes[at - 1]?.[0] ?? '';
    const isAside = OPENS_ASIDE.test(dash) || /[!?…]/.test(mark) || (/[.,]/.test(mark) && isCapital(text));
    const isTold = Boolean(last && !last.isTold && (tells[at] || (isAside && !tells[at + 1])));
    if (last && !last.isTold && !isTold) last.text += dash + text;
    else parts.push({ text, isTold });
  }
  return parts;
}

/** A speech without marks around what it tells of its speaker, as in "Oui, dit Marie, je viens". */
export function piecesAmid(speech: string, clues: Clues): Piece[] {
  const pieces: Piece[] = [];
  let rest = speech;
  let by: string | undefined;
  for (let told = toldAmid(rest, clues); told; told = toldAmid(rest, clues)) {
    by ??= told.by;
    pieces.push({ text: rest.slice(0, told.from), by, isSaid: true }, { text: rest.slice(told.from, told.to) });
    rest = rest.slice(told.to);
  }
  return [...pieces, { text: rest, by, isSaid: true }];
}

const ENDS_SENTENCE = /[.!?…:;—–-]["”»]?$/;

/** A paragraph that opens with a dash. `lead`: what has led to it, as in "Marta dijo:". */
export function saidAfterDash(paragraph: string, lead: string, clues: Clues): Piece[] {
  const speech = paragraph
    .replaceAll(/\s{2,}/g, ' ')
    .replace(OPENING, '')
    .replace(/^([^«»]*?)\s?»(?=$|,)/, '$1');
  const parts = partsOf(speech, clues);
  const told = parts.filter(({ isTold }) => isTold).map(({ text }) => text);
  const pieces = told.some((text) => beginsToTell(text, clues)) ? [] : piecesAmid(speech, clues);
  if (pieces.length > 1) return pieces;
  // As in a list.
  if (told.length === 0 && !ENDS_SENTENCE.test(speech)) return [{ text: paragraph }];
  const [by] = [
    toldSpeaker(lead, 'before', clues),
    ...told.map((text) => toldSpeaker(text, 'after', clues) ?? toldSpeaker(text, 'before', clues)),
  ].filter(Boolean);
  return parts.map(({ text, isTold }) => (isTold ? { text } : { text, by, isSaid: true }));
}
