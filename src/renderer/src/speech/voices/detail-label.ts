import type { Translate } from '#page/i18n/index.ts';
import { textOr } from '#page/i18n/text-or.ts';
import { CHINESE_DIALECT_IDS } from '#shared/utils/voice-attributes.ts';

function detailOptionKey(value: string): string {
  if (value === 'Auto') return 'clone.auto';
  const dialect = (CHINESE_DIALECT_IDS as Record<string, string>)[value];
  return dialect ? `clone.dialect_${dialect}` : `clone.opt_${value.replaceAll(/[ -]/g, '_')}`;
}

/** What a voice's detail is called. The value itself is the engine's word. */
export const detailLabel = (t: Translate, value: string): string => textOr(t, detailOptionKey(value), value);
