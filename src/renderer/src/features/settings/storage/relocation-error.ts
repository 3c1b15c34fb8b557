import type { Translate } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';

const CODES = [
  'rollback_incomplete',
  'target_away',
  'target_not_empty',
  'nested_path',
  'insufficient_space',
  'local_only',
  'backend_not_managed',
  'authorization_expired',
  'backend_verification_failed',
] as const;

/** Why the data folder could not be chosen or moved: the host names the reason somewhere in its message. */
export function relocationError(t: Translate, error: unknown): string {
  const text = describeError(error);
  if (text.includes('pinned_by_environment')) return t('settings.generate_timeout_shadowed_note');
  const code = CODES.find((code) => text.includes(code));
  return code ? t(`settings.data_move_error_${code}`) : t('settings.data_move_error');
}
