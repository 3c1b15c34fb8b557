/*
 * Remembers the settings page last shown, checking the address against the page table on writing
 * and again on reading.
 */
import type { SettingsAddress } from '#page/lib/pages/addresses.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { settingsPages } from './pages.ts';

const KEY = 'ondrelle.settings.last-route';
const FIRST = '/settings/general';

const validSettingsRoute = (path: string | null): path is SettingsAddress =>
  settingsPages.some((page) =>
    [page, ...(page.below ?? [])].some(({ to, unremembered }) => to === path && !unremembered),
  );

/** Where the settings open: at the page last shown. */
export function readLastSettingsRoute(): SettingsAddress {
  const stored = readStored(KEY);
  // Nothing stored, an address no longer in the table or an `unremembered` page such as
  // `/settings/logs` all give `FIRST`.
  return validSettingsRoute(stored) ? stored : FIRST;
}

export function rememberSettingsRoute(path: string): void {
  if (validSettingsRoute(path) && readStored(KEY) !== path) writeStored(KEY, path);
}
