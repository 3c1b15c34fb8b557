import type { Translate } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';

/** What a person can do about it, where the host only gives a word for the reason. */
export function maintenanceError(t: Translate, error: unknown): string {
  const text = describeError(error);
  return text.includes('backend_not_managed') ? t('settings.data_move_error_backend_not_managed') : text;
}
