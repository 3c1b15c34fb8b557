/*
 * Suggests updating the application before the backend is set up. It turns the update state into a
 * title and, if there is one, shows it with the single action that primaryUpdateAction picks for
 * that state. Without a state, a version or a status worth telling, nothing is shown.
 */
import { ArrowUpCircle } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { primaryUpdateAction, runUpdateAction, updateErrorTitleKey } from '#page/lib/updates/update-actions.ts';
import { useUpdateState } from '#page/lib/updates/use-update-state.ts';
import type { UpdateState } from '#shared/wire/updates.ts';

/**
 * Looked up by the result of primaryUpdateAction, so each action it can return needs a label here.
 */
const ACTION_LABELS = {
  download: 'update.download',
  install: 'update.restart',
  retry: 'update.retry',
  check: 'updates.check_now',
} as const;

function titleOf(t: Translate, state: UpdateState): string | null {
  const { status, availableVersion: version, progress } = state;
  // The version is required even for titles that don't name it. An error without a known version
  // therefore stays silent.
  if (!version) return null;
  if (status === 'available') return t('update.prompt_available', { version });
  if (status === 'downloading') return t('update.downloading', { pct: inPercent(progress) });
  if (status === 'downloaded') return t('update.prompt_ready');
  // Null for the remaining statuses, which hides the whole notice.
  return status === 'error' ? t(updateErrorTitleKey(state), { version }) : null;
}

/** The backend is made for one version of the application: who updates first downloads it once. */
export function SetupUpdateNotice() {
  const { t } = useTranslation();
  const state = useUpdateState();
  const title = state && titleOf(t, state);
  if (!title) return null;
  // There may be no action for the state; the title then stands without a button.
  const action = primaryUpdateAction(state);
  return (
    <div role="status" className="flex flex-wrap items-center gap-x-4 gap-y-2 rounded-lg bg-update-surface p-3">
      <ArrowUpCircle aria-hidden className="self-start text-update-foreground" />
      <div className="min-w-48 flex-1">
        <p className="font-medium tabular-nums">{title}</p>
        <p>{t('setup.update_first')}</p>
      </div>
      {action && (
        <Button size="sm" variant="outline" onClick={() => void runUpdateAction(action, state)}>
          {t(ACTION_LABELS[action])}
        </Button>
      )}
    </div>
  );
}
