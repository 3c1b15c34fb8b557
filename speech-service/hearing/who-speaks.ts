import type { Stretch } from './detector.ts';

/** Somebody speaks, by their number; several may speak at once. */
export interface Turn extends Stretch {
  speaker: number;
}

/** Who speaks longest in a stretch, or nearest to it where nobody was heard in it. */
export function speakerIn(turns: readonly Turn[], { start, end }: Stretch): number {
  const seconds = new Map<number, number>();
  let nearest = { speaker: 0, gap: Infinity };
  for (const turn of turns) {
    const shared = Math.min(end, turn.end) - Math.max(start, turn.start);
    if (shared > 0) seconds.set(turn.speaker, (seconds.get(turn.speaker) ?? 0) + shared);
    else if (-shared < nearest.gap) nearest = { speaker: turn.speaker, gap: -shared };
  }
  const [longest] = [...seconds].toSorted(([, one], [, other]) => other - one);
  return longest?.[0] ?? nearest.speaker;
}

/** Cuts a stretch where another one begins to speak. */
export function cutAtTurns(turns: readonly Turn[], { start, end }: Stretch): Stretch[] {
  const inside = turns.filter((turn) => turn.end > start && turn.start < end);
  const places = inside.flatMap((turn, i) => {
    const before = inside[i - 1];
    return before && before.speaker !== turn.speaker ? [(Math.min(before.end, turn.end) + turn.start) / 2] : [];
  });
  const cuts = [start, ...places.filter((place) => place > start && place < end), end];
  return cuts.slice(1).map((to, i) => ({ start: cuts[i]!, end: to }));
}

/** The same speakers by numbers in the order in which they are first heard. */
export function numberInOrder(speakers: readonly number[]): number[] {
  const order = [...new Set(speakers)];
  return speakers.map((speaker) => order.indexOf(speaker));
}
