import { use } from 'react';
import { HiddenPagesContext } from '#page/lib/pages/hidden-pages.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { sectionsOf, type SettingsField } from './page-sections.ts';
import { settingsPages, type SettingsPageEntry, type SettingsSubpage } from './pages.ts';

/** The pages that there are at the moment. */
export function useSettingsPages(): readonly SettingsPageEntry[] {
  const hidden = use(HiddenPagesContext);
  return settingsPages.filter(({ to }) => !hidden.includes(to));
}

/** Gives the settings of a page that the search can offer. */
export function useSettingsFields(): (page: SettingsSubpage) => readonly SettingsField[] {
  const { hasPage } = usePages();
  return (page) =>
    sectionsOf(page).flatMap(({ fields = [] }) => fields.filter(({ about }) => !about || hasPage(about)));
}

interface SettingsPlace {
  page: SettingsSubpage;
  /** The page that it stands below. */
  parent?: SettingsPageEntry;
}

/** What an address of the settings shows. */
export function settingsPlace(pages: readonly SettingsPageEntry[], path: string): SettingsPlace {
  for (const parent of pages) {
    const page = parent.below?.find(({ to }) => to === path);
    if (page) return { page, parent };
  }
  return { page: pages.find(({ to }) => path === to || path.startsWith(`${to}/`)) ?? pages[0]! };
}
