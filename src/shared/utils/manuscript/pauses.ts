/*
 * Cuts a text at its pause marks and gives each piece the milliseconds of silence that follow it.
 */
import { cutAt, PAUSE_TOKEN } from './tokens.ts';

const STANDARD_MS = 350;
const LONGEST_MS = 10_000;

export function roundHalfToEven(value: number): number {
  const whole = Math.floor(value);
  const fraction = value - whole;
  // A tie goes to the even neighbour: 2.5 becomes 2, 3.5 becomes 4.
  if (fraction === 0.5) return whole % 2 === 0 ? whole : whole + 1;
  return fraction < 0.5 ? whole : whole + 1;
}

function lengthOf([, amount, unit]: RegExpExecArray): number {
  if (amount === undefined) return STANDARD_MS;
  // Without the unit s the amount counts as milliseconds; 12 s makes 12000, which is then cut to
  // 10000.
  const milliseconds = Number(amount) * (unit?.toLowerCase() === 's' ? 1000 : 1);
  return Math.min(roundHalfToEven(milliseconds), LONGEST_MS);
}

export interface PausedText {
  text: string;
  /** Milliseconds of silence after the text. */
  pause: number;
}

/** Pauses that follow each other directly are one. */
export function parsePauseMarkers(text: string): PausedText[] {
  const pieces: PausedText[] = [];
  for (const [before, token] of cutAt(text, PAUSE_TOKEN)) {
    const pause = token ? lengthOf(token) : 0;
    const last = pieces.at(-1);
    // Only the first piece may be empty, so a pause that opens the text is kept.
    if (before || !last) pieces.push({ text: before, pause });
    else last.pause = Math.min(last.pause + pause, LONGEST_MS);
  }
  return pieces;
}
