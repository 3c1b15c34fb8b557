import type { TranslateAnswer } from '#shared/wire/dubbing.ts';
import { regionName } from '../languages/region-name.ts';
import type { DubTarget } from './session-fields.ts';

/** Two or three letters, and perhaps a script or region. */
export const isLanguageCode = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z]{2,3}(-[a-z\d]+)?$/i.test(value);

const NO_LANGUAGE = new Set(['', 'auto', 'und', 'unknown', 'none']);

/** The source's language for a request: as somebody has chosen it, or else as it was recognised. */
export const dubSourceLanguage = (chosen?: string | null, detected?: string | null): string | undefined =>
  [chosen, detected].map((code) => code?.trim() ?? '').find((code) => !NO_LANGUAGE.has(code.toLowerCase()));

export const DIALECTS: Readonly<Record<string, readonly string[]>> = {
  es: ['es-ES', 'es-MX', 'es-AR', 'es-CO', 'es-CL'],
  pt: ['pt-BR', 'pt-PT'],
  en: ['en-US', 'en-GB', 'en-AU', 'en-IN'],
  fr: ['fr-FR', 'fr-CA', 'fr-BE'],
  de: ['de-DE', 'de-AT', 'de-CH'],
  ar: ['ar-EG', 'ar-SA', 'ar-MA'],
  nl: ['nl-NL', 'nl-BE'],
};

const baseOf = (code: string) => code.toLowerCase().split('-')[0]!;

/** Whatever the region; one that isn't known is like no other. */
export const isSameLanguage = (one: string | undefined, other: string | undefined): boolean =>
  Boolean(one && other) && baseOf(one!) === baseOf(other!);

export const dialectOptionsFor = (code?: string | null): readonly string[] => DIALECTS[baseOf(code ?? '')] ?? [];

export const dialectMatchesLang = (dialect?: string | null, code?: string | null): boolean =>
  Boolean(dialect && code && dialect.toLowerCase().startsWith(`${baseOf(code)}-`));

/** The name of the dialect's region. */
export const dialectLabel = (dialect: string, interfaceLanguage = 'en'): string =>
  regionName(dialect.slice(dialect.indexOf('-') + 1).toUpperCase(), interfaceLanguage);

/** Without a language model the translator has more to tell than that it knows no dialects. */
export const dialectWasIgnored = (
  answer?: Pick<TranslateAnswer, 'dialect' | 'dialect_applied' | 'cinematic_skipped'> | null,
): boolean =>
  Boolean(answer?.dialect) && answer?.dialect_applied === false && answer.cinematic_skipped !== 'no-llm-configured';

/** The languages of one run, each once: the one that the lines are shown in comes first. */
export function multiLangTargets(
  label: string | null | undefined,
  code: string | null | undefined,
  selected: readonly DubTarget[] = [],
): DubTarget[] {
  const active = label && label !== 'Auto' ? [{ lang: label, code: code ?? '' }] : [];
  const targets = new Map<string, DubTarget>();
  for (const target of [...active, ...selected]) {
    if (!target.code || target.code === 'und' || targets.has(target.code)) continue;
    targets.set(target.code, { lang: target.lang || target.code.toUpperCase(), code: target.code });
  }
  return [...targets.values()];
}
