/*
 * Makes new lists of lines from old ones and leaves the given lists and lines unchanged. Lines
 * that an edit doesn't touch stay the same objects. Splitting and joining also tell which line the
 * edit leads to.
 */
import { speakerOf } from '#page/lib/longform/cast.ts';
import type { StoryTrack } from '#page/lib/longform/draft.ts';

type Lines = readonly StoryTrack[];

/**
 * The id and text stand after the spread, so a whole line can be passed as the model, as splitLine
 * does, without its id being used twice.
 */
export const newLine = (text: string, spoken: Partial<Omit<StoryTrack, 'id' | 'text'>> = {}): StoryTrack => ({
  character: '',
  profileId: null,
  ...spoken,
  id: crypto.randomUUID(),
  text,
});

export const patchLine = (lines: Lines, id: string, patch: Partial<StoryTrack>): StoryTrack[] =>
  lines.map((line) => (line.id === id ? { ...line, ...patch } : line));

export const removeLine = (lines: Lines, id: string): StoryTrack[] => lines.filter((line) => line.id !== id);

/** What stands after the caret becomes a line of its own, spoken alike. What was selected goes. */
export function splitLine(
  lines: Lines,
  id: string,
  start: number,
  end: number,
): { lines: StoryTrack[]; added: string } {
  const at = lines.findIndex((line) => line.id === id);
  const line = lines[at]!;
  // With the caret at 5 in 'Hello there', 'Hello' stays and 'there' moves on. The blanks at the
  // cut go.
  const added = newLine(line.text.slice(end).trimStart(), line);
  return {
    lines: lines.toSpliced(at, 1, { ...line, text: line.text.slice(0, start).trimEnd() }, added),
    added: added.id,
  };
}

const isSpokenAlike = (one: StoryTrack, other: StoryTrack) =>
  speakerOf(one) === speakerOf(other) && one.profileId === other.profileId && (one.speed ?? 0) === (other.speed ?? 0);

/** The line continues the one above it. Null where words would change their speaker. */
export function joinLines(lines: Lines, id: string): { lines: StoryTrack[]; into: string; caret: number } | null {
  const at = lines.findIndex((line) => line.id === id);
  const [above, line] = [lines[at - 1], lines[at]];
  // The first line has nothing above it and gives null. An empty line on either side has no words
  // that could change their speaker, so it joins whatever its speaker is.
  if (!above || !line || (line.text && above.text && !isSpokenAlike(above, line))) return null;
  const words = above.text && line.text ? `${above.text.trimEnd()} ` : above.text;
  // An empty line above takes over the speaker and settings of the line below but keeps its own
  // id. Joining 'One' and 'two' gives 'One two' with the caret at 4, where the second text begins.
  const joined = { ...(above.text || !line.text ? above : line), id: above.id, text: words + line.text };
  return { lines: lines.toSpliced(at - 1, 2, joined), into: above.id, caret: words.length };
}

/** The line changes places with its neighbour. */
export function moveLine(lines: Lines, id: string, direction: -1 | 1): StoryTrack[] {
  const at = lines.findIndex((line) => line.id === id);
  // The upper of the two places, whichever way the line goes. The line must have a neighbour on
  // that side, as nothing here checks it.
  const first = Math.min(at, at + direction);
  return lines.toSpliced(first, 2, lines[first + 1]!, lines[first]!);
}
