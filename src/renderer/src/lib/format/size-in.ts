import { isolate } from './isolate.ts';

type Unit = 'B' | 'KB' | 'MB' | 'GB';

const CYRILLIC = { B: 'Б', KB: 'КБ', MB: 'МБ', GB: 'ГБ' };
/** As the texts of these languages write them. */
const UNITS: Readonly<Record<string, Readonly<Record<Unit, string>>>> = {
  ar: { B: 'بايت', KB: 'كيلوبايت', MB: 'ميغابايت', GB: 'غيغابايت' },
  fr: { B: 'o', KB: 'ko', MB: 'Mo', GB: 'Go' },
  ru: CYRILLIC,
  uk: CYRILLIC,
};

/** "2 KB", as the page's language writes the unit. */
export const sizeIn = (unit: Unit, amount: number | string): string =>
  isolate(`${amount} ${UNITS[document.documentElement.lang]?.[unit] ?? unit}`);
