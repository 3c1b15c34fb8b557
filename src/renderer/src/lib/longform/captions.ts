import { cueText } from '#shared/utils/cue-text.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { unrolled } from '#shared/utils/scrolling-captions.ts';

const IS_WEBVTT = /^[\ufeff \t\n]*WEBVTT(?=[ \t\n]|$)/;
/** Times that are damaged aren't text either. Some files part them by a comma alone. */
const TIMING_LINE = /^[\w.,]*\d:[\w:.,]*\s*-->\s*[\w.,]*\d:|^(?:\d+:)?\d\d?:\d\d?\.\d+,(?:\d+:)?\d\d?:\d\d?\.\d+$/;
const NUMBER = /^\d+$/;

/** Of SubRip files only this is markup; in WebVTT everything in angle brackets is. */
const SUBRIP_MARKUP =
  /<\/?(?:[bcisu]|ruby|rt|rtc|rp)(?:\.[^\s<>.]+)*>|<(?:v|lang)(?:\.[^\s<>.]+)*[ \t][^<>\n]*>|<\/(?:v|lang)>|<font(?:\s[^<>\n]*)?>|<\/font>|<(?:\d+:)?\d\d:\d\d\.\d{3}>/gi;
const WEBVTT_MARKUP = /<[^<>\n]*>/g;

/** What a cue says, as one sentence. */
function spokenCueText(lines: readonly string[], isWebvtt: boolean): string {
  const text = cueText(lines.join('\n'), isWebvtt ? WEBVTT_MARKUP : SUBRIP_MARKUP);
  // A sound that is described would be taken for the name of who speaks next.
  return text.replace(/\[([^[\]:]*)\]/g, (brackets, words: string) => {
    const isSound = brackets === text || /^\p{Ll}/u.test(words);
    return isSound && !KNOWN_TAGS.includes(brackets.toLowerCase()) ? `(${words})` : brackets;
  });
}

/** Lines that belong together, without those around them that are blank. */
function blocksOf(content: string): string[][] {
  const blocks: string[][] = [[]];
  for (const line of content.split('\n').map((written) => written.trim()))
    if (line) blocks.at(-1)!.push(line);
    else if (blocks.at(-1)!.length) blocks.push([]);
  return blocks.filter(({ length }) => length);
}

const isTiming = (line: string | undefined): boolean => line !== undefined && TIMING_LINE.test(line);

/** What a block of a WebVTT file says, without what only players need. */
function cuesOfWebvtt(block: string[]): string[] {
  const [first = '', second] = block;
  if (/^NOTE(?=[ \t]|$)/.test(first)) return [];
  if (/^(?:STYLE|REGION)$/.test(first) && !isTiming(second)) return [];
  if (!/^WEBVTT(?=[ \t]|$)/.test(first)) return block;
  const start = block.findIndex(isTiming);
  return start < 0 ? [] : block.slice(start);
}

/** The words of a SubRip or WebVTT file, a line for each block. */
export function parseSrt(content: string | null | undefined): string {
  const text = (content ?? '').replace(/\r\n?/g, '\n');
  const isWebvtt = IS_WEBVTT.test(text);
  const blocks = blocksOf(text.replace(/^\ufeff+/, ''));
  /** Of the cue before, if it had one. */
  let number: number | null = null;
  const cuesOfBlocks = (isWebvtt ? blocks.map(cuesOfWebvtt) : blocks).map((block) => {
    const cues: string[][] = [[]];
    let pending: number | null = null;
    block.forEach((line, index) => {
      if (isTiming(line)) {
        cues.push([]);
        number = pending;
        pending = null;
        return;
      }
      const opensCue = isTiming(block[index + 1]);
      if (isWebvtt && index === 0 && opensCue) return;
      const follows = number !== null && Number(line) === number + 1;
      const isNumber =
        NUMBER.test(line) && (index === 0 ? opensCue || follows : opensCue && follows && !isTiming(block[index - 1]));
      if (!isNumber) cues.at(-1)!.push(line);
      // A cue may have lost its times.
      else if (opensCue) pending = Number(line);
      else number = Number(line);
    });
    return cues.filter(({ length }) => length);
  });
  const cues = cuesOfBlocks.flat();
  const shown = cues.map((lines) => lines.map((line) => spokenCueText([line], isWebvtt)).filter(Boolean));
  const heard = unrolled(shown);
  // Markup and readings may go over several lines.
  const texts =
    heard === shown ? cues.map((lines) => spokenCueText(lines, isWebvtt)) : heard.map((lines) => lines.join(' '));
  let from = 0;
  const spoken = cuesOfBlocks.map(({ length }) =>
    texts
      .slice(from, (from += length))
      .filter(Boolean)
      .join(' '),
  );
  return spoken.filter(Boolean).join('\n');
}
