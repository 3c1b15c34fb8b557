/*
 * Starts real host processes through Trial and checks how they begin, end and come back after the
 * host, the browser or a page is killed. A trial's name picks its user data folder, so two trials
 * of one name share the lock and the browser profile that the earlier one left. Orders reach the
 * host through the page's bridge, and what the host does comes back as events. Since next takes an
 * event out of the list, the order of the awaits is part of what is tested.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, readlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Page } from 'playwright-core';
import { buildHost, removeFolder, Trial } from './trial.ts';

declare const host: {
  send(channel: string, ...args: unknown[]): void;
  invoke(channel: string): Promise<unknown>;
};

beforeAll(buildHost);
afterAll(removeFolder);

/**
 * The name travels as an argument because the inner function runs in the page, where variables of
 * this module do not exist.
 */
const order = (page: Page, what: string) => page.evaluate((name) => host.send('order', name), what);

test('of many simultaneous starts one is the owner and hears of all others, also after a crash', async () => {
  const lockOnly = (word: string) => new Trial('lock', ['--lock-only', word]);
  let owner = lockOnly('first');
  await owner.next('owner');
  for (let round = 0; round < 3; round++) {
    // SIGKILL gives the owner no chance to tidy up, so the eight starts meet whatever it left
    // behind.
    owner.process.kill('SIGKILL');
    await owner.ended();
    const words = Array.from({ length: 8 }, (_, at) => `start-${at}`);
    const starts = words.map((word) => ({ word, trial: lockOnly(word) }));
    // Both waits run on each trial. The one that loses keeps polling, but for a name nobody awaits
    // on that trial again, and race also absorbs its late rejection.
    const outcomes = await Promise.all(
      starts.map(({ trial }) =>
        Promise.race([trial.next('owner').then(() => true), trial.next('handed over').then(() => false)]),
      ),
    );
    expect(outcomes.filter(Boolean)).toHaveLength(1);
    const winner = starts[outcomes.indexOf(true)]!;
    const heard = [];
    // Eight starts and one winner leave seven messages, so left runs from 7 down to 1.
    for (let left = words.length - 1; left > 0; left--)
      heard.push((await winner.trial.next('second launch')) as string[]);
    const others = words.filter((word) => word !== winner.word);
    // The word is the last argument of a start. Seven messages that give the same set as seven
    // distinct words mean that none is missing or heard twice.
    expect(new Set(heard.map((argv) => argv.at(-1)))).toEqual(new Set(others));
    owner = winner.trial;
  }
  owner.process.kill('SIGKILL');
  await owner.ended();

  // Somebody died while clearing that away, and the clock has been put back since.
  const guard = join(owner.userDataDir, 'instance.sock.guard');
  mkdirSync(guard);
  // File times are given in seconds. A guard dated 86,400 seconds ahead has a negative age, and
  // the next start must get past it all the same.
  const tomorrow = Date.now() / 1000 + 86_400;
  utimesSync(guard, tomorrow, tomorrow);
  const last = lockOnly('last');
  await last.next('owner');
  last.process.kill('SIGKILL');
  await last.ended();
});

test('the window follows orders, reports its state, and closes only when the host lets it', async () => {
  const trial = new Trial('window');
  const page = await trial.page();
  await trial.next('in front');
  // A mouse has a button for it, too.
  expect(await page.goBack()).toBeNull();
  const minimized = () => page.evaluate(() => host.invoke('minimized'));
  await order(page, 'maximize');
  expect(await trial.next('maximized')).toBe(true);
  await order(page, 'minimize');
  await expect.poll(minimized).toBe(true);
  await order(page, 'show');
  await expect.poll(minimized).toBe(false);
  // The first "in front" was taken right after the start, so this one must come from the order to
  // show.
  await trial.next('in front');
  // The one report was taken above. Anything left would mean that minimizing or showing had
  // reported the maximized state again.
  expect(trial.events.filter(([name]) => name === 'maximized')).toEqual([]);
  await order(page, 'restore');
  expect(await trial.next('maximized')).toBe(false);

  // A reload asks the same question as a close, and is no close.
  await order(page, 'reload');
  await page.waitForEvent('load');
  // With runBeforeUnload the call does not wait for the page to close, so the outcome has to be
  // read from the host's events.
  await page.close({ runBeforeUnload: true });
  await trial.next('close requested');
  expect(await page.evaluate(() => document.title)).toBe('Trial');
  // One request was taken above. A second one from the reload, or a "closed", would still be in
  // the list.
  expect(trial.events.filter(([name]) => name.startsWith('close'))).toEqual([]);
  await page.close({ runBeforeUnload: true });
  await trial.next('closed');
  expect(await trial.next('gone')).toEqual({ destroyed: true, left: 0 });
  await trial.ended();
  await trial.browserGone();
});

