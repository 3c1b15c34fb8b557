/*
 * Offers one profile control for everything and, below it, a row with its own control for each
 * model family. The profile query decides how much of this appears: without data there are no
 * family rows and no hint. The hint names the families that the general choice can affect, or says
 * that there are none.
 */
import { Gauge } from 'lucide-react';
import { PerformanceProfile } from '#page/components/performance/performance-profile.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import { applicableFamilies, usePerformanceProfile } from '#page/lib/performance/performance-profile.ts';
import { modelFamilies } from '#shared/wire/models.ts';

/** Between speed and quality: one choice for everything, and one for each family of models. */
export function ProfileSection() {
  const { t, i18n } = useTranslation();
  const { data } = usePerformanceProfile();
  const applicable = applicableFamilies(data);
  // Filtering the full list, instead of using the applicable one directly, keeps the names in the
  // same order as the rows below.
  const adjustable = modelFamilies.filter((family) => applicable.includes(family));
  // Joins the translated names by the rules of the current language, in English as "A, B, and C".
  // An empty list gives an empty string, and that is what selects the noTarget text.
  const families = new Intl.ListFormat(i18n.language).format(adjustable.map((family) => t(`engineSidebar.${family}`)));
  return (
    <SettingsSection title={t('performanceProfile.title')} icon={<Gauge />}>
      <div className="grid gap-2 px-4 py-3">
        <PerformanceProfile variant="settings" />
        {data && (
          <p className="text-xs text-muted-foreground">
            {families ? t('performanceProfile.hint', { families }) : t('performanceProfile.noTarget')}
          </p>
        )}
      </div>
      {(data ? modelFamilies : []).map((family) => {
        // The capital letter matters: JSX takes a lower-case tag for an HTML element, not for a
        // component held in a variable.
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
