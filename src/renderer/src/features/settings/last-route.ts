import { settingsSections } from './sections.ts';

const KEY = 'ondrelle.settings.last-route';
const FIRST = '/settings/general';

const validSettingsRoute = (path: string | null | undefined): path is string =>
  settingsSections.some(({ to }) => to === path);

/** Where the settings open: at the page last shown. */
export function readLastSettingsRoute(): string {
  try {
    const stored = localStorage.getItem(KEY);
    return validSettingsRoute(stored) ? stored : FIRST;
  } catch {
    return FIRST;
  }
}

export function rememberSettingsRoute(path: string): void {
  if (!validSettingsRoute(path)) return;
  try {
    localStorage.setItem(KEY, path);
  } catch {
    // The settings then open at their first page.
  }
}
