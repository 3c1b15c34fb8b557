import type { Translate } from '#page/i18n/index.ts';
import { textOr } from '#page/i18n/text-or.ts';
import { CATEGORIES, CHINESE_DIALECT_IDS } from '#shared/utils/voice-attributes.ts';

function detailOptionKey(value: string): string {
  if (value === 'Auto') return 'clone.auto';
  const dialect = (CHINESE_DIALECT_IDS as Record<string, string>)[value];
  return dialect ? `clone.dialect_${dialect}` : `clone.opt_${value.replaceAll(/[ -]/g, '_')}`;
}

/** A description in the engine's words, with accents and dialects as people write them. */
export const describedVoice = (t: Translate, instruct: string): string =>
  instruct
    .split(/\s*[,\uff0c]\s*/)
    .map((tag) => {
      if (tag in CHINESE_DIALECT_IDS) return t('clone.spoken_dialect', { dialect: detailLabel(t, tag) });
      const accent = (CATEGORIES.EnglishAccent as readonly string[]).includes(tag.toLowerCase());
      return accent ? t('clone.spoken_accent', { accent: detailLabel(t, tag.toLowerCase()) }) : tag;
    })
    .join(', ');

/** What a voice's detail is called. The value itself is the engine's word. */
export const detailLabel = (t: Translate, value: string): string => textOr(t, detailOptionKey(value), value);
