import { memo } from 'react';

/** So many letters are read at a glance and laid out at once. */
const PARAGRAPH = 1200;
const SENTENCE_END = /(?:[.!?…؟]["”»)]*\s|[。！？][」』]*)\s*/u;

/** Hours of speech come without a line break: cut at ends of sentences, so that only what shows is laid out. */
export function paragraphsOf(text: string): string[] {
  const paragraphs: string[] = [];
  for (const line of text.split(/\n+/)) {
    let from = 0;
    while (line.length - from > PARAGRAPH * 1.5) {
      const rest = line.slice(from + PARAGRAPH, from + PARAGRAPH * 1.5);
      const end = SENTENCE_END.exec(rest) ?? /\s/.exec(rest);
      const to = from + PARAGRAPH + (end ? end.index + end[0].length : 0);
      paragraphs.push(line.slice(from, to).trim());
      from = to;
    }
    if (line.length > from) paragraphs.push(line.slice(from).trim());
  }
  return paragraphs.filter(Boolean);
}

/** Each paragraph that doesn't show still costs the browser a little: whole sections of them cost it once. */
const SECTION = 16;
const sectionsOf = (paragraphs: readonly string[]) =>
  Array.from({ length: Math.ceil(paragraphs.length / SECTION) }, (_, at) =>
    paragraphs.slice(at * SECTION, (at + 1) * SECTION),
  );

/** A text of any length, in the direction of its own script. */
export const LongText = memo(({ text }: { text: string }) => (
  <div className="text-base select-text [contain:layout_style]">
    {sectionsOf(paragraphsOf(text)).map((section, at) => (
      <div
        // oxlint-disable-next-line react/no-array-index-key -- they never move
        key={at}
        className="not-first:mt-3 [content-visibility:auto]"
        style={{ containIntrinsicSize: `auto ${section.length * 10.75}rem` }}
      >
        {section.map((paragraph, place) => (
          // oxlint-disable-next-line react/no-array-index-key -- they never move
          <p
            key={place}
            dir="auto"
            className="text-page-start wrap-anywhere not-first:mt-3 [contain-intrinsic-size:auto_10rem] [content-visibility:auto]"
          >
            {paragraph}
          </p>
        ))}
      </div>
    ))}
  </div>
));
