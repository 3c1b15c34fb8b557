import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { downloadSilent } from '#shared/utils/setup-stall.ts';
import type { SetupProgress } from '#shared/wire/backend.ts';

/** Where the backend is being downloaded from, or that nothing arrives any more. */
export function SetupDownloadNotice({ progress }: { progress: SetupProgress | undefined }) {
  const { t } = useTranslation();
  // Left out means that nobody knows yet whether anything is to be downloaded.
  if (progress?.downloadsComplete !== false) return null;
  const { downloadHost: host, silentSeconds: seconds = 0 } = progress;
  if (downloadSilent(progress))
    return (
      <Callout
        tone="warning"
        title={
          host
            ? t('bootstrap.download_stalled', { host, seconds })
            : t('bootstrap.download_stalled_generic', { seconds })
        }
      >
        <p>{t('bootstrap.download_stalled_hint')}</p>
      </Callout>
    );
  return host ? (
    <p className="font-mono text-xs text-muted-foreground">{t('bootstrap.download_source', { host })}</p>
  ) : null;
}
