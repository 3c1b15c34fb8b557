import { expect, test } from 'vitest';
import { browserSwitches, parseLaunchIntent, relaunchArguments } from '#main/life/launch-intent.ts';

test.each([
  [
    ['--user-data-dir', '/a b', '--no-sandbox', '--user-data-dir=/a b'],
    ['--user-data-dir=/a b', '--no-sandbox'],
  ],
  [['--ozone-platform', '--ondrelle-background', '--inspect'], ['--ondrelle-background']],
  [['file.txt', '--ozone-platform'], []],
  [['--force-device-scale-factor=', '--ondrelle-check-updates'], ['--ondrelle-check-updates']],
  [['--no-sandbox', '--ondrelle-stop'], []],
])('a relaunch of %j keeps %j', (args, kept) => {
  expect(relaunchArguments(parseLaunchIntent(args), args)).toEqual(kept);
});

test('the browser gets the switches that are meant for it', () => {
  const args = ['--user-data-dir=/a', '--force-device-scale-factor', '2', '--no-sandbox', '--ondrelle-background'];
  expect(browserSwitches(args)).toEqual(['--force-device-scale-factor=2', '--no-sandbox']);
});
