import { cueText } from '#shared/utils/cue-text.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { unrolled } from '#shared/utils/scrolling-captions.ts';
import { readEntries } from '#shared/utils/subtitles.ts';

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

/** The words of a SubRip or WebVTT file, a line for each part that blank lines separate. */
export function parseSrt(content: string | null | undefined): string {
  const { format, entries } = readEntries(content ?? '');
  const isWebvtt = format === 'vtt';
  // What is shown for no time at all is hidden there. Without a time, words are said all the same.
  const said = entries.filter(({ start, end, words }) => start !== end && words.some((line) => line.trim()));
  const shown = said.map(({ words }) => words.map((line) => spokenCueText([line], isWebvtt)).filter(Boolean));
  const heard = unrolled(shown);
  const lines: string[] = [];
  let last = -1;
  for (const [at, { part, words }] of said.entries()) {
    // Markup and readings may go over several lines.
    const text = heard === shown ? spokenCueText(words, isWebvtt) : heard[at]!.join(' ');
    if (!text) continue;
    lines.push(part === last ? `${lines.pop()} ${text}` : text);
    last = part;
  }
  return lines.join('\n');
}
