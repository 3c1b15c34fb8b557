import { createContext } from 'react';

/** The title above the settings page that shows; null outside the settings. */
export const SettingsPageTitleContext = createContext<string | null>(null);

/** The title above the rows of a section. */
export const SettingsSectionTitleContext = createContext<string | null>(null);
