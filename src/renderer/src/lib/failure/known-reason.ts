import { reasonOf } from '#shared/utils/known-failure.ts';
import { plainWords } from '#shared/utils/plain-words.ts';
import type { Reason } from '#shared/wire/reason.ts';
import { tr, type TextKey } from '#page/i18n/index.ts';
import { formatShortcut } from '../dictation/shortcut-text.ts';

function keyOf(kind: Reason['kind']): TextKey {
  if (kind === 'folder_closed') return 'backend.setup_access';
  return kind === 'unusable_answer' ? 'tts_errors.unusable_answer' : `reason.${kind}`;
}

/** What the host tells of a failure, in the language of the page where it says the reason. */
export function tellReason(message: string, reason: Reason | undefined): string {
  if (!reason) return message;
  const shown = 'shortcut' in reason && { shortcut: formatShortcut(reason.shortcut) };
  return tr(keyOf(reason.kind), { defaultValue: message, ...reason, ...shown });
}

/** The same of an error, which may also be the system's. */
export function tellError(error: unknown): string {
  const reason = reasonOf(error);
  if (reason) return tellReason((error as Error).message, reason);
  return plainWords(error, (english, values, name) => tr(`reason.${name}`, { defaultValue: english, ...values }));
}
