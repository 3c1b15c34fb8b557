/*
 * Runs the start script as a process of its own and judges it by window state, exit code and
 * printed text. One test follows a window from opening to Ctrl+C, one starts without a display,
 * and one goes through npm itself with a Node.js that claims to be too old.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp, until, windowState } from '#tests/support/app.ts';
import { startDisplay } from '#tests/support/display.ts';

const script = join(import.meta.dirname, '../../scripts/start.mjs');

test('npm start opens a window of its own, brings it back the second time, and Ctrl+C ends it all', async () => {
  const env = { DISPLAY: await startDisplay(), ONDRELLE_HEADLESS: undefined };
  const app = await startApp({ script, env });
  const page = await app.page();
  await until('the window to be shown', async () => (await windowState(page)) === 'normal');
  expect(await page.evaluate(() => [outerWidth, outerHeight])).toEqual([1280, 820]);
  const stage = () => page.evaluate(async () => (await window.ondrelle.backend.getStatus()).stage);
  // The stage is asked for over the page's bridge, so this also shows that window.ondrelle
  // answers.
  await until('the speech backend', async () => (await stage()) === 'ready');

  await page.evaluate(() => window.ondrelle.window.minimize());
  await until('the window to be away', async () => (await windowState(page)) === 'minimized');
  // The second launch must end with 0 by itself, while the first app goes on and its minimized
  // window returns to normal.
  expect(await app.launch()).toBe(0);
  await until('the window to be back', async () => (await windowState(page)) === 'normal');

  // Its own lines are for developers.
  expect(app.output()).not.toContain('[');
  app.interrupt();
  expect(await app.ended).toBe(0);
  await app.gone();
});

test('without a display it says what to do', async () => {
  const env = { DISPLAY: undefined, WAYLAND_DISPLAY: undefined, ONDRELLE_HEADLESS: undefined };
  const app = await startApp({ script, env });
  expect(await app.ended).toBe(1);
  // The whole output is compared, so a stack trace or any other extra line fails the test.
  expect(app.output()).toBe('Ondrelle opens a window and there is no display here: start it from a desktop session.\n');
});

test.each(['start', 'test'])('npm %s says that Node.js is too old, and how to get a newer one', (command) => {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-old-'));
  const old = join(folder, 'old.cjs');
  // Preloaded through NODE_OPTIONS, which child processes inherit, this makes the scripts see
  // 12.22.9 whatever Node.js really runs. process.versions cannot simply be assigned to, hence
  // defineProperty with a changed copy.
  writeFileSync(
    old,
    "Object.defineProperty(process, 'versions', { value: { ...process.versions, node: '12.22.9' } });",
  );
  const { status, stderr } = spawnSync('npm', ['run', '--silent', command], {
    cwd: join(import.meta.dirname, '../..'),
    env: { ...process.env, NODE_OPTIONS: `--require ${old}`, npm_config_update_notifier: 'false' },
    encoding: 'utf8',
  });
  rmSync(folder, { recursive: true });
  expect(status).toBe(1);
  // The pattern is anchored at both ends and allows exactly two lines. That is why npm runs with
  // --silent and without its update notice: either could add lines to stderr.
  expect(stderr).toMatch(/^Ondrelle needs Node\.js 20\.19 or newer, and this is 12\.22\.9\.\nPut .* node@22\n$/);
});
