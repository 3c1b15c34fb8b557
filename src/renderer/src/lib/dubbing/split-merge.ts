import {
  applyAttribution,
  type Attributed,
  attributionAt,
  clipParts,
  joinTexts,
  keepParts,
  partsOf,
} from './attribution.ts';
import { withFields } from './line-fields.ts';
import { type DubLine, partsIn, textIn, type Words, withWords, wordsIn } from './line.ts';
import { HALF_TRANSLATED } from './progress.ts';
import { insertionSlot } from './timeline.ts';

/** Those into which the lines were to be translated. */
const languagesOf = (...lines: DubLine[]) =>
  new Set(
    lines.flatMap(({ words }) =>
      Object.entries(words).flatMap(([code, { text, error, isSkipped }]) =>
        text !== undefined || error || isSkipped ? [code] : [],
      ),
    ),
  );

/** What the line says there, or undefined for its source. */
const spokenIn = (line: DubLine, code?: string): Attributed => {
  const text = code === undefined ? line.source : textIn(line, code);
  return { text, parts: partsOf(line, text, code === undefined ? line.merge_parts : partsIn(line, code)) };
};

/** The stretch without the blanks at its ends. */
function stretchOf({ text, parts }: Attributed, from: number, to: number) {
  const slice = text.slice(from, to);
  const start = from + slice.length - slice.trimStart().length;
  const words = slice.trim();
  return { text: words, from: start, merge_parts: keepParts(clipParts(parts, start, start + words.length)) };
}

const WORDS = new Intl.Segmenter(undefined, { granularity: 'word' });

/** The beginning of a word that is nearest to this share of the text; a single word isn't cut. */
function wordNear(text: string, share: number): number {
  const at = text.length * share;
  const words = Array.from(WORDS.segment(text)).filter(({ isWordLike }) => isWordLike);
  const inner = words.slice(1).map(({ index }) => index);
  const places = inner.length > 0 ? inner : [0, text.length];
  return places.reduce((best, place) => (Math.abs(place - at) < Math.abs(best - at) ? place : best));
}

/** Between which parts a text is cut, if no part is. */
const jointAt = ({ text, parts }: Attributed, position: number): number =>
  parts.findIndex(
    ({ textStart }, index) =>
      index > 0 && !text.slice(Math.min(textStart, position), Math.max(textStart, position)).trim(),
  );

/**
 * Cuts a line at a place in what it says in one language, and its time in proportion. The other languages are cut where
 * the same speaker ends, or else after about as many of their words. Null where a half would be empty.
 */
export function splitLine(line: DubLine, code: string | undefined, caret: number): [DubLine, DubLine] | null {
  const shown = spokenIn(line, code ?? '');
  const { text, parts } = shown;
  if (text.length < 2) return null;
  const position = Math.min(Math.max(caret, 1), text.length - 1);
  const share = position / text.length;
  const cut = line.start + (line.end - line.start) * share;
  const joint = jointAt(shown, position);
  const placeIn = (other: Attributed) => {
    if (other.text === text) return position;
    return (joint > 0 ? other.parts[joint]?.textStart : undefined) ?? wordNear(other.text, share);
  };

  const half = (isLeft: boolean, timing: Partial<DubLine>) => {
    const stretch = (other: Attributed) => {
      const place = placeIn(other);
      return isLeft ? stretchOf(other, 0, place) : stretchOf(other, place, other.text.length);
    };
    const { text: source, merge_parts } = stretch(spokenIn(line));
    const copy = withFields<DubLine>(line, {
      ...timing,
      id: `${line.id}${isLeft ? '_a' : '_b'}`,
      source,
      merge_parts,
      cue_source_id: undefined,
      words: {},
      original_duration: line.original_duration && line.original_duration * (isLeft ? share : 1 - share),
    });
    const whole = [...languagesOf(line)].reduce((made, language) => {
      const { text: translation, error, isSkipped, text_edited } = wordsIn(line, language);
      const words: Partial<Words> = translation === undefined ? {} : stretch(spokenIn(line, language));
      return withWords(made, language, {
        text: words.text,
        merge_parts: words.merge_parts,
        error,
        isSkipped,
        text_edited,
      });
    }, copy);
    const own = stretch(shown);
    // A translation may have lost who says which part of it. The source still knows.
    const said = stretch(spokenIn(line));
    const speaker =
      parts.length > 1
        ? attributionAt(parts, own.from)
        : attributionAt(spokenIn(line).parts, said.from + said.text.length / 2);
    return { words: own.text, line: applyAttribution(whole, speaker) };
  };
  const left = half(true, { end: cut });
  const right = half(false, { start: cut });
  return left.words && right.words ? [left.line, right.line] : null;
}

const firstLength = (line: DubLine) => line.original_duration || line.end - line.start;

/** A line without a translation is spoken in its source's words where that was accepted, or where there are none. */
const isWhole = (line: DubLine, code: string) =>
  wordsIn(line, code).text !== undefined || Boolean(wordsIn(line, code).isSkipped) || !line.source.trim();

/** Where one of the lines lacks a language, what there is stays, and the line still has to be translated. */
function joinedWords(first: DubLine, second: DubLine, code: string): Words {
  const pair = [first, second];
  const error = pair.map((line) => wordsIn(line, code).error).find(Boolean);
  const isMissing = !pair.every((line) => isWhole(line, code));
  if (pair.every((line) => wordsIn(line, code).text === undefined))
    return isMissing ? { error: error ?? HALF_TRANSLATED } : { error, isSkipped: true };
  const { text, parts: merge_parts } = joinTexts(spokenIn(first, code), spokenIn(second, code));
  const text_edited = pair.some((line) => wordsIn(line, code).text_edited) || undefined;
  return { text, merge_parts, error: isMissing ? HALF_TRANSLATED : error, text_edited };
}

/** Two neighbours as one line of the first one's voice. Its parts remember the second speaker. */
export function mergeLines(first: DubLine, second: DubLine): DubLine {
  const { text: source, parts: merge_parts } = joinTexts(spokenIn(first), spokenIn(second));
  const merged = withFields<DubLine>(first, {
    source,
    merge_parts,
    cue_source_id: undefined,
    words: {},
    // A line that was added may begin behind its successor.
    start: Math.min(first.start, second.start),
    end: Math.max(first.end, second.end),
    original_duration:
      first.original_duration || second.original_duration ? firstLength(first) + firstLength(second) : undefined,
  });
  return [...languagesOf(first, second)].reduce(
    (made, code) => withWords(made, code, joinedWords(first, second, code)),
    merged,
  );
}

function nextSegmentId(lines: readonly DubLine[], id: string): string {
  const taken = new Set(lines.map((line) => line.id));
  let next = `${id}_new`;
  for (let number = 2; taken.has(next); number++) next = `${id}_new${number}`;
  return next;
}

/** A silent line behind another one, in its voice. */
export function lineAfter(lines: readonly DubLine[], index: number): DubLine {
  const { id, speaker_id, profile_id, target_lang } = lines[index]!;
  return withFields<DubLine>(
    { id: nextSegmentId(lines, id), ...insertionSlot(lines[index], lines[index + 1]), source: '', words: {} },
    { speaker_id, profile_id, target_lang },
  );
}
