import { Gauge } from 'lucide-react';
import { PerformanceProfile } from '#page/components/performance/performance-profile.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { familyIcons, modelFamilies } from '#page/lib/models/families.ts';

/** Between speed and quality: one choice for everything, and one for each family of models. */
export function ProfileSection() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t('performanceProfile.title')} icon={<Gauge />}>
      <div className="grid gap-2 px-4 py-3">
        <PerformanceProfile variant="settings" />
        <p className="text-xs text-muted-foreground">{t('performanceProfile.hint')}</p>
      </div>
      {modelFamilies.map((family) => {
        const Icon = familyIcons[family];
        return (
          <SettingsRow
            key={family}
            id={`performance-${family}`}
            title={
              <span className="flex items-center gap-2">
                <Icon aria-hidden className="text-icon-muted" />
                {t(`engineSidebar.${family}`)}
              </span>
            }
          >
            <PerformanceProfile variant="settings" family={family} />
          </SettingsRow>
        );
      })}
    </SettingsSection>
  );
}
