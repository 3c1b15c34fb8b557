import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useNativeNavigation } from '#page/app/effects/use-native-navigation.ts';
import { useTrayLabels } from '#page/app/effects/use-tray-labels.ts';
import { i18n } from '#page/i18n/index.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(async () => {
  await i18n.changeLanguage('en');
  vi.unstubAllGlobals();
});

test('the tray gets its words, and gets them again in another language', async () => {
  const { bridge } = bridgeDouble({ capture: { labels: vi.fn(async () => undefined) } });
  await renderHook(() => useTrayLabels());
  expect(bridge.capture.labels).toHaveBeenCalledWith({
    show: 'Open Ondrelle',
    start: 'Start dictation',
    stop: 'Stop recording',
    settings: 'Settings',
    exit: 'Quit Ondrelle',
  });

  i18n.addResourceBundle('de', 'translation', { nav: { quit: 'Ondrelle beenden' } });
  await i18n.changeLanguage('de');
  await expect
    .poll(() => vi.mocked(bridge.capture.labels).mock.lastCall?.[0])
    .toMatchObject({ exit: 'Ondrelle beenden', settings: 'Settings' });
});

test('the host opens the pages of the settings, and nothing else', async () => {
  const host = bridgeDouble();
  const { unmount } = await renderHook(() => useNativeNavigation());
  host.push('app:navigate', '/settings/appearance');
  await expect.poll(() => location.hash).toBe('#/settings/appearance');
  for (const path of ['/clone', '/settings/none', 'https://example.com/settings']) host.push('app:navigate', path);
  host.push('app:navigate', '/settings/general');
  await expect.poll(() => location.hash).toBe('#/settings/general');
  await unmount();
  location.hash = '';
});
