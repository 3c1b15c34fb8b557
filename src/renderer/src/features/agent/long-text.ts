const PIECE = 8000;

const splitsCharacter = (text: string, at: number) => /[\uDC00-\uDFFF]/.test(text[at] ?? '');

/**
 * A long text that grows, cut between lines. The cuts depend on the text alone and not on how much of its beginning was
 * dropped, so that only the first and the last piece change and need to be drawn again.
 */
export function longTextPieces(text: string, dropped = 0): { key: number; text: string }[] {
  const pieces: { key: number; text: string }[] = [];
  let start = 0;
  for (let edge = PIECE - (dropped % PIECE); edge < text.length; edge += PIECE) {
    const lineEnd = text.slice(edge, edge + PIECE).indexOf('\n');
    // The line may still come to its end.
    if (lineEnd < 0 && edge + PIECE > text.length) break;
    const cut = lineEnd < 0 ? edge + Number(splitsCharacter(text, edge)) : edge + lineEnd + 1;
    pieces.push({ key: dropped + edge, text: text.slice(start, cut) });
    start = cut;
  }
  return [...pieces, { key: -1, text: text.slice(start) }];
}
