import { Palette, Settings2, type LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import type { PageAddress, SettingsAddress } from '#page/lib/pages/addresses.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { BUILT_IN_THEMES } from '#page/lib/theme/built-in.ts';
import { AppearanceResetButton } from './appearance/appearance-reset-button.tsx';

/** A setting that the search offers by itself. */
export interface SettingsField {
  name: PlainKey;
  /** The element id of its row's title. */
  target: string;
  /** Other texts that find it. */
  aliases?: readonly PlainKey[];
  /** Names that are the same in every language. */
  literals?: readonly string[];
  /** The page that it is about: there is no such setting before there is that page. */
  about?: PageAddress;
}

export interface SettingsSectionEntry {
  to: SettingsAddress;
  label: PlainKey;
  icon: LucideIcon;
  load: () => Promise<ComponentType>;
  /** A tool for the title bar. */
  tool?: ComponentType;
  fields?: readonly SettingsField[] | undefined;
  /** Texts of the page that find it in the search, besides its name. */
  words?: readonly PlainKey[];
}

/**
 * Every page of the settings, in the order of their list. Routes, list, search and palette are made from this table:
 * a page joins by one row.
 */
export const settingsSections: readonly SettingsSectionEntry[] = [
  {
    to: '/settings/general',
    label: 'preferences.general',
    icon: Settings2,
    load: async () => (await import('./general/general-settings.tsx')).GeneralSettings,
    fields: [
      { name: 'settings.language', target: 'language-label' },
      { name: 'settings.review_mode', target: 'review-mode-label', about: '/dub' },
    ],
  },
  {
    to: '/settings/appearance',
    label: 'preferences.appearance',
    icon: Palette,
    load: async () => (await import('./appearance/appearance-settings.tsx')).AppearanceSettings,
    tool: AppearanceResetButton,
    fields: [
      {
        name: 'preferences.theme',
        target: 'theme-label',
        aliases: ['themeAppearance.light', 'themeAppearance.dark', 'themeAppearance.system'],
        literals: BUILT_IN_THEMES.map(({ label }) => label),
      },
      { name: 'preferences.font', target: 'font-label' },
      { name: 'preferences.ui_scale', target: 'scale-label' },
      { name: 'themeAppearance.glass', target: 'glass-label' },
      { name: 'preferences.sidebar_expanded', target: 'sidebar-expanded-label' },
    ],
  },
];

/** What the search has to offer. */
export function useSettingsSections(): readonly SettingsSectionEntry[] {
  const { hasPage } = usePages();
  return settingsSections.map((section) => ({
    ...section,
    fields: section.fields?.filter(({ about }) => !about || hasPage(about)),
  }));
}
