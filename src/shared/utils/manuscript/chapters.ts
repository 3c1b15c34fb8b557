const HEADING_LINE = /(?<=^|\n)[ \t]*#[ \t]+(\S[^\n]*)/g;
const CHAPTER_LINE = /^#[ \t]+(?=\S)/;

export const withLineFeeds = (text: string): string => (text.includes('\r') ? text.replace(/\r\n?/g, '\n') : text);

export interface HeadingSpan {
  title: string;
  start: number;
  /** Where the line ends, before its line feed. */
  end: number;
}

/** The lines that begin a chapter, in a text whose lines end with line feeds. */
export const headingSpans = (text: string): HeadingSpan[] =>
  Array.from(text.matchAll(HEADING_LINE), ({ 0: line, 1: title, index }) => ({
    title: title!.trim(),
    start: index,
    end: index + line.length,
  }));

export interface ScriptChapter {
  /** null: text without a heading. */
  title: string | null;
  body: string;
}

export function scriptChapters(text: string): ScriptChapter[] {
  const script = withLineFeeds(text);
  const headings = headingSpans(script);
  const intro = script.slice(0, headings[0]?.start);
  const chapters: ScriptChapter[] = headings.map(({ title, end }, index) => ({
    title,
    body: script.slice(end, headings[index + 1]?.start),
  }));
  return intro.trim() ? [{ title: null, body: intro }, ...chapters] : chapters;
}

/** Whether a line of a story is the title of a chapter, and isn't spoken. */
export const isChapterLine = (text: string | null | undefined): boolean => CHAPTER_LINE.test((text ?? '').trim());

export const chapterTitle = (text: string | null | undefined): string =>
  (text ?? '').trim().replace(CHAPTER_LINE, '').trim();
