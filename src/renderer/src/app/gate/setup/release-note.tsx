import { ExternalLink } from '#page/components/external-link.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { appVersion, getBridge } from '#page/lib/bridge.ts';
import { releasePage } from '#page/lib/updates/release-page.ts';
import { useUpdateState } from '#page/lib/updates/use-update-state.ts';

/** Beside the version: whether it is an early one, and what is new in it. */
export function ReleaseNote() {
  const { t } = useTranslation();
  const version = appVersion();
  // Between two releases, a developer's build has the number of the last one and other code.
  const page = releasePage(useUpdateState(), getBridge()?.app.isDev ? '' : version);
  return (
    <>
      {/-beta\.\d+$/.test(version) && <Badge variant="secondary">{t('update.channel_beta')}</Badge>}
      <ExternalLink href={page} variant="link" showIcon={false} className="text-xs">
        {t('update.whats_new')}
      </ExternalLink>
    </>
  );
}
