import type { Translate } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';

const CODES = [
  'library_away',
  'rollback_incomplete',
  'target_away',
  'target_is_library',
  'target_not_empty',
  'nested_path',
  'insufficient_space',
  'local_only',
  'backend_not_managed',
  'authorization_expired',
  'backend_verification_failed',
] as const;

/** These stand in the way until somebody does something about the path that the host names with them. */
const WITH_PATH = /\b(unsafe_path|unsupported_entry): (.+)/s;

/** Why the data folder could not be chosen or moved: the host names the reason somewhere in its message. */
export function relocationError(t: Translate, error: unknown): string {
  const text = describeError(error);
  if (text.includes('pinned_by_environment')) return t('settings.generate_timeout_shadowed_note');
  const [, reason, path] = WITH_PATH.exec(text) ?? [];
  if (reason && path) return t(`settings.data_move_error_${reason as 'unsafe_path' | 'unsupported_entry'}`, { path });
  const code = CODES.find((code) => text.includes(code));
  return code ? t(`settings.data_move_error_${code}`) : t('settings.data_move_error');
}
