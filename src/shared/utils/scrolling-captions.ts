/** Subtitles also repeat a line by chance, but not so often. */
const SCROLLING = { share: 0.3, least: 3 };

/** With how many of its lines a caption begins as the one before ends. */
function repeated(before: readonly string[], lines: readonly string[]): number {
  const most = Math.min(before.length, lines.length);
  for (let count = most; count > 0; count--)
    if (lines.slice(0, count).join('\n') === before.slice(-count).join('\n')) return count;
  return 0;
}

/**
 * The lines of each caption. Of captions that scroll, each line is left where it is first heard. `follows` tells whether
 * a caption takes the place of the one before without a pause: otherwise its words are said again.
 */
export function unrolled(
  captions: readonly (readonly string[])[],
  follows: (at: number) => boolean = () => true,
): readonly (readonly string[])[] {
  const counts = captions.map((lines, at) => (at > 0 && follows(at) ? repeated(captions[at - 1]!, lines) : 0));
  // A "Yes" after a "Yes" scrolls nothing, and neither does a refrain.
  const scrolling = counts.filter(
    (count, at) => count > 0 && count < Math.max(captions[at]!.length, captions[at - 1]!.length),
  ).length;
  if (scrolling < Math.max(SCROLLING.least, captions.length * SCROLLING.share)) return captions;
  return captions.map((lines, at) => lines.slice(counts[at]));
}
