/** What release notes are made of: headings, bullets and paragraphs, still with the marks inside a line. */
export type NotesBlock =
  | { kind: 'heading'; level: number; text: string }
  | { kind: 'bullet'; text: string }
  | { kind: 'para'; text: string };

export interface NotesSegment {
  kind: 'text' | 'bold' | 'code';
  text: string;
}

// The lengths have an end, so that no notes can hold the page up.
const IMAGE = /!\[[^\]]{0,500}\]\([^)\s]{0,2000}\)/g;
const LINK = /\[([^\]]{0,500})\]\([^)\s]{0,2000}\)/g;
const TABLE_ROW = /^\|.*\|$/;
const TABLE_LABEL = /^\*\*[^*]+\*\*:?$/;
const HEADING = /^(#{1,6})\s+(\S.*)$/;
const BULLET = /^[-*]\s+(\S.*)$/;
const MARKED = /\*\*([^*]+)\*\*|`([^`]+)`/g;

/** Download tables go, with the label above them: whoever reads this has the application already. */
export function parseBlocks(notes: string): NotesBlock[] {
  const blocks: NotesBlock[] = [];
  /** Further lines belong to it. */
  let open: NotesBlock | undefined;
  for (const line of notes.split('\n').map((raw) => raw.trim())) {
    const [, marks = '', title] = HEADING.exec(line) ?? [];
    const bullet = BULLET.exec(line)?.[1];
    if (!line) open = undefined;
    else if (TABLE_ROW.test(line)) {
      const last = blocks.at(-1);
      if (last?.kind === 'para' && TABLE_LABEL.test(last.text)) blocks.pop();
      open = undefined;
    } else if (!line.replace(IMAGE, '').trim()) continue;
    else if (title) {
      blocks.push({ kind: 'heading', level: marks.length, text: title });
      open = undefined;
    } else if (open && !bullet) open.text += ` ${line}`;
    else blocks.push((open = bullet ? { kind: 'bullet', text: bullet } : { kind: 'para', text: line }));
  }
  return blocks;
}

/** Of a link only its label is left, of an image nothing. */
export function inlineSegments(line: string): NotesSegment[] {
  const text = line.replace(IMAGE, '').replace(LINK, '$1');
  const segments: NotesSegment[] = [];
  let end = 0;
  for (const { 0: mark, 1: bold, 2: code = '', index } of text.matchAll(MARKED)) {
    segments.push({ kind: 'text', text: text.slice(end, index) });
    segments.push(bold ? { kind: 'bold', text: bold } : { kind: 'code', text: code });
    end = index + mark.length;
  }
  segments.push({ kind: 'text', text: text.slice(end) });
  return segments.filter((segment) => segment.text);
}
