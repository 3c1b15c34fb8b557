/*
 * Offers to put the application's command on the terminal's path. The status is asked of the host
 * once when the row mounts, and until a supported status has come nothing is rendered. Adding to
 * the path returns a new status, which replaces the old one and decides between the ready mark and
 * the button.
 */
import { CircleCheck, Terminal } from 'lucide-react';
import { useEffect, useState } from 'react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { toast } from '#page/lib/toast.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { TerminalCommandStatus } from '#shared/wire/terminal.ts';

/** Puts the application's command where new terminals find it. Only some installations have one. */
export function TerminalCommandSettings() {
  const { t } = useTranslation();
  // Null means no answer yet, or none at all: without a bridge, or when the question fails, it
  // stays null and the row stays hidden.
  const [status, setStatus] = useState<TerminalCommandStatus | null>(null);
  const { run, busy } = useOneAction();

  useEffect(() => {
    // Turned off by the cleanup, so an answer that comes after unmounting is dropped.
    let shown = true;
    getBridge()
      ?.terminal?.status()
      .then(
        (answer) => {
          if (shown) setStatus(answer);
        },
        () => undefined,
      );
    return () => {
      shown = false;
    };
  }, []);

  // Stands after the hooks, which have to run in the same order on each render.
  if (!status?.supported) return null;
  // Linked and on the path shows the ready mark; linked only, the button; not linked, a disabled
  // button with the conflict and the command's path in the description.
  const { linked, onPath, command } = status;

  async function add() {
    const failure = await run(async () => {
      // The bridge is surely there: the button shows only after a status has come through it.
      const next = await getBridge()!.terminal.addToPath();
      setStatus(next);
      // The call can succeed without the command ending up on the path, so the returned status
      // decides which message appears.
      if (next.onPath) toast.success(t('settings.terminal_command_added'));
      else toast.error(t('settings.terminal_command_failed'));
    });
    // Reached with a failure when the call itself went wrong. The 'busy' result is no error to
    // report and stays silent.
    if (failure && failure !== 'busy')
      toast.error(t('settings.terminal_command_failed'), { description: failure.reason });
  }

  const title = t('settings.terminal_command');
  return (
    <SettingsRow
      id="terminal-command-label"
      title={title}
      description={
        linked ? t('settings.terminal_command_desc') : t('settings.terminal_command_conflict', { path: command })
      }
    >
      {linked && onPath ? (
        <span className="flex items-center gap-1.5">
          <CircleCheck aria-hidden className="text-success" />
          {t('settings.terminal_command_ready')}
        </span>
      ) : (
        <Button variant="outline" size="sm" aria-label={title} disabled={busy || !linked} onClick={() => void add()}>
          <Terminal aria-hidden />
          {t('settings.terminal_command_add')}
        </Button>
      )}
    </SettingsRow>
  );
}
