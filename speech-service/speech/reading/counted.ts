interface Neighbours {
  /** What a number names instead of counting anything, such as a chapter before it. */
  named: string;
  /** What follows a number without being counted by it. */
  others: string;
}

/** Finds numbers that count a noun, which is the second thing found. Those of four figures may be years. */
export const countingNumbers = (numbers: string, { named, others }: Neighbours): RegExp =>
  new RegExp(
    String.raw`(?<![\p{L}\d.,:/–-]|(?<!\p{L})(?:${named})\s)(?!\d{4})(${numbers})(?=\s(?!(?:${others})(?!\p{L}))(\p{L}{2,}))`,
    'giu',
  );
