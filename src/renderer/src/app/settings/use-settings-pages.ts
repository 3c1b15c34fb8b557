import { use } from 'react';
import { HiddenPagesContext } from '#page/lib/pages/hidden-pages.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { sectionsOf, settingsSections, type SettingsField } from './page-sections.ts';
import { settingsPages, type SettingsPageEntry, type SettingsSubpage } from './pages.ts';

/** The pages that there are at the moment. */
export function useSettingsPages(): readonly SettingsPageEntry[] {
  const hidden = use(HiddenPagesContext);
  return settingsPages.filter(({ to }) => !hidden.includes(to));
}

const allFields = Object.values(settingsSections).flatMap((sections) => sections.flatMap(({ fields = [] }) => fields));

/** Gives the settings of a page that the search can offer. */
export function useSettingsFields(): (page: SettingsSubpage) => readonly SettingsField[] {
  const { hasPage } = usePages();
  // oxlint-disable-next-line react/rules-of-hooks -- the table stays the same, and so do the hooks in it
  const impossible = allFields.filter(({ usePossible }) => usePossible?.() === false);
  const isOffered = (field: SettingsField) => !impossible.includes(field) && (!field.about || hasPage(field.about));
  return (page) => sectionsOf(page).flatMap(({ fields = [] }) => fields.filter(isOffered));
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
