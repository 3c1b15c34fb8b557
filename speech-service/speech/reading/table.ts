/** How something is said after a number: always alike, or as the language counts it. */
export type Counted = string | ({ other: string } & Partial<Record<Intl.LDMLPluralRule, string>>);

export type Words = Readonly<Record<string, string>>;
/** Words that are said as they stand: a table has them only for what belongs to them, such as a sign of money. */
export const asWritten = (words: string): Words => Object.fromEntries(words.split(' ').map((word) => [word, word]));

export type Rule = readonly [written: RegExp, said: string | ((...found: string[]) => string)];

/** What the synthesizer misreads of a language, and how people read it aloud. The fields stand in the order of their work. */
export interface Table {
  /** The words that open a sentence, as a pattern, where a capital alone doesn't tell. */
  openers?: string;
  /** Between two factors, with the blanks that belong around it. */
  times?: string;
  /** A date in figures, as people write it in words. `month` counts from 0. */
  date?: (day: number, month: number, year: number) => string;
  /** What is said behind the year of a date in figures, and how people shorten it. */
  yearWord?: readonly [word: string, short: string];
  /** Whether 3/4/2027 is in March. */
  monthFirst?: boolean;
  /**
   * What needs more than a word in the place of another one, before units and abbreviations are read. `END` stands behind the
   * full stop of a word that may end its sentence: what leaves it there keeps the sentence's end.
   */
  first?: readonly Rule[];
  /** Whether the voice itself reads "2½". */
  readsFractions?: boolean;
  /** Between a number and a part that no decimal stands for, such as 3⅓. */
  andPart?: string;
  /** Behind a number with a raised one, such as 10³. */
  power?: (raised: string) => string;
  /** What follows the number of a full hour, of which the noughts aren't said. Without it they are. */
  fullHour?: string;
  /** Before a number below zero. */
  minus?: string;
  /** Between a number and what it counts, also as whole words where a sign of money stands before them. */
  thousands?: Readonly<Record<string, Counted>>;
  /** The same for larger ones. */
  millions?: Readonly<Record<string, Counted>>;
  /** After a number. Signs of money are found before it, too. */
  units?: Readonly<Record<string, Counted>>;
  /** The hundredths of money, by its unit, and what joins both. */
  cents?: Readonly<Record<string, Counted>>;
  and?: string;
  /** Anywhere but at the end of a sentence, such as "e.g.". */
  leading?: Words;
  /** Before a name, such as titles; some are said as the name asks for. */
  beforeNames?: Readonly<Record<string, string | ((name: string) => string)>>;
  beforeNumbers?: Words;
  /** Anywhere. */
  words?: Words;
  /** What depends on words that are written out by then. */
  last?: readonly Rule[];
}
