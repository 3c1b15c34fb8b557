import { useState } from 'react';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { toast } from '#page/lib/toast.ts';
import type { ResetScope, ResetScopeEntry } from '#shared/wire/maintenance.ts';
import { maintenanceError } from './maintenance-error.ts';
import { RemovedList } from './removed-list.tsx';
import { keepResetOutcome } from './reset-outcome.tsx';
import { isDiskScope, selectedBytes } from './reset-plan.ts';
import { runReset } from './run-reset.ts';
import { isSameWord, TypedWord } from './typed-word.tsx';
import { WorkDialog } from './work-dialog.tsx';

interface ResetDialogProps {
  entries: readonly ResetScopeEntry[];
  selected: readonly ResetScope[];
  onClose: () => void;
  reload: () => void;
}

export function ResetDialog({ entries, selected, onClose, reload }: ResetDialogProps) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const [busy, setBusy] = useState(false);
  const word = t('settings.reset_confirm_word');
  const losesWork = selected.includes('content');
  const onDisk = selected.some(isDiskScope);
  const entryOf = (scope: ResetScope) => entries.find(({ key }) => key === scope);

  async function reset() {
    setBusy(true);
    try {
      keepResetOutcome({ left: await runReset(selected), restarted: onDisk });
      reload();
    } catch (error) {
      toast.error(t('settings.reset_failed', { message: maintenanceError(t, error) }));
      setBusy(false);
    }
  }

  return (
    <WorkDialog
      open
      busy={busy}
      onClose={onClose}
      title={t('settings.reset_confirm_title')}
      description={t(losesWork ? 'settings.reset_irreversible' : 'settings.reset_restart_note')}
      confirmLabel={
        onDisk
          ? t('settings.reset_confirm_restart', { size: fmtBytes(selectedBytes(entries, selected)) })
          : t('settings.reset_confirm')
      }
      destructive
      disabled={losesWork && !isSameWord(typed, word)}
      onConfirm={() => void reset()}
    >
      <RemovedList
        entries={selected.map((scope) => ({
          key: scope,
          label: t(`settings.reset_scope_${scope}`),
          bytes: isDiskScope(scope) ? (entryOf(scope)?.size_bytes ?? 0) : undefined,
        }))}
      />
      {selected.includes('models') && entryOf('models')?.shared && (
        <Callout tone="error" title={t('settings.reset_models_shared_warning')} />
      )}
      {losesWork && (
        <TypedWord
          prompt={t('settings.reset_type_to_confirm', { word })}
          value={typed}
          disabled={busy}
          onChange={setTyped}
        />
      )}
    </WorkDialog>
  );
}
