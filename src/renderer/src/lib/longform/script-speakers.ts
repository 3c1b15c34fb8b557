import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { joinWrappedLines } from './wrapped-lines.ts';

export interface AttributedLine {
  speaker: string;
  text: string;
}

const NARRATOR_NAME = 'Narrator';

const TAG_VERBS =
  'said|asked|replied|answered|whispered|shouted|murmured|cried|added|continued|muttered|exclaimed|called|yelled|laughed|sighed|began|growled|responded|declared';
/** Markup at the start of a line isn't the name of who speaks. */
const RESERVED_MARKERS = new Set(
  'pause voice fast slow spell laughter sigh breath whisper emphasis em break'.split(' '),
);

/** They stand for whoever was named last. */
const PRONOUNS = new Set('he she they it him her them you me us'.split(' '));
/** They stand for whoever tells the story. */
const TELLERS = new Set(['i', 'we']);

const NAME = "(?:(?:the|an?|my|our|his|her|their)\\s+)?([A-Za-z][A-Za-z'-]*)";
const AFTER = [
  new RegExp(`^[ ,]*(?:${TAG_VERBS})\\s+${NAME}`, 'i'),
  new RegExp(`^[ ,]*${NAME}\\s+(?:${TAG_VERBS})`, 'i'),
];
const BEFORE = [
  new RegExp(`${NAME}\\s+(?:${TAG_VERBS})\\s*[,:]?\\s*$`, 'i'),
  new RegExp(`\\b(?:${TAG_VERBS})\\s+${NAME}\\s*[,:]?\\s*$`, 'i'),
];
/** What names a speaker right before a quote stands in this many characters. */
const NEAR = 200;

/** Who says a quote, by the narration around it. */
function attributionName(before: string, after: string): string | undefined {
  const near = before.slice(-NEAR);
  const found = [...AFTER.map((pattern) => pattern.exec(after)), ...BEFORE.map((pattern) => pattern.exec(near))];
  return found.find(Boolean)?.[1];
}

/** A name as it is shown: "the OLD fox," becomes "Old Fox". */
function normalizeSpeaker(raw: string): string {
  const name = raw
    .trim()
    .replace(/^the\s+/i, '')
    .replace(/[.,!?:;"'“”]+$/, '')
    .trim();
  if (!name) return NARRATOR_NAME;
  return name
    .split(/\s+/)
    .map((word) => word.toLowerCase().replace(/^./u, (first) => first.toUpperCase()))
    .join(' ');
}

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

/** Who begins a text with a tag speaks it, while a remark is a sentence or stands alone. */
function opensWithSpeaker([first = '', next = '']: readonly string[]): boolean {
  const [name, rest] = speakerTag(first) ?? [];
  return name !== undefined && !/[.!?]\s*$/.test(name) && Boolean(rest || next.trim());
}

function hasSpeakerTags(text: string): boolean {
  const all = text.split('\n');
  const lines = all.filter((line) => line.trim());
  return opensWithSpeaker(all) || lines.filter((line) => speakerTag(line)).length * LINES_PER_TAG > lines.length;
}

/** Blocks that begin with their speaker's name in brackets. */
function parseTaggedScript(text: string): AttributedLine[] {
  const blocks: { speaker: string; lines: string[] }[] = [{ speaker: NARRATOR_NAME, lines: [] }];
  for (const line of text.split('\n')) {
    const block = blocks.at(-1)!;
    const tag = speakerTag(line);
    if (tag) blocks.push({ speaker: normalizeSpeaker(tag[0]), lines: tag[1] ? [tag[1]] : [] });
    // Within a block it would be read aloud.
    else if (isChapterLine(line))
      blocks.push({ speaker: NARRATOR_NAME, lines: [line.trim()] }, { ...block, lines: [] });
    else if (line.trim()) block.lines.push(line.trim());
  }
  return blocks.flatMap(({ speaker, lines }) => (lines.length ? [{ speaker, text: lines.join('\n') }] : []));
}

const SCREENPLAY = /^([A-Za-z][A-Za-z0-9 ._'-]{0,30}):\s+(\S.*)$/;
const NO_ROLE = new RegExp(`\\b(?:${TAG_VERBS}|https?)$`, 'i');

/** Whether words before a colon name a character: "Old man" does, "He said" and "Then he saw it all" don't. */
function isRole(words: string): boolean {
  const all = words.trim().split(/\s+/);
  return !NO_ROLE.test(words.trim()) && (all.length <= 3 || all.every((word) => /^[A-Z0-9]/.test(word)));
}

const lastNamed = (lines: readonly AttributedLine[], before: string): string =>
  lines.findLast(({ speaker }) => speaker !== NARRATOR_NAME)?.speaker ?? before;

const QUOTE = /["“„]([^"“„”]+)["”]/g;

/** `named`: who was named last. */
function parseProse(line: string, named: string): AttributedLine[] {
  const lines: AttributedLine[] = [];
  const speakerOf = (name: string) => {
    const word = name.toLowerCase();
    if (TELLERS.has(word)) return NARRATOR_NAME;
    return PRONOUNS.has(word) ? lastNamed(lines, named) : normalizeSpeaker(name);
  };
  const add = (speaker: string, text: string) => {
    if (text.trim()) lines.push({ speaker, text: text.trim() });
  };
  let from = 0;
  for (const quote of line.matchAll(QUOTE)) {
    const before = line.slice(from, quote.index);
    from = quote.index + quote[0].length;
    add(NARRATOR_NAME, before);
    add(speakerOf(attributionName(before, line.slice(from)) ?? ''), quote[1]!);
  }
  add(NARRATOR_NAME, line.slice(from));
  return lines;
}

function parseLine(line: string, named: string): AttributedLine[] {
  if (isChapterLine(line)) return [{ speaker: NARRATOR_NAME, text: line }];
  const [, name = '', text = ''] = SCREENPLAY.exec(line) ?? [];
  if (name && isRole(name)) return [{ speaker: normalizeSpeaker(name), text: text.trim() }];
  return parseProse(line, named);
}

const STAYS_OPEN = /[\p{L}\p{N},;–—-]$/u;

/** Who says what in a text: prose, a play, or blocks that begin with "[Name]". */
export function parseScript(text: string | null | undefined): AttributedLine[] {
  const script = (text ?? '').replace(/\r\n?/g, '\n').trim();
  if (hasSpeakerTags(script)) return parseTaggedScript(script);
  const lines = joinWrappedLines(script)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  /** Whose sentence goes on in the next line, as in captions. */
  let speaking: string | null = null;
  let named = NARRATOR_NAME;
  return lines.flatMap((line) => {
    const said = parseLine(line, named);
    named = lastNamed(said, named);
    const [only] = said;
    if (speaking && said.length === 1 && only!.speaker === NARRATOR_NAME && /^\p{Ll}/u.test(line))
      only!.speaker = speaking;
    const last = said.at(-1)?.speaker ?? NARRATOR_NAME;
    speaking = last !== NARRATOR_NAME && STAYS_OPEN.test(line) ? last : null;
    return said;
  });
}
