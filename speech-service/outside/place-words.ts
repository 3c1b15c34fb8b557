import { joinDictationText } from '#shared/utils/capture-protocol.ts';

export interface Stretch {
  start: number;
  end: number;
  text: string;
}

/** Nobody says a word in less. */
const SHORTEST_S = 0.2;
/** Some servers listen to as much silence behind the end of a recording, and count it. */
const SILENCE_BEHIND_S = 30;

const isShort = ({ start, end }: Stretch) => end - start < SHORTEST_S;
const hasWords = (text: string) => /[\p{L}\p{N}]/u.test(text);
const join = (one: Stretch, other: Stretch): Stretch => ({
  start: one.start,
  end: Math.max(one.end, other.end),
  text: joinDictationText([one.text, other.text]),
});

/**
 * Every word that a server has written down, in stretches of a recording in which it can be said. Servers differ in what they
 * tell of their stretches: times may be lacking, in thousandths or behind the end, and words only in the whole text.
 */
export function placeWords(text: string, told: readonly Stretch[], length: number): Stretch[] {
  const latest = Math.max(...told.flatMap(({ start, end }) => [start, end]));
  const unit = latest > length + SILENCE_BEHIND_S ? 1000 : 1;
  const inOrder = told
    .map(({ start, end, text: words }) => ({ start: start / unit, end: end / unit, text: words.trim() }))
    .toSorted((one, other) => one.start - other.start);
  const worded = addMissing(text, inOrder).filter((one) => one.text);
  const lines: Stretch[] = [];
  for (const [at, one] of worded.entries()) {
    const start = Math.min(Math.max(0, one.start), length);
    const own = { ...one, start, end: Math.min(one.end, length) };
    const next = worded[at + 1];
    const line = isShort(own) ? { ...own, end: Math.min(next?.start ?? length, length) } : own;
    const before = lines.at(-1);
    // What has no time of its own is said with the next, and at the end with the one before.
    if (before && (isShort(before) || (isShort(line) && !next))) lines[lines.length - 1] = join(before, line);
    else lines.push(line);
  }
  return lines.length > 0 ? lines : [{ start: 0, end: length, text }];
}

/** What stands only in the whole text was said in the wordless stretches, or else between the others. */
function addMissing(text: string, told: readonly Stretch[]): readonly Stretch[] {
  const filled: Stretch[] = [];
  let from = 0;
  let wordless: Stretch | undefined;
  const fill = (to: number) => {
    const missing = text.slice(from, to).trim();
    const last = filled.at(-1);
    const behind = last ? Math.max(last.start, last.end) : 0;
    if (hasWords(missing)) filled.push({ ...(wordless ?? { start: behind, end: behind }), text: missing });
    wordless = undefined;
  };
  for (const one of told) {
    if (!one.text) {
      wordless = wordless ? join(wordless, one) : one;
      continue;
    }
    const at = text.indexOf(one.text, from);
    // The whole text is spelt otherwise, so nobody can tell what is missing.
    if (at < 0) return told;
    fill(at);
    filled.push(one);
    from = at + one.text.length;
  }
  fill(text.length);
  return filled;
}
