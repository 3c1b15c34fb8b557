import { figure } from './figure.ts';

/** "14%" for 14; where the sign stands, and whether behind a blank, is up to the page's language. */
export const inPercent = (value: number): string => figure(Math.round(value) / 100, 0, { style: 'percent' });
