import { useTranslation } from '#page/i18n/index.ts';

/** Puts what several checks have found into one sentence. */
export function useCheckOutcome() {
  const { t } = useTranslation();
  return ({ warnings, failures }: { warnings: number; failures: number }): string => {
    if (failures > 0) return t('about.self_check_attention', { count: failures });
    return warnings > 0 ? t('about.self_check_warnings', { count: warnings }) : t('about.self_check_healthy');
  };
}
