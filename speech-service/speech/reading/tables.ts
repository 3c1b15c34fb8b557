/*
 * Gathers the tables of all languages under the first part of their code, so that "es-ES" and any
 * other Spanish code would share one. The compiler checks the keys against LanguageCode, while the
 * exported type takes any string.
 */
import type { LanguageCode } from '../languages.ts';
import { arabic } from './arabic.ts';
import { chinese } from './chinese.ts';
import { dutch } from './dutch.ts';
import { english } from './english.ts';
import { french } from './french.ts';
import { german } from './german.ts';
import { hindi } from './hindi.ts';
import { indonesian } from './indonesian.ts';
import { italian } from './italian.ts';
import { japanese } from './japanese.ts';
import { korean } from './korean.ts';
import { polish } from './polish.ts';
import { portuguese } from './portuguese.ts';
import { russian } from './russian.ts';
import { spanish } from './spanish.ts';
import { swedish } from './swedish.ts';
import { thai } from './thai.ts';
import { turkish } from './turkish.ts';
import { ukrainian } from './ukrainian.ts';
import { vietnamese } from './vietnamese.ts';
import type { Table } from './table.ts';

/**
 * Cuts at the first hyphen: "es-ES" gives "es". A code without a hyphen stays whole.
 */
type FirstPart<Code extends string> = Code extends `${infer First}-${string}` ? First : Code;

/**
 * `satisfies` rejects a key that begins no LanguageCode. Partial lets a language go without a
 * table, and looking that one up gives undefined.
 */
const byLanguage = {
  ar: arabic,
  cmn: chinese,
  de: german,
  en: english,
  es: spanish,
  fr: french,
  hi: hindi,
  id: indonesian,
  it: italian,
  ja: japanese,
  ko: korean,
  nl: dutch,
  pl: polish,
  pt: portuguese,
  ru: russian,
  sv: swedish,
  th: thai,
  tr: turkish,
  uk: ukrainian,
  vi: vietnamese,
} satisfies Partial<Record<FirstPart<LanguageCode>, Table>>;

/** By the first part of the synthesizer's code. */
export const tables: Readonly<Record<string, Table>> = byLanguage;
