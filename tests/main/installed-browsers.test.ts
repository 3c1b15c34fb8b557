import { expect, test } from 'vitest';
import { installedBrowsers, openInBrowser, type System } from '#main/site-browser/installed-browsers.ts';

const system = (platform: NodeJS.Platform, env: NodeJS.ProcessEnv, ...programs: string[]): System => ({
  platform,
  env,
  home: '/home/ann',
  runs: (path) => programs.includes(path),
});

test.each<[System, [id: string, path: string][]]>([
  [
    system(
      'linux',
      { PATH: 'bin:/opt/bin:/usr/bin' },
      'bin/firefox',
      '/usr/bin/chromium-browser',
      '/opt/bin/brave-browser',
    ),
    [
      ['brave', '/opt/bin/brave-browser'],
      ['chromium', '/usr/bin/chromium-browser'],
    ],
  ],
  [system('linux', {}, '/snap/bin/firefox'), [['firefox', '/snap/bin/firefox']]],
  [
    system('darwin', {}, '/home/ann/Applications/Firefox.app', '/Applications/Safari.app'),
    [
      ['firefox', '/home/ann/Applications/Firefox.app'],
      ['safari', '/Applications/Safari.app'],
    ],
  ],
  [
    system(
      'win32',
      { ProgramFiles: 'C:\\Programs', LOCALAPPDATA: 'Local' },
      'C:\\Programs\\Mozilla Firefox\\firefox.exe',
    ),
    [['firefox', 'C:\\Programs\\Mozilla Firefox\\firefox.exe']],
  ],
])('browsers are found where this system keeps them (%#)', (computer, found) => {
  expect(installedBrowsers(computer).map(({ id, path }) => [id, path])).toEqual(found);
});

test('a browser that was removed meanwhile is told', async () => {
  const opening = openInBrowser('firefox', 'https://example.com/', system('linux', {}));
  await expect(opening).rejects.toThrow('Browser is no longer installed');
});
