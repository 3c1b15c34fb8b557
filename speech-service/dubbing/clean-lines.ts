import type { DubSegment } from '#shared/wire/dub-line.ts';

/** Two people may speak at once, but one line never says twice what another says. */
const FRAGMENT_S = 0.7;
const BREATH_S = 0.4;
const LONGEST_S = 8;
/** A line that has any of these was worked on: it stays a line of its own. */
const WORKED_ON = ['translations', 'merge_parts', 'instruct', 'direction', 'target_lang', 'speed'];

const isEnded = (text: string) => /[.!?…。！？]["'”’»)]*$/.test(text);

/** Joins fragments to the lines they belong to, drops repeated ones and ends lines where the next begin. */
export function cleanLines(lines: readonly DubSegment[]): DubSegment[] {
  const clean: DubSegment[] = [];
  for (const original of lines.toSorted((one, other) => one.start - other.start)) {
    const line = tidy(original);
    const last = clean.at(-1);
    if (!last) {
      clean.push(line);
      continue;
    }
    const overlaps = line.start < last.end;
    if (overlaps && line.text && line.text === last.text && line.speaker_id === last.speaker_id) {
      clean[clean.length - 1] = { ...last, end: Math.max(last.end, line.end) };
      continue;
    }
    if (belongsTo(last, line)) {
      clean[clean.length - 1] = join(last, line);
      continue;
    }
    if (overlaps && line.speaker_id === last.speaker_id && line.start > last.start)
      clean[clean.length - 1] = { ...last, end: line.start };
    clean.push(line);
  }
  return clean;
}

const tidyText = (text: string) => text.replace(/\s+/g, ' ').trim();

function tidy(line: DubSegment): DubSegment {
  const text = tidyText(line.text);
  const original = line.text_original && tidyText(line.text_original);
  if (text === line.text && original === line.text_original) return line;
  return { ...line, text, ...(original && { text_original: original }) };
}

function belongsTo(last: DubSegment, line: DubSegment) {
  const isFragment = [last, line].some(({ start, end }) => end - start < FRAGMENT_S);
  return (
    isFragment &&
    last.speaker_id === line.speaker_id &&
    last.profile_id === line.profile_id &&
    Boolean(last.text) === Boolean(line.text) &&
    !isEnded(last.text) &&
    line.start - last.end < BREATH_S &&
    line.end - last.start <= LONGEST_S &&
    ![last, line].some((one) => WORKED_ON.some((field) => one[field] !== undefined && one[field] !== null))
  );
}

function join(last: DubSegment, { end, text, text_original: original = text }: DubSegment): DubSegment {
  const { cue_source_id: _, webvtt_source: __, srt_source: ___, ...rest } = last;
  return {
    ...rest,
    end: Math.max(last.end, end),
    text: `${last.text} ${text}`.trim(),
    text_original: `${last.text_original ?? last.text} ${original}`.trim(),
  } as DubSegment;
}
