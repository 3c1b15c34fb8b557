import { KeyRound } from 'lucide-react';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { TRANSLATION_PROVIDERS } from '#shared/wire/translation-providers.ts';
import { ProviderCredentials } from './provider-credentials.tsx';

/** The keys of the online services that translate. What is saved never comes back to the page. */
export function TranslationCredentials() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t('settings.translation_providers')} icon={<KeyRound />}>
      <p className="px-4 py-3 text-xs text-muted-foreground">{t('settings.translation_providers_desc')}</p>
      {TRANSLATION_PROVIDERS.map((provider) => (
        <ProviderCredentials key={provider.id} provider={provider} />
      ))}
    </SettingsSection>
  );
}
