const SENTENCE_END = /[.!?。！？]/g;

/** Where to cut words in two: after the sentence that ends nearest to the middle, else at the nearest blank. */
export function bestSplitPoint(text: string): number {
  const { length } = text;
  const middle = Math.floor(length / 2);
  const inside = (at: number) => at > 0 && at < length;

  let end = -1;
  for (const { index } of text.matchAll(SENTENCE_END)) {
    if (end < 0 || Math.abs(index + 1 - middle) < Math.abs(end - middle)) end = index + 1;
  }
  if (inside(end)) return end;

  for (let distance = 0; distance < length; distance++)
    for (const at of [middle - distance, middle + distance]) if (inside(at) && /\s/.test(text[at]!)) return at;
  return middle;
}
