import { Palette, Settings2, type LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import { hasWorkspace } from '#page/app/workspaces.ts';
import type { PlainKey } from '#page/i18n/index.ts';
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
}

export interface SettingsSectionEntry {
  to: `/settings/${string}`;
  label: PlainKey;
  icon: LucideIcon;
  load: () => Promise<ComponentType>;
  /** A tool for the title bar. */
  tool?: ComponentType;
  fields?: readonly SettingsField[];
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
      ...(hasWorkspace('/dub') ? [{ name: 'settings.review_mode', target: 'review-mode-label' } as const] : []),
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

/** Whether the application has this page of the settings, or the one that it is a part of. Links elsewhere lead nowhere. */
export const hasSettingsPage = (path: string | null | undefined): path is string =>
  settingsSections.some(({ to }) => path === to || path?.startsWith(`${to}/`));
