/** A stretch of a film whose picture is slowed down, by so many times. */
export interface Slowed {
  start: number;
  end: number;
  stretch: number;
}

/** The time of a film in which some stretches last longer than they did. */
export class StretchedTime {
  /** In order, and none within another. */
  readonly slowed: readonly Slowed[];

  constructor(slowed: readonly Slowed[]) {
    let last = 0;
    this.slowed = slowed
      .filter(({ start, end, stretch }) => stretch > 1.01 && end > start)
      .toSorted((one, other) => one.start - other.start)
      .flatMap((one) => {
        const start = Math.max(one.start, last);
        if (start >= one.end) return [];
        last = one.end;
        return [{ ...one, start }];
      });
  }

  get isPlain() {
    return this.slowed.length === 0;
  }

  /** When a moment of the film comes now. */
  at(second: number): number {
    let later = 0;
    for (const { start, end, stretch } of this.slowed) {
      if (start >= second) break;
      later += (Math.min(end, second) - start) * (stretch - 1);
    }
    return second + later;
  }

  /** Every part of the film from one place to another, with its pace and when it comes. */
  parts(seconds: number): { start: number; end: number; stretch: number; at: number }[] {
    const parts: { start: number; end: number; stretch: number; at: number }[] = [];
    let place = 0;
    const add = (end: number, stretch: number) => {
      if (end > place) parts.push({ start: place, end, stretch, at: this.at(place) });
      place = Math.max(place, end);
    };
    for (const { start, end, stretch } of this.slowed) {
      add(Math.min(start, seconds), 1);
      add(Math.min(end, seconds), stretch);
    }
    add(seconds, 1);
    return parts;
  }
}
