import { createContext } from 'react';

/** The title above the settings page that shows; null outside the settings. */
export const SettingsPageTitleContext = createContext<string | null>(null);
