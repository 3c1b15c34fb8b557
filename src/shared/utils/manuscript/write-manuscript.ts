/** What a document consists of, in reading order. */
export interface Block {
  text: string;
  /** From 1, the highest, to 6; 0 for running text. */
  level: number;
}

/** Shorter parts are no chapters of their own, but belong to the one around them. */
const SHORT_CHAPTER = 3000;

/** A document as a manuscript: its chapters begin with a heading line, and everything else is read out. */
export function writeManuscript(blocks: readonly Block[]): string {
  const levels = chapterLevels(blocks);
  const lines: string[] = [];
  const known = new Set<string>();
  let headings: string[] = [];
  const begin = () => {
    // A part's name right above its first chapter has no text of its own; a title page has several such lines.
    const own = headings.filter((heading, at) => at === headings.length - 1 || !known.has(heading));
    for (const heading of own) known.add(heading);
    if (own.length > 2) lines.push(`# ${own[0]}`, ...own.slice(1, -1).map(unmarked), `# ${own.at(-1)}`);
    else if (own.length > 0) lines.push(`# ${own.join(': ')}`);
    headings = [];
  };
  for (const { text, level } of blocks) {
    if (!text) continue;
    if (levels.has(level)) headings.push(text.replaceAll(/\s+/g, ' '));
    else {
      begin();
      lines.push(unmarked(text));
    }
  }
  // Nothing follows them, so they are no chapters.
  lines.push(...headings.map(unmarked));
  return lines.join('\n\n');
}

/** A line that only looks like a heading. */
const unmarked = (text: string) => text.replaceAll(/^([ \t]*#)[ \t]+(?=\S)/gm, '$1');

/** The levels whose headings begin chapters: down to the first that has several, and deeper ones if their parts are long. */
function chapterLevels(blocks: readonly Block[]): Set<number> {
  const levels = new Set<number>();
  let several = false;
  for (let level = 1; level <= 6; level++) {
    // A title page and a half-title have the same one.
    const headings = new Set(blocks.filter((block) => block.level === level).map(({ text }) => text)).size;
    if (headings === 0) continue;
    if (several && lengthBelow(blocks, level) / headings < SHORT_CHAPTER) break;
    levels.add(level);
    several ||= headings > 1;
  }
  return levels;
}

/** How much text stands under the headings of a level. */
function lengthBelow(blocks: readonly Block[], wanted: number): number {
  let length = 0;
  let inside = false;
  for (const { text, level } of blocks) {
    if (level > 0 && level <= wanted) inside = level === wanted;
    else if (inside) length += text.length;
  }
  return length;
}
