/** How something is said after a number: always alike, or as the language counts it. */
export type Counted = string | ({ other: string } & Partial<Record<Intl.LDMLPluralRule, string>>);

export type Words = Readonly<Record<string, string>>;
export type Rule = readonly [written: RegExp, said: string | ((...found: string[]) => string)];

/** What the synthesizer misreads of a language, and how people read it aloud. The fields stand in the order of their work. */
export interface Table {
  /** A date in figures, as people write it in words. `month` counts from 0. */
  date?: (day: number, month: number, year: number) => string;
  /** What needs more than a word in the place of another one, before units and abbreviations are read. */
  first?: readonly Rule[];
  /** Of a number below zero. */
  minus?: string;
  /** Between a number and what it counts, which then has its form `many`. */
  magnitudes?: Readonly<Record<string, Counted>>;
  /** After a number. Signs of money are found before it, too. */
  units?: Readonly<Record<string, Counted>>;
  /** Before a name, such as titles. */
  beforeNames?: Words;
  beforeNumbers?: Words;
  /** Anywhere. */
  words?: Words;
  /** What depends on words that are written out by then. */
  last?: readonly Rule[];
}
