/*
 * Turns captions into the text of an SRT, WebVTT or ASS file. Each writer first drops captions
 * without words, then formats the times with one shared clock and breaks the words into rows. SRT
 * and WebVTT take over an imported cue's own source if it has the same format and no original is
 * shown beside it, while ASS is built from the text alone.
 */
import { escapeText } from 'entities/escape';
import type { KeptCue } from './cue-lines.ts';

/** A line as it is to be read. */
export interface Caption {
  start: number;
  end: number;
  text: string;
  /** What was said in the film, where both are shown. */
  original?: string | undefined;
  /** As it was imported, if its words are still the same. */
  cue?: KeptCue | undefined;
}

/** As much fits on a screen and is read at a glance. */
export const ROW = 42;

/** In two rows of about the same length, if it is too long for one. */
function wrap(text: string): string {
  const plain = text.replace(/\s+/g, ' ').trim();
  if (plain.length <= ROW) return plain;
  // A text of 90 characters gets 3 rows, with about 30 wanted in each.
  const rows = Math.ceil(plain.length / ROW);
  const wanted = plain.length / rows;
  const lines = [''];
  for (const word of plain.split(' ')) {
    const last = lines.at(-1)!;
    // A word moves to a new row once more than half of it would stand beyond the wanted length.
    // The last row takes all that is left, and an empty row takes any word, however long.
    if (last && last.length + word.length / 2 > wanted && lines.length < rows) lines.push(word);
    else lines[lines.length - 1] = last ? `${last} ${word}` : word;
  }
  return lines.join('\n');
}

function clock(seconds: number, mark: string, digits = 3) {
  const unit = 10 ** digits;
  // Rounding comes before the split into parts, so that 59.9996 seconds become 00:01:00,000 and
  // the thousandths never reach 1000. Times below zero count as zero.
  const whole = Math.round(Math.max(0, seconds) * unit);
  const part = (value: number, length = 2) => String(Math.floor(value)).padStart(length, '0');
  const full = Math.floor(whole / unit);
  const time = [part(full / 3600), part((full / 60) % 60), part(full % 60)].join(':');
  return `${time}${mark}${part(whole % unit, digits)}`;
}

const bothOf = (caption: Caption, shape: (text: string) => string) =>
  [caption.text, caption.original].flatMap((text) => (text?.trim() ? [shape(text)] : [])).join('\n');

const spoken = (captions: readonly Caption[]) => captions.filter(({ text }) => text.trim());

export const writeSrt = (captions: readonly Caption[]): string =>
  spoken(captions)
    .map((caption, at) => {
      const { start, end, cue, original } = caption;
      // In words that are written anew an arrow would look like the line of times, so it is
      // replaced.
      const words = cue?.format === 'srt' && !original ? cue.source : bothOf(caption, wrap).replaceAll('-->', '→');
      return `${at + 1}\n${clock(start, ',')} --> ${clock(end, ',')}\n${words}\n`;
    })
    .join('\n');

/**
 * Escaped after wrapping, so that a long entity counts as the one character it shows.
 */
const escapeVtt = (text: string) => escapeText(wrap(text));

export const writeVtt = (captions: readonly Caption[]): string =>
  `WEBVTT\n\n${spoken(captions)
    .map((caption) => {
      const { start, end, cue, original } = caption;
      const kept = cue?.format === 'vtt' && !original ? cue : undefined;
      const settings = kept?.settings ? ` ${kept.settings}` : '';
      return `${clock(start, '.')} --> ${clock(end, '.')}${settings}\n${kept?.source ?? bothOf(caption, escapeVtt)}\n`;
    })
    .join('\n')}`;

const ASS_HEAD = `[Script Info]
ScriptType: v4.00+
WrapStyle: 0
ScaledBorderAndShadow: yes
PlayResX: 1280
PlayResY: 720

[V4+ Styles]
Format: Name, Fontname, Fontsize, PrimaryColour, SecondaryColour, OutlineColour, BackColour, Bold, Italic, Underline, StrikeOut, ScaleX, ScaleY, Spacing, Angle, BorderStyle, Outline, Shadow, Alignment, MarginL, MarginR, MarginV, Encoding
Style: Default,Sans,46,&H00FFFFFF,&H0040C8FF,&H00101010,&H80000000,0,0,0,0,100,100,0,0,1,2.5,1,2,60,60,40,1

[Events]
Format: Layer, Start, End, Style, Name, MarginL, MarginR, MarginV, Effect, Text
`;

/** Braces and backslashes are orders to the player. */
const escapeAss = (text: string) => text.replaceAll('\\', '⧵').replaceAll('{', '(').replaceAll('}', ')');
/**
 * The row breaks are put in last, or their own backslash would be replaced too.
 */
const rowsOf = (text: string) => escapeAss(wrap(text)).replaceAll('\n', String.raw`\N`);

/** Words light up one after the other, each for as long as it takes among the others. */
function sing({ text, start, end }: Caption) {
  // Splits behind each space or row break, which stays with the word before it and counts among
  // its letters.
  const words = wrap(text).split(/(?<=\s)/);
  const letters = words.reduce((sum, word) => sum + word.length, 0);
  let done = 0;
  let sung = 0;
  return words
    .map((word) => {
      done += word.length;
      // Rounds the running total, not each word, so that the lengths add up to the whole line:
      // "Good night" in 1.01 seconds gives 51 and 50 hundredths.
      const until = Math.round(((end - start) * 100 * done) / letters);
      const length = until - sung;
      sung = until;
      return `{\\k${length}}${escapeAss(word).replaceAll('\n', String.raw`\N`)}`;
    })
    .join('');
}

export function writeAss(captions: readonly Caption[], { karaoke }: { karaoke: boolean }): string {
  const events = spoken(captions).map((caption) => {
    const { start, end, text, original } = caption;
    // ASS has hundredths and a single digit for the hour, so the first zero is cut off.
    const times = [start, end].map((second) => clock(second, '.', 2).slice(1)).join(',');
    const below = original?.trim() ? String.raw`\N{\fs32}${rowsOf(original)}` : '';
    return `Dialogue: 0,${times},Default,,0,0,0,,${karaoke && !below ? sing(caption) : rowsOf(text)}${below}`;
  });
  return `${ASS_HEAD}${events.join('\n')}\n`;
}
