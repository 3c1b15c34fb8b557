/*
 * Turns the selected scopes into a removal question and runs the reset once it is confirmed. The
 * scan entries supply sizes and the shared mark, while the selection decides on wording, warning
 * and whether a word must be typed. The outcome is stored before the page reloads, since the next
 * page is the one that tells it.
 */
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import type { ResetScope, ResetScopeEntry } from '#shared/wire/maintenance.ts';
import { RemovalDialog } from './removal-dialog.tsx';
import { keepResetOutcome } from './reset-outcome.tsx';
import { isDiskScope, selectedBytes } from './reset-plan.ts';
import { runReset } from './run-reset.ts';

/** In bytes. Less reads as nothing. */
const LEAST_TOLD = 1024;

interface ResetDialogProps {
  entries: readonly ResetScopeEntry[];
  selected: readonly ResetScope[];
  onClose: () => void;
  reload: () => void;
}

export function ResetDialog({ entries, selected, onClose, reload }: ResetDialogProps) {
  const { t } = useTranslation();
  const word = t('settings.reset_confirm_word');
  // Only the content asks for the typed word; every other selection needs just the button.
  const losesWork = selected.includes('content');
  const onDisk = selected.some(isDiskScope);
  // Counts only what exists on the disk. A sum of 1023 bytes gets the plain label, 1024 the one
  // with the size.
  const freed = selectedBytes(entries, selected);
  const entryOf = (scope: ResetScope) => entries.find(({ key }) => key === scope);
  return (
    <RemovalDialog
      title={t('settings.reset_confirm_title')}
      description={t(losesWork ? 'settings.reset_irreversible' : 'settings.reset_restart_note')}
      entries={selected.map((scope) => ({
        key: scope,
        label: t(`settings.reset_scope_${scope}`),
        bytes: isDiskScope(scope) ? (entryOf(scope)?.size_bytes ?? 0) : undefined,
      }))}
      warning={selected.includes('models') && entryOf('models')?.shared && t('settings.reset_models_shared_warning')}
      word={losesWork ? { text: word, prompt: t('settings.reset_type_to_confirm', { word }) } : undefined}
      confirmLabel={
        freed >= LEAST_TOLD
          ? t('settings.reset_confirm_restart', { size: fmtBytes(freed) })
          : t('settings.reset_confirm')
      }
      onConfirm={async () => {
        try {
          // Must come before the reload, which wipes the state of this page.
          keepResetOutcome({ left: await runReset(selected), restarted: onDisk });
        } catch (error) {
          // The list may be what is wrong.
          void queryClient.invalidateQueries({ queryKey: queryKeys.resetScan });
          // Thrown on so that the removal dialog can show the message and be used again; the
          // reload below is then not reached.
          throw error;
        }
        reload();
      }}
      failed={(message) => t('settings.reset_failed', { message })}
      onClose={onClose}
    />
  );
}
