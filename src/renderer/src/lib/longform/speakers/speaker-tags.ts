import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { type AttributedLine, NARRATOR_NAME, type ShownName } from './shown-name.ts';

/** Markup at the start of a line isn't the name of who speaks. */
const RESERVED_MARKERS = new Set(
  'pause voice fast slow spell laughter sigh breath whisper emphasis em break'.split(' '),
);

/** Of a line "[Name] text" or "[Name]: text" the name and the text. */
function speakerTag(line: string): [name: string, rest: string] | null {
  const [, name = '', rest = ''] = /^\s*\[([^\]:]+)\]:?\s*(.*)$/.exec(line) ?? [];
  const [marker = ''] = name.trim().toLowerCase().replace(/^\//, '').split(/\s/, 1);
  // A link of Markdown, a note's number and a sign aren't names either.
  const isName = /\p{L}/u.test(name) && !name.startsWith('^') && !rest.startsWith('(');
  return isName && !RESERVED_MARKERS.has(marker) && !KNOWN_TAGS.includes(`[${name.trim().toLowerCase()}]`)
    ? [name, rest.trim()]
    : null;
}

/** A book may have a single remark in brackets, which speaks no chapters. */
const LINES_PER_TAG = 100;

/** A name in a tag at the start of a text speaks it, while a remark is a sentence or stands alone. */
function opensWithSpeaker([first = '', next = '']: readonly string[]): boolean {
  const [name, rest] = speakerTag(first) ?? [];
  return name !== undefined && !/[.!?]\s*$/.test(name) && Boolean(rest || next.trim());
}

export function hasSpeakerTags(text: string): boolean {
  const all = text.split('\n');
  const lines = all.filter((line) => line.trim());
  return opensWithSpeaker(all) || lines.filter((line) => speakerTag(line)).length * LINES_PER_TAG > lines.length;
}

/** Blocks that begin with their speaker's name in brackets. */
export function parseTaggedScript(text: string, shownName: ShownName): AttributedLine[] {
  const blocks: { speaker: string; lines: string[] }[] = [{ speaker: NARRATOR_NAME, lines: [] }];
  for (const line of text.split('\n')) {
    const block = blocks.at(-1)!;
    const tag = speakerTag(line);
    if (tag) blocks.push({ speaker: shownName(tag[0]), lines: tag[1] ? [tag[1]] : [] });
    // Within a block it would be read aloud.
    else if (isChapterLine(line))
      blocks.push({ speaker: NARRATOR_NAME, lines: [line.trim()] }, { ...block, lines: [] });
    else if (line.trim()) block.lines.push(line.trim());
  }
  return blocks.flatMap(({ speaker, lines }) => (lines.length ? [{ speaker, text: lines.join('\n') }] : []));
}
