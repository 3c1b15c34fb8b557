/*
 * Shows the path of the log file, as a button that reveals it in its folder where the host can do
 * that, otherwise as plain text.
 */
import { FolderOpen } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';

interface LogFileProps {
  path: string;
  /** Runs what shows it in its folder. */
  onOpen: (open: () => Promise<void>) => void;
}

/** Where the log lies. On another machine there is nothing to open here. */
export function LogFile({ path, onOpen }: LogFileProps) {
  const { t } = useTranslation();
  const { remote } = useBackendStatus();
  // Undefined without a bridge, as in a page that runs outside the desktop host.
  const files = getBridge()?.files;
  const where = (
    <bdi dir="ltr" className="min-w-0 truncate font-mono text-xs text-muted-foreground">
      {path}
    </bdi>
  );
  const row = 'flex w-full items-center gap-2 px-(--margin) py-2';
  // With a remote backend the path belongs to the other machine, so revealing it here would look
  // in the wrong file system. The button below hands its action to onOpen instead of running it,
  // so that the owner can show a failure.
  if (!files || remote) return <p className={row}>{where}</p>;
  return (
    <button
      type="button"
      className={`${row} cursor-default hover:bg-muted focus-visible:-outline-offset-2`}
      onClick={() => onOpen(() => files.revealPath(path))}
    >
      <FolderOpen aria-hidden className="size-4 text-icon-muted" />
      {t('common.open')}
      {where}
    </button>
  );
}
