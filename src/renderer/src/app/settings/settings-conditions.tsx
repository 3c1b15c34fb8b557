import { useMemo, type ReactNode } from 'react';
import { HiddenPagesContext } from '#page/lib/pages/hidden-pages.ts';
import { isGuest } from '#page/lib/guest.ts';
import { settingsPages } from './pages.ts';

/** Asks once for all which pages of the settings there are at the moment. */
export function SettingsConditions({ children }: { children: ReactNode }) {
  // oxlint-disable-next-line react/rules-of-hooks -- the table stays the same, and so do the hooks in it
  const away = settingsPages.filter(({ useShown }) => useShown?.() === false);
  const hidden = isGuest() ? settingsPages.filter(({ forGuests }) => !forGuests) : away;
  const addresses = hidden.map(({ to }) => to).join(' ');
  return (
    <HiddenPagesContext value={useMemo(() => addresses.split(' ').filter(Boolean), [addresses])}>
      {children}
    </HiddenPagesContext>
  );
}
