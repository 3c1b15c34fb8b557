import { isMark } from '#page/lib/longform/script-analysis.ts';

const RESPELT = /^\[\[.*\|/s;
const IN_BRACKETS = /\[\[[^[\]]*\]\]|\[[^[\]]*\]/g;

/**
 * Where a tool writes: what is selected, without the marks that are selected in part. Within a mark it is the place behind
 * it, since one that is torn apart is read out.
 */
export function besideMarks(text: string, from: number, to: number): readonly [start: number, end: number] {
  let [start, end] = [from, to];
  for (const { 0: mark, index } of text.matchAll(IN_BRACKETS)) {
    if (index >= to) break;
    const behind = index + mark.length;
    if (behind <= from || !(isMark(mark) || RESPELT.test(mark))) continue;
    if (from > index) start = behind;
    if (to < behind) end = index;
  }
  return [start, Math.max(start, end)];
}
