import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';

const NARROWEST = 50;
const WIDEST = 100;
/** So many lines must end where the next word had no room. */
const SHARE = 0.6;
const ENOUGH_LINES = 4;
/** On average. Captions stand line by line without an end, and each is one of its own. */
const LONGEST_PARAGRAPH = 40;

/**
 * Books in plain text often end their lines at a fixed width, in the middle of a sentence. Such lines are joined; those
 * that end earlier, as in a poem or a play, end there on purpose.
 */
export function joinWrappedLines(text: string): string {
  const lines = text.split('\n');
  const followed = lines.flatMap((line, index) => (line.trim() && lines[index + 1]?.trim() ? [index] : []));
  const paragraphs = lines.length - followed.length;
  if (followed.length < ENOUGH_LINES || followed.length > paragraphs * LONGEST_PARAGRAPH) return text;
  const lengths = followed.map((index) => lines[index]!.trimEnd().length).toSorted((one, other) => one - other);
  // A few lines may be longer than the rest.
  const width = lengths[Math.floor(lengths.length * 0.95)]!;
  const isFull = (index: number) => {
    const [next = ''] = lines[index + 1]!.trimStart().split(/\s/, 1);
    return lines[index]!.trimEnd().length + 1 + next.length >= width && !isChapterLine(lines[index]);
  };
  const full = new Set(followed.filter(isFull));
  if (width < NARROWEST || width > WIDEST || full.size < followed.length * SHARE) return text;
  return lines
    .map((line, index) => (full.has(index) ? `${line.trimEnd()} ` : `${line}\n`))
    .join('')
    .slice(0, -1);
}
