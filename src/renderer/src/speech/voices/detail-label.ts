import { joinFactsInLines } from '#page/i18n/joined.ts';
import type { Translate } from '#page/i18n/index.ts';
import { textOr } from '#page/i18n/text-or.ts';
import { CATEGORIES, CHINESE_DIALECT_IDS } from '#shared/utils/voice-attributes.ts';

function detailOptionKey(value: string): string {
  if (value === 'Auto') return 'clone.auto';
  const dialect = (CHINESE_DIALECT_IDS as Record<string, string>)[value];
  return dialect ? `clone.dialect_${dialect}` : `clone.opt_${value.replaceAll(/[ -]/g, '_')}`;
}

/** What a voice's detail is called. The value itself is the engine's word. */
export const detailLabel = (t: Translate, value: string): string => textOr(t, detailOptionKey(value), value);

const isOne = (of: readonly string[], value: string) => of.includes(value);

/** The same where nothing beside it says what it is a detail of. */
export function describedDetail(t: Translate, tag: string): string {
  if (tag in CHINESE_DIALECT_IDS) return t('clone.spoken_dialect', { dialect: detailLabel(t, tag) });
  const value = tag.toLowerCase();
  const label = detailLabel(t, value);
  if (isOne(CATEGORIES.EnglishAccent, value)) return t('clone.spoken_accent', { accent: label });
  if (isOne(CATEGORIES.Pitch, value)) return t('clone.spoken_pitch', { pitch: label });
  // Words of somebody's own stay as they were written.
  return label === value ? tag : label;
}

/** A description in the engine's words, as people write them. */
export const describedVoice = (t: Translate, instruct: string): string =>
  joinFactsInLines(instruct.split(/\s*[,\uff0c]\s*/).map((tag) => describedDetail(t, tag)));
