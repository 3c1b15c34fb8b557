/*
 * Puts the settings for where data lies into one section: the data directory, the other libraries,
 * then the models directory. It passes them no props, so each part has to find its own data.
 */
import { Database } from 'lucide-react';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { DataDirectorySettings } from './data-directory-settings.tsx';
import { ModelsDirectorySettings } from './models-directory-settings.tsx';
import { OtherLibraries } from './other-libraries.tsx';

/** Where everything lies. */
export function StorageFolders() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t('settings.storage')} icon={<Database />}>
      <DataDirectorySettings />
      <OtherLibraries />
      <ModelsDirectorySettings />
    </SettingsSection>
  );
}
