/*
 * Checks two effects that tie the page to its host: the words sent to the tray, and the navigation
 * the host may ask for. In both, `bridgeDouble` stands in for the host; the first test reads what
 * the page sent to it, the second pushes events from it. The language and the address belong to
 * the whole page, so they are put back afterwards.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { useNativeNavigation } from '#page/app/effects/use-native-navigation.ts';
import { TrayLabels } from '#page/app/effects/tray-labels.ts';
import { i18n } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { keepShortcut } from '#page/lib/dictation/native-shortcut.ts';
import type { OndrelleBridge } from '#bridge/table.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(async () => {
  await i18n.changeLanguage('en');
  vi.unstubAllGlobals();
});

test('the tray gets its words with the dictation key, and gets them again when the language or the key changes', async () => {
  const getShortcut = async () => ({ accelerator: 'CmdOrCtrl+Shift+Space', active: true });
  const labels = vi.fn<OndrelleBridge['capture']['labels']>(async () => undefined);
  bridgeDouble({ capture: { labels, getShortcut } });
  await render(
    <QueryClientProvider client={queryClient}>
      <TrayLabels />
    </QueryClientProvider>,
  );
  // Kept to be awaited several times: each use polls the latest call until it matches.
  const told = expect.poll(() => labels.mock.lastCall?.[0]);
  await told.toEqual({
    show: 'Open Ondrelle',
    start: 'Start dictation  Ctrl+Shift+Space',
    stop: 'Stop recording  Ctrl+Shift+Space',
    settings: 'Settings',
    exit: 'Quit Ondrelle',
  });

  // Only the word for quitting is translated, so 'Start dictation' stays English while the key
  // names turn German.
  i18n.addResourceBundle('de', 'translation', { nav: { quit: 'Ondrelle beenden' } });
  await i18n.changeLanguage('de');
  await told.toMatchObject({ exit: 'Ondrelle beenden', start: 'Start dictation  Strg+Umschalt+Leertaste' });
  // `getShortcut` would still answer with the old key, so the new label can only come from what is
  // kept here.
  keepShortcut({ accelerator: 'Alt+D', active: true });
  await told.toMatchObject({ start: 'Start dictation  Alt+D' });
});

test('the host opens the pages of the settings, and nothing else', async () => {
  const host = bridgeDouble();
  const { unmount } = await renderHook(() => useNativeNavigation());
  host.push('app:navigate', '/settings/appearance');
  await expect.poll(() => location.hash).toBe('#/settings/appearance');
  // A page outside the settings, an unknown settings page and a full web address. The valid path
  // after them gives the poll a change to wait for.
  for (const path of ['/clone', '/settings/none', 'https://example.com/settings']) host.push('app:navigate', path);
  host.push('app:navigate', '/settings/general');
  await expect.poll(() => location.hash).toBe('#/settings/general');
  await unmount();
  location.hash = '';
});
