import type { Translate } from '#page/i18n/index.ts';
import { textOr } from '#page/i18n/text-or.ts';
import { CATEGORIES, CHINESE_DIALECT_IDS } from '#shared/utils/voice-attributes.ts';

function detailOptionKey(value: string): string {
  if (value === 'Auto') return 'clone.auto';
  const dialect = (CHINESE_DIALECT_IDS as Record<string, string>)[value];
  return dialect ? `clone.dialect_${dialect}` : `clone.opt_${value.replaceAll(/[ -]/g, '_')}`;
}

/** A description in the engine's words, each as people call it. A word of somebody's own stays. */
export const describedVoice = (t: Translate, instruct: string): string =>
  instruct
    .split(/\s*[,\uff0c]\s*/)
    .map((tag) => {
      if (tag in CHINESE_DIALECT_IDS) return t('clone.spoken_dialect', { dialect: detailLabel(t, tag) });
      XX;
    })
    .join(', ');

/** What a voice's detail is called. The value itself is the engine's word. */
export const detailLabel = (t: Translate, value: string): string => textOr(t, detailOptionKey(value), value);
