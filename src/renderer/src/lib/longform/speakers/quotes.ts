import { type Piece, piecesAmid } from './dash-speech.ts';
import { leadsToSpeech, speakerAfter, speakerBefore, tellsOfContinuing } from './english-speaker.ts';
import { type Clues, toldAround, toldSpeaker } from './told-speaker.ts';

/** A quote follows at once. */
const LEADS_ON = /[,:]\s*$/;
const FIRST_SENTENCE = /^[^.。]*[.。]/u;

/** A paragraph in its quotes, as a pattern finds them, and what is told around them. `lead`: what has led to it. */
export function quotesIn(paragraph: string, quote: RegExp, lead: string, clues: Clues): Piece[] {
  const { isName } = clues;
  const pieces: Piece[] = [];
  // A sentence with a name in quotes stays whole.
  const quotes = [...paragraph.matchAll(quote)].filter(
    ({ index }) => clues.words || leadsToSpeech(paragraph.slice(0, index)),
  );
  let from = 0;
  let by: string | undefined;
  /** Whether what follows the last quote has told who speaks it. */
  let isToldBehind = false;
  for (const [at, { 0: marked, index }] of quotes.entries()) {
    const words = marked.slice(1, -1);
    const before = paragraph.slice(from, index);
    from = index + marked.length;
    const after = paragraph.slice(from, quotes[at + 1]?.index);
    // A paragraph belongs to whoever has begun to speak in it, unless it leads on to somebody else.
    const same = before.trim() && !/:\s*$/.test(before) ? by : undefined;
    // As in: "Yes." Ann said, "No."
    const isOfNext = /\.\s*$/.test(words) && at < quotes.length - 1 && LEADS_ON.test(after);
    const tagged =
      isOfNext || (same && LEADS_ON.test(before))
        ? undefined
        : (speakerAfter(after, isName) ?? toldSpeaker(after, 'after', clues));
    const leading = at === 0 && !before.trim() ? lead : before;
    // In Korean "said Ann." may lead to a quote, too, but not if it belongs to the one before.
    const unused: string = isToldBehind ? leading.replace(FIRST_SENTENCE, '') : leading;
    const ahead =
      speakerBefore(leading, isName) ?? toldSpeaker(unused, 'before', clues) ?? toldAround(before, after, clues);
    const told = ahead ?? tagged;
    const toldToContinue =
      ahead === undefined ? tellsOfContinuing(after, 'after') : tellsOfContinuing(leading, 'before');
    isToldBehind = ahead === undefined && told !== undefined;
    by = told ?? same;
    const said =
      by === undefined
        ? piecesAmid(words, clues)
        : [{ text: words, by, isSaid: true, namedEarlier: told === undefined, toldToContinue }];
    by = said[0]!.by;
    pieces.push({ text: before }, ...said);
  }
  return [...pieces, { text: paragraph.slice(from) }];
}
