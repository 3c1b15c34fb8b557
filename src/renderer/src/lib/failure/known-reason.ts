/*
 * Turns a failure into a sentence in the language of the page. `tellError` looks for a structured
 * reason on the error and hands it to `tellReason`, which picks a text key by the reason's kind
 * and fills in its values. An error without a reason goes through `plainWords` instead, with a
 * callback that translates what it recognises. On both ways the wording that came with the failure
 * is the default, for when the page has no text under the key.
 */
import { reasonOf } from '#shared/utils/known-failure.ts';
import { plainWords } from '#shared/utils/plain-words.ts';
import type { Reason } from '#shared/wire/reason.ts';
import { tr, type TextKey } from '#page/i18n/index.ts';
import { formatShortcut } from '../dictation/shortcut-text.ts';

type Kind = Reason['kind'];

/** Several reasons may say the same, and some use the text of a page. All others have their own under `reason`. */
const SHARED = {
  authorization_expired: 'settings.data_move_error_authorization_expired',
  backend_not_managed: 'settings.data_move_error_backend_not_managed',
  backend_silent: 'tts_errors.backend_unreachable',
  backend_verification_failed: 'settings.data_move_error_backend_verification_failed',
  data_not_away: 'settings.data_move_error',
  folder_closed: 'backend.setup_access',
  identity_unavailable: 'settings.data_move_error',
  insufficient_space: 'settings.data_move_error_insufficient_space',
  invalid_authorization: 'settings.data_move_error',
  invalid_source: 'settings.data_move_error',
  library_away: 'settings.data_move_error_library_away',
  nested_path: 'settings.data_move_error_nested_path',
  no_cleanup_targets: 'settings.uninstall_unrecognised',
  pinned_by_environment: 'settings.generate_timeout_shadowed_note',
  python_confirmation_expired: 'reason.python_unchecked',
  python_repair_changed: 'reason.python_unchecked',
  python_repair_expired: 'reason.python_unchecked',
  python_runtime_not_validated: 'reason.python_unchecked',
  python_selection_expired: 'reason.python_unchecked',
  python_undiscovered: 'settings.python_runtime_search_again',
  reset_folders_changed: 'settings.reset_folders_changed',
  rollback_incomplete: 'settings.data_move_error_rollback_incomplete',
  runtime_location_denied: 'backend.setup_access',
  runtime_location_occupied: 'backend.folder_occupied',
  runtime_location_unavailable: 'reason.maintenance_busy',
  runtime_region_unavailable: 'reason.maintenance_busy',
  source_changed: 'settings.data_move_error',
  target_away: 'settings.data_move_error_target_away',
  target_changed: 'settings.data_move_error',
  target_is_library: 'settings.data_move_error_target_is_library',
  target_not_empty: 'settings.data_move_error_target_not_empty',
  unsafe_path: 'settings.data_move_error_unsafe_path',
  unsafe_uninstall_target: 'settings.uninstall_unrecognised',
  unsupported_entry: 'settings.data_move_error_unsupported_entry',
  unusable_answer: 'tts_errors.unusable_answer',
  verification_failed: 'settings.data_move_error',
} as const satisfies Partial<Record<Kind, TextKey>>;

/**
 * The type guard lets `keyOf` index `SHARED` without a cast, and leaves it the other kinds for the
 * `reason.` prefix.
 */
const isShared = (kind: Kind): kind is keyof typeof SHARED => kind in SHARED;
/**
 * So `nested_path` gives `settings.data_move_error_nested_path`, while a kind that isn't in
 * `SHARED` needs a text named exactly after it under `reason`.
 */
const keyOf = (kind: Kind): TextKey => (isShared(kind) ? SHARED[kind] : `reason.${kind}`);

/** What the host tells of a failure, in the language of the page where it says the reason. */
export function tellReason(message: string, reason: Reason | undefined): string {
  if (!reason) return message;
  // This is false for a reason without a shortcut, and spreading false below adds nothing.
  const shown = 'shortcut' in reason && { shortcut: formatShortcut(reason.shortcut) };
  // The order of the spreads matters: the reason's own fields fill the placeholders, and `shown`
  // comes last so that the formatted shortcut replaces the raw one.
  return tr(keyOf(reason.kind), { defaultValue: message, ...reason, ...shown });
}

/** The same of an error, which may also be the system's. */
export function tellError(error: unknown): string {
  // A reason goes first, since its kind picks the text directly; `plainWords` gets only what has
  // none.
  const reason = reasonOf(error);
  if (reason) return tellReason((error as Error).message, reason);
  return plainWords(error, (english, values, name) => tr(`reason.${name}`, { defaultValue: english, ...values }));
}