const commandOf = (pid: number) => readFileSync(`/proc/${pid}/cmdline`, 'utf8');
/** Its helpers can have lower numbers. */
const isBrowser = (pid: number) => /^(?!.*--type=).*--remote-debugging-pipe/s.test(commandOf(pid));

test('a killed host loses nothing that the page keeps, and leaves no process', async () => {
  const killed = new Trial('killed');
  const page = await killed.page();
  await page.evaluate(async () => {
    localStorage.setItem('take', 'just recorded');
    const open = indexedDB.open('takes', 1);
    open.onupgradeneeded = () => open.result.createObjectStore('takes').put('whole', 1);
    // Success comes after the upgrade transaction has completed, so the record is committed before
    // the kill.
    await new Promise((resolve) => (open.onsuccess = resolve));
  });
  killed.process.kill('SIGKILL');

  const next = new Trial('killed');
  const kept = await (
    await next.page()
  ).evaluate(async () => {
    // No upgrade handler here: if the database were lost, it would be created without the store,
    // and the transaction below would throw.
    const open = indexedDB.open('takes', 1);
    await new Promise((resolve) => (open.onsuccess = resolve));
    const get = open.result.transaction('takes').objectStore('takes').get(1);
    await new Promise((resolve) => (get.onsuccess = resolve));
    return [localStorage.getItem('take'), get.result];
  });
  expect(kept).toEqual(['just recorded', 'whole']);
  // Browser processes are found by their profile folder, which both trials share, so this also
  // waits for the browser of the killed host.
  await next.end();
});

test('a killed browser ends the windows, not the host; the application can start itself again', async () => {
  const trial = new Trial('again');
  const page = await trial.page();
  await order(page, 'relaunch');
  await trial.ended();
  // The first "owner" is still waiting from the process that has ended. The second comes from its
  // successor, which writes to the same output.
  await trial.next('owner');
  await trial.next('owner');
  await trial.next('shown');
  const browser = trial.browserProcesses().find(isBrowser);
  // The browser's socket lies in a folder outside the profile, and the profile holds a link to it.
  // A killed browser cannot remove that folder, so the next start has to.
  const leftover = dirname(readlinkSync(join(trial.userDataDir, 'browser/SingletonSocket')));
  process.kill(browser!, 'SIGKILL');
  await trial.next('closed');
  await trial.browserGone();
  expect(existsSync(leftover)).toBe(true);
  const next = new Trial('again');
  await next.page();
  expect(existsSync(leftover)).toBe(false);
  await next.end();
});

test('a page that is killed before its window is ready comes again', async () => {
  const trial = new Trial('early');
  const isPage = (pid: number) => {
    const command = commandOf(pid);
    return command.includes('--type=renderer') && !command.includes('--extension-process');
  };
  // The short interval is needed to catch the page process before the window is shown; page()
  // below waits for that.
  await expect.poll(() => trial.browserProcesses().find(isPage), { interval: 2, timeout: 10_000 }).toBeDefined();
  process.kill(trial.browserProcesses().find(isPage)!, 'SIGKILL');
  expect(await (await trial.page()).title()).toBe('Trial');
  await trial.end();
});

test('damage to what the browser remembers of the helper holds up no start', async () => {
  const first = new Trial('damaged');
  await first.page();
  const traces = join(first.userDataDir, 'browser/Default/Service Worker/ScriptCache');
  await expect.poll(() => existsSync(traces), { timeout: 10_000 }).toBe(true);
  await first.end();
  const files = readdirSync(traces, { withFileTypes: true }).filter((entry) => entry.isFile());
  // Names and folders stay and the contents go, so the next start finds its files but cannot read
  // from them what it stored.
  for (const { name } of files) writeFileSync(join(traces, name), '');
  const next = new Trial('damaged');
  await next.page();
  await next.end();
});

test('a released build has no ears for the switches of tests: it wants a display, and lets no driver in', async () => {
  // Trial spreads these values over the inherited environment and its own driver switch, so that
  // switch is still set for the released build.
  const env = { ONDRELLE_HEADLESS: '1600x1000', DISPLAY: '', WAYLAND_DISPLAY: '' };
  const released = new Trial('released', ['--released'], env);
  await released.ended();
  expect(released.events.map(([name]) => name)).not.toContain('shown');
  expect(existsSync(join(released.userDataDir, 'browser/DevToolsActivePort'))).toBe(false);
});
