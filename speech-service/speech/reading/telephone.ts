import type { Rule } from './table.ts';

const apart = (group: string) => Array.from(group).join(' ');

/** Nobody counts telephone numbers: each of their digits is said. */
export const telephone = (numbers: RegExp, eachDigit = apart, pause = ', '): Rule => [
  numbers,
  (number) =>
    number!
      .split(/[ .-]+/)
      .map(eachDigit)
      .join(pause),
];
