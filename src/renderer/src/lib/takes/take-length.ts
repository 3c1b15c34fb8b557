import { cloneSettingsStore, patchCloneSettings, type CloneSettings } from '../clone-settings.ts';

const PIECE = 3;

/** How often each run of three characters occurs, which tells texts apart in every script. */
function piecesOf(text: string): Map<string, number> {
  const letters = ` ${text.trim().replace(/\s+/g, ' ')} `;
  const pieces = new Map<string, number>();
  for (let at = 0; at + PIECE <= letters.length; at++) {
    const piece = letters.slice(at, at + PIECE);
    pieces.set(piece, (pieces.get(piece) ?? 0) + 1);
  }
  return pieces;
}

const sum = (counts: Iterable<number>) => [...counts].reduce((total, count) => total + count, 0);

/** Words may have been corrected, left out or added. */
function isMostly(before: string, now: string): boolean {
  if (before === now) return true;
  const [old, current] = [piecesOf(before), piecesOf(now)];
  const kept = sum([...old].map(([piece, count]) => Math.min(count, current.get(piece) ?? 0)));
  return kept > 0 && kept * 2 >= Math.max(sum(old.values()), sum(current.values()));
}

/** The length that was set for a text, as it was typed. Any other text takes as long as its words do. */
export function lengthFor(
  { duration, durationText }: Pick<CloneSettings, 'duration' | 'durationText'>,
  text: string,
): string {
  if (!duration || durationText === null) return '';
  return !durationText.trim() || isMostly(durationText, text) ? duration : '';
}

export const setLengthFor = (text: string, duration: string): void =>
  patchCloneSettings({ duration, durationText: text });

/** A length that was set before there were any words belongs to the first ones that it is spoken with. */
export function settleLength(text: string): void {
  const { duration, durationText } = cloneSettingsStore.getState();
  if (duration && durationText !== null && !durationText.trim()) setLengthFor(text, duration);
}
