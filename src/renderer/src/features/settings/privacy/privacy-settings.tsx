/*
 * Renders the privacy section: a row that says where text for translation goes, then the switches
 * for the watermark and, unless the caller turns it off, for analytics. The translator named by
 * the system info is sorted by translatorPrivacy with the help of the model catalogue, and the
 * kind that comes back picks the text of the row.
 */
import { ShieldCheck } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { useLlmProviderCatalogue } from '#page/lib/llm/providers.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { AnalyticsToggle, WatermarkToggle } from './privacy-toggle.tsx';
import { translatorPrivacy } from './translator-privacy.ts';

/** What leaves this computer, and what marks the sound that does. */
export function PrivacySettings({ showAnalytics = true }: { showAnalytics?: boolean }) {
  const { t } = useTranslation();
  const translator = useSystemInfo().data?.translate_provider ?? '';
  // While the catalogue is loading, a translator of 'openai' comes out as unknown, since no active
  // model can be found in it yet.
  const { kind, provider } = translatorPrivacy(translator, useLlmProviderCatalogue().data);
  return (
    <SettingsSection title={t('settings.privacy')} icon={<ShieldCheck />} lede={t('privacy.stays_here')}>
      <SettingsRow
        id="privacy-translator"
        title={t('about.translator')}
        description={t(`privacy.translator_${kind}`, { provider })}
      >
        <Button variant="outline" render={<PageLink to="/settings/models/translation" />}>
          {t('privacy.change_translator')}
        </Button>
      </SettingsRow>
      <WatermarkToggle />
      {showAnalytics && <AnalyticsToggle />}
    </SettingsSection>
  );
}
