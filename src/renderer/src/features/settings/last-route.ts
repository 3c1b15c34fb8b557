/*
 * Remembers which settings page was shown last. Both reading and writing check the path against
 * the known sections, so a page that no longer exists leads back to the general one.
 */
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import type { SettingsAddress } from '#page/lib/pages/addresses.ts';
import { settingsSections } from './sections.ts';

const KEY = 'ondrelle.settings.last-route';
const FIRST = '/settings/general';

const validSettingsRoute = (path: string | null | undefined): path is SettingsAddress =>
  settingsSections.some(({ to }) => to === path);

/** Where the settings open: at the page last shown. */
export function readLastSettingsRoute(): SettingsAddress {
  const stored = readStored(KEY);
  return validSettingsRoute(stored) ? stored : FIRST;
}

/**
 * An unknown path is ignored and leaves the earlier entry as it was.
 */
export function rememberSettingsRoute(path: string): void {
  if (validSettingsRoute(path)) writeStored(KEY, path);
}
