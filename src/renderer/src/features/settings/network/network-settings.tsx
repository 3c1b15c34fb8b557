/*
 * Groups the proxy row with a link to the page for audio tools. The proxy row handles its own
 * reading and saving; nothing is shared between the two.
 */
import { Network } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { ProxyRow } from './proxy-row.tsx';

/**
 * Used both to ask whether the page exists and as the link's target, so the row never leads to a
 * page that hasPage denies.
 */
const MEDIA = '/settings/media';

/** How the backend reaches the network. */
export function NetworkSettings() {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  return (
    <SettingsSection title={t('settings.network')} icon={<Network />}>
      <ProxyRow />
      {hasPage(MEDIA) && (
        <SettingsRow id="network-media" title={t('settings.ffmpeg')}>
          <Button variant="outline" render={<PageLink to={MEDIA} />}>
            {t('settings.audio_tools')}
          </Button>
        </SettingsRow>
      )}
    </SettingsSection>
  );
}
