/*
 * Draws one card per entry of modelFamilies, in that order, and skips a family when hasPage says
 * there is no page at its path. The family's name builds the route, picks the icon and completes
 * the translation key, so a new family needs an entry for each of them.
 */
import { ChevronRight, Cpu } from 'lucide-react';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { modelFamilies } from '#shared/wire/models.ts';

/** A card for each family of models, leading to its page. */
export function FamilyIndex() {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  return (
    <SettingsSection title={t('modelSettings.models')} icon={<Cpu />} contentVariant="cards">
      {modelFamilies.map((family) => {
        // The const assertion keeps the exact paths in the type, where a plain template string
        // would widen to string.
        const to = `/settings/models/${family}` as const;
        const Icon = familyIcons[family];
        return (
          hasPage(to) && (
            <PageLink
              key={family}
              to={to}
              className="flex min-h-14 items-center gap-3 rounded-lg border bg-card px-4 font-medium transition-colors hover:border-input hover:bg-muted"
            >
              <Icon aria-hidden className="text-icon-muted" />
              <span className="min-w-0 flex-1 truncate">{t(`engineSidebar.${family}`)}</span>
              <ChevronRight aria-hidden className="turns text-icon-muted" />
            </PageLink>
          )
        );
      })}
    </SettingsSection>
  );
}
