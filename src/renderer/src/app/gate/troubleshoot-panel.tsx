/*
 * Draws a card of second-line remedies from the `view` and `actions` the caller hands in. A failed
 * setup or a failed backend brings up the row of buttons; the connection check belongs to the
 * first case, the crash details to the second, and the log shows whenever it has text. The panel
 * changes nothing itself: a clean retry goes through `actions`, and the agent's request is built
 * from `status`.
 */
import { useState } from 'react';
import { AgentFixButton } from '#page/components/agent-fix-button.tsx';
import { CrashDetails } from '#page/components/crash-details.tsx';
import { LogText } from '#page/components/log-text.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Card } from '#page/components/ui/card.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { agentRequest } from './agent-request.ts';
import type { RemedyProps } from './remedy-buttons.tsx';
import { SetupConnectionCheck } from './setup/setup-support.tsx';

/** Less likely fixes, and what the programs involved have said. */
export function TroubleshootPanel({ status, view, actions }: RemedyProps) {
  const { t } = useTranslation();
  const { navigate } = usePages();
  // The clean retry button only sets this; `actions.setUpCleanly` waits for the dialog's
  // confirmation. The dialog is drawn outside the `setupFailed` condition, so it isn't torn down
  // when that flag changes while it is open.
  const [asking, setAsking] = useState(false);
  const { setupFailed, failed, stuck, log } = view;
  return (
    <Card className="grid grid-cols-[minmax(0,1fr)] gap-3 px-(--card-space)">
      {(setupFailed || failed) && (
        <div className="flex flex-wrap items-center gap-2 empty:hidden">
          {setupFailed && (
            <Button
              variant="outline"
              size="sm"
              disabled={actions.restarting || actions.choosing || stuck}
              onClick={() => setAsking(true)}
            >
              {t('bootstrap.clean_retry')}
            </Button>
          )}
          <AgentFixButton request={agentRequest(status)} />
          {/* A proxy may help, for example, and whoever gives up can delete their data. */}
          <Button variant="outline" size="sm" onClick={() => void navigate('/settings')}>
            {t('nav.settings')}
          </Button>
        </div>
      )}
      {setupFailed && <SetupConnectionCheck status={status} />}
      {failed && <CrashDetails />}
      {log && <LogText>{log}</LogText>}
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={t('bootstrap.clean_retry')}
        description={t('bootstrap.clean_retry_confirm')}
        confirmLabel={t('bootstrap.clean_retry')}
        onConfirm={actions.setUpCleanly}
      />
    </Card>
  );
}
