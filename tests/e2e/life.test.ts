/*
 * Follows the application as processes: how it starts, shares one instance among several launches,
 * closes, is killed, and starts again on the same folders. Passing an earlier application as after
 * gives the next start its folders, which is how the tests see what was kept and whether anything
 * stands in the way. Marks written to the page's two stores show what survives an end, and the
 * list of processes shows who is still running. The later tests cover instances in the background,
 * browsers that fail, and windows closed from the desktop.
 */
import { existsSync, readFileSync } from 'node:fs';
import { once } from 'node:events';
import { cp, mkdtemp, readdir, rm, symlink, writeFile } from 'node:fs/promises';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { BROWSER_ORIGIN } from '#shared/utils/app-origin.ts';
import { findBrowser } from '#shell/chromium/find-browser.ts';
import { startApp, until, windowState, type App } from '#tests/support/app.ts';
import { startDisplay } from '#tests/support/display.ts';
import { processesWith } from '#tests/support/processes.ts';
import { Display } from '#x11/display.ts';

/**
 * Most tests here need no speech, so the service is left out; the one that does starts without
 * this.
 */
const env = { ONDRELLE_SKIP_BACKEND: '1' };
afterEach(() => void vi.unstubAllEnvs());

/**
 * Writes the same words to localStorage and to a database, since the two are saved by different
 * means and can be lost separately.
 */
const remember = (page: Page, words: string) =>
  page.evaluate(async (text) => {
    localStorage.setItem('words', text);
    const opening = indexedDB.open('life', 1);
    // Runs only when the database is new. A later call finds the store there and just replaces the
    // entry.
    opening.onupgradeneeded = () => opening.result.createObjectStore('words');
    await new Promise((done) => (opening.onsuccess = done));
    const transaction = opening.result.transaction('words', 'readwrite');
    transaction.objectStore('words').put(text, 'words');
    // The end of the transaction is awaited, not just that of the put, because only then is the
    // write complete.
    await new Promise((done) => (transaction.oncomplete = done));
  }, words);

const remembered = (page: Page) =>
  page.evaluate(async () => {
    // Does not create the store. If the database was lost, an empty one is opened, the transaction
    // throws and the test fails instead of reading nothing.
    const opening = indexedDB.open('life', 1);
    await new Promise((done) => (opening.onsuccess = done));
    const reading = opening.result.transaction('words').objectStore('words').get('words');
    await new Promise((done) => (reading.onsuccess = done));
    return { stored: localStorage.getItem('words'), database: reading.result as unknown };
  });

/**
 * The browser is the process with the debugging pipe whose parent is the host. Browsers of other
 * instances have other parents, and without a window the result is undefined.
 */
const browserOf = ({ host }: App) => processesWith('--remote-debugging-pipe').find(({ parent }) => parent === host.pid);

describe('a running application', () => {
  let app: App;
  // Each test gets an instance of its own, since most of them end or kill it.
  beforeEach(async () => void (app = await startApp({ env })));

  test('gives a second start to the window that is there, and ends with that window', async () => {
    const page = await app.page();
    await page.evaluate(() => window.ondrelle.window.minimize());
    await until('the window to be away', async () => (await windowState(page)) === 'minimized');

    expect(await app.launch()).toBe(0);
    await until('the window to be back', async () => (await windowState(page)) === 'normal');
    expect(await app.launch('--ondrelle-check-updates')).toBe(0);

    await remember(page, 'said before closing');
    await page.evaluate(() => {
      // The write comes 300 ms after the page is asked to save. It can only be found at the next
      // start if closing waits for the promise.
      window.ondrelle.app.onPersistenceFlush(async () => {
        await new Promise((done) => setTimeout(done, 300));
        localStorage.setItem('words', 'saved while closing');
      });
    });
    await page.evaluate(() => window.ondrelle.window.close());
    expect(await app.ended).toBe(0);
    await app.gone();

    // Whoever starts it for one of its pages gets there, too.
    const next = await startApp({ env, after: app, firstStart: true, args: ['--ondrelle-check-updates'] });
    const opened = await next.page();
    await opened.waitForURL(/#\/settings\/updates$/);
    // The two values differ on purpose: closing replaced only the one in localStorage, and the
    // database still has the words from before.
    expect(await remembered(opened)).toEqual({
      stored: 'saved while closing',
      database: 'said before closing',
    });
    await next.quit();
  });

  test('serves a launch that comes during its quit, once it has ended', async () => {
    const page = await app.page();
    await page.evaluate(() => {
      // Holds the quit open until the event is sent, so the launch below is certain to fall within
      // it.
      window.ondrelle.app.onPersistenceFlush(() => new Promise((done) => addEventListener('go-on', () => done())));
    });
    await page.evaluate(() => window.ondrelle.window.close());
    expect(await app.launch()).toBe(0);
    await page.evaluate(() => dispatchEvent(new Event('go-on')));
    expect(await app.ended).toBe(0);
    // The last browser may still be closing, and has no host any more.
    const browser = await until('the next window', () => {
      const all = processesWith(app.folders.root);
      // A browser whose parent is no longer among the processes belongs to the instance that has
      // ended, so only one with a living host counts as the next window.
      const hosts = new Set(all.map(({ pid }) => pid));
      return all.find(({ command, parent }) => command.includes('--remote-debugging-pipe') && hosts.has(parent));
    });
    // The test has no handle on this new instance, so it is ended through its browser's parent.
    process.kill(browser.parent, 'SIGTERM');
    await app.gone();
  });

  test('keeps its page, and hands web addresses to the system', async () => {
    const page = await app.page();
    await page.evaluate(() => {
      // Tries new windows and then the page's own address. Only the two https addresses may reach
      // the system; the file and ftp ones must not turn up in the list.
      for (const address of ['https://example.com/new', 'file:///etc/passwd', 'ftp://example.com/']) open(address);
      location.href = 'https://example.com/here';
    });
    await until('both addresses', async () => (await app.asked()).length === 2);
    // Sorted because the order in which the two arrive is not fixed.
    expect((await app.asked()).toSorted()).toEqual([
      'xdg-open https://example.com/here',
      'xdg-open https://example.com/new',
    ]);
    expect(page.url()).toMatch(/^https:\/\/ondrelle\.localhost\/index\.html/);
    expect(await page.evaluate(() => window.ondrelle.app.version)).toMatch(/^\d/);
  });

  test('loses nothing of the page when the host is killed', async () => {
    await remember(await app.page(), 'just written');
    // SIGKILL leaves the host no moment to save anything, so what is found later was written
    // without its help.
    app.host.kill('SIGKILL');
    await app.gone();
    const next = await startApp({ env, after: app });
    expect(await remembered(await next.page())).toEqual({ stored: 'just written', database: 'just written' });
    await next.quit();
  });

  test('keeps its studio when the part of the browser that loads files ends and comes back', async () => {
    const page = await app.page();
    // A part of the page that was still on its way makes it load itself anew, whatever it is asked meanwhile.
    const ask = () =>
      page.evaluate(async () => (await fetch('/index.html', { cache: 'no-store' })).ok).catch(() => false);
    await until('the studio', ask);
    // Other applications may be running their own loaders, so only processes of this one's folder
    // come into question.
    const own = new Set(processesWith(app.folders.root).map(({ pid }) => pid));
    const loader = processesWith('network.mojom.NetworkService').find(({ pid }) => own.has(pid))!;
    process.kill(loader.pid, 'SIGKILL');
    await until('the next answer', ask);
    // A reload may fail while the loader is coming back. That gives null, and until tries again.
    await until('the studio anew', () => page.reload().catch(() => null));
    await page.waitForSelector('#root > *');
    // The parts that didn't arrive.
    app.takeFaults();
  });

  test('has a whole database at the next start after its browser was killed', async () => {
    await remember(await app.page(), 'just written');
    process.kill(browserOf(app)!.pid, 'SIGKILL');
    // Its window would come back.
    app.host.kill('SIGTERM');
    await app.ended;
    await app.gone();
    const next = await startApp({ env, after: app });
    // Only the database is compared. Whether localStorage has its last write after such an end is
    // left open here.
    expect((await remembered(await next.page())).database).toBe('just written');
    await next.quit();
  });

  test('quits in time though its browser hangs, and a start meanwhile opens the next window', async () => {
    await app.page();
    const browser = browserOf(app)!.pid;
    // A stopped process still exists but answers nothing, so the host cannot get its browser to
    // close.
    process.kill(browser, 'SIGSTOP');
    app.host.kill('SIGTERM');
    const started = Date.now();
    // The socket goes before the process does. The host is still waiting for its browser here, as
    // its missing exit code shows, and yet a new start may already take over.
    await until('the instance to let go', () => !existsSync(join(app.folders.userData, 'instance.sock')));
    expect(app.host.exitCode).toBeNull();
    const next = await startApp({ env, after: app });
    await app.ended;
    // The limit covers the whole way from the signal to the host's end, with the next start in
    // between.
    expect(Date.now() - started).toBeLessThan(8500);
    // Woken only after the host has ended, so the browser cannot have helped it to quit in time.
    // The process has to exist still, or kill would throw.
    process.kill(browser, 'SIGCONT');
    await next.page();
    await next.quit();
  });

  test('a page that holds a quit back for an answer is told when nobody may be there to give one', async () => {
    const page = await app.page();
    await page.evaluate(() => {
      // The page answers with the flag it is given. The close from its own window is thus held
      // back, and the interrupt, which comes with the flag set, lets it through. The title tells
      // the test that the first question has arrived.
      window.ondrelle.app.onPersistenceFlush((_, bySignal) => {
        document.title = 'asking';
        return Promise.resolve(bySignal);
      });
      window.ondrelle.window.close();
    });
    await page.waitForFunction(() => document.title === 'asking');
    app.interrupt();
    expect(await app.ended).toBe(0);
    await app.gone();
  });

  test('quits in time though its page never answers', async () => {
    const page = await app.page();
    // Not awaited, since the loop never returns. The promise is rejected when the page goes away,
    // and the catch keeps that from failing the test.
    page
      .evaluate(() => {
        for (;;);
      })
      .catch(() => {});
    const started = Date.now();
    await app.quit();
    expect(Date.now() - started).toBeLessThan(8500);
  });
});

// The delays let the quit fall into different moments of the start. The second start on the same
// folders then shows that neither a process nor a lock is in its way.
test.each([0, 100, 300, 600])('a quit %d ms after the start leaves nothing behind', async (delay) => {
  const app = await startApp({ env });
  await new Promise((done) => setTimeout(done, delay));
  await app.quit();
  const next = await startApp({ env, after: app });
  await next.page();
  await next.quit();
});

test('in the background no browser runs until a launch brings a screen', async () => {
  // Takes away the headless mode and both kinds of screen, so a browser has nowhere to show itself
  // until a display is given.
  const withoutScreen = { ...env, ONDRELLE_HEADLESS: undefined, DISPLAY: undefined, WAYLAND_DISPLAY: undefined };
  const app = await startApp({ env: withoutScreen, args: ['--ondrelle-background'] });
  await until('the services', () => app.output().includes('[supervisor] stage='));
  expect(browserOf(app)).toBeUndefined();
  expect(await app.launch()).toBe(0);
  // The launch itself ended with 0, because it had handed over its request. The failure is the
  // running instance's to report, and it stays alive after that.
  await until('the refusal', () => app.output().includes("The browser doesn't work"));
  await until('the notice', async () => (await app.asked())[0]?.includes('could not start'));

  const display = await startDisplay();
  // This start only passes its display on and ends. The window opens in the first instance, which
  // is why the page is asked of app and not of launch.
  const launch = await startApp({ env: { ...withoutScreen, DISPLAY: display }, after: app });
  expect(await launch.ended).toBe(0);
  const page = await app.page();
  await page.evaluate(() => localStorage.setItem('trial', 'kept'));
  await page.evaluate(() => window.ondrelle.window.close());
  await until('the window to close', () => page.isClosed());

  // Its browser may still be leaving.
  const again = await startApp({ env: { ...withoutScreen, DISPLAY: display }, after: app });
  expect(await again.ended).toBe(0);
  const driver = join(app.folders.userData, 'browser/DevToolsActivePort');
  await until('the next window', () => existsSync(driver));
  // The first line of this file is the debugging port. The test connects through it by itself,
  // because this is a second browser of the same host.
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${readFileSync(driver, 'utf8').split('\n')[0]}`);
  const another = browser.contexts()[0]!.pages()[0]!;
  await another.waitForSelector('#root > *');
  // Written in the first window, so the two browsers used the same profile, one after the other.
  expect(await another.evaluate(() => localStorage.getItem('trial'))).toBe('kept');
  await another.evaluate(() => window.ondrelle.window.close());
  await until('the window to close', () => another.isClosed());
  // Closing the window has not ended the instance in the background, so it takes an explicit stop.
  expect(await app.launch('--ondrelle-stop')).toBe(0);
  expect(await app.ended).toBe(0);
  await app.gone();
});

test('in the background speech serves other programs, a start opens a window in it, and idle time ends it', async () => {
  // One second without use is enough to end it, but not while a window is open, as the steps below
  // rely on.
  const app = await startApp({ args: ['--ondrelle-background'], env: { ONDRELLE_IDLE_SHUTDOWN_S: '1' } });
  const file = join(app.folders.userData, 'backend.json');
  // Read anew at each call, since the instance rewrites the file as its state changes.
  const published = () => JSON.parse(readFileSync(file, 'utf8')) as Record<string, unknown>;
  await until('speech', () => existsSync(file) && published()['stage'] === 'ready');
  expect(published()).toMatchObject({ pid: app.host.pid, headless: true, window: false, remote: false });
  expect((await fetch(`${String(published()['url'])}/health`)).ok).toBe(true);
  expect(browserOf(app)).toBeUndefined();

  expect(await app.launch()).toBe(0);
  const page = await app.page();
  await until('the window to be told', () => published()['window'] === true);
  await page.evaluate(() => window.ondrelle.window.close());
  await until('the window to close', () => published()['window'] === false);

  // Nobody asks it to quit: with the window closed, the idle time runs out and it ends on its own
  // with 0.
  expect(await app.ended).toBe(0);
  expect(app.output()).toContain('No terminal use for the idle period');
  // The file must go with the instance, or other programs would go on looking for a service at its
  // address.
  expect(existsSync(file)).toBe(false);
  await app.gone();
});

/**
 * Makes an executable shell script that can stand in place of the browser, and removes its folder
 * when the calling test is finished.
 */
async function browserProgram(script: string): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-browser-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  await writeFile(join(folder, 'browser'), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  return join(folder, 'browser');
}

// With a debugging pipe a browser writes to descriptor 4 and ends each message with a zero byte.
// The third program keeps to that, but sends a word that is not JSON and then stays for a minute,
// so the host cannot rely on it ending.
test.each([
  ['is missing', () => '/nowhere/browser'],
  ['ends at once', () => '/bin/false'],
  ['speaks another language', () => browserProgram("printf 'Hello\\0' >&4; sleep 60")],
])('whoever started it from a menu is told that its browser %s', async (_, program) => {
  const browser = await program();
  // The German locale shows that the message follows the user's language even though no page ever
  // opened to tell it.
  const app = await startApp({ env: { ...env, ONDRELLE_BROWSER: browser, LC_ALL: 'de_DE.UTF-8' } });
  expect(await app.ended).toBe(1);
  const told = (await app.asked()).join('\n');
  expect(told).toMatch(/^zenity --error .*konnte nicht gestartet werden\n/);
  expect(told).toContain(`Der Browser, der Ondrelle anzeigt, funktioniert nicht: ${browser}`);
});

test('whoever started it from a menu is told that its browser broke down before there was anything to see', async () => {
  // Accepts connections and never answers, so the page goes on loading and nothing can be shown.
  // The empty error handler keeps a connection broken by the kill from ending the test run.
  const silent = createServer((socket) => void socket.on('error', () => {})).listen(0, '127.0.0.1');
  onTestFinished(() => void silent.close());
  await once(silent, 'listening');
  const { port } = silent.address() as AddressInfo;
  const rules = `--host-resolver-rules='MAP ${new URL(BROWSER_ORIGIN).host} 127.0.0.1:${port}'`;
  // exec puts the real browser in the place of the shell under the same process number. It is thus
  // still a child of the host, where browserOf finds it, and the signal hits the browser itself.
  // "$@" passes on all that the host had given.
  const browser = await browserProgram(`exec '${findBrowser()}' "$@" ${rules}`);
  const app = await startApp({ env: { ...env, ONDRELLE_BROWSER: browser } });
  // Once the browser connects it is asking for the page, so it works, but has nothing to show yet.
  await once(silent, 'connection');
  process.kill(browserOf(app)!.pid, 'SIGKILL');
  expect(await app.ended).toBe(1);
  expect((await app.asked())[0]).toMatch(/^zenity --error .*could not start/);
});

test.each([0, 300])('a window that is closed %d ms after it came ends the application quietly', async (delay) => {
  // Has to come before the connection below, which is given no address of its own.
  vi.stubEnv('DISPLAY', await startDisplay());
  const desktop = await Display.connect();
  onTestFinished(() => desktop.close());
  const app = await startApp({ env: { ...env, ONDRELLE_HEADLESS: undefined } });
  // The window manager lists the windows it looks after in this property. While the list is empty
  // the first entry is undefined, and until asks again.
  const window = await until('the window', async () => (await desktop.numbers(desktop.root, '_NET_CLIENT_LIST'))[0]);
  await sleep(delay);
  // Asks the window manager to close the window, as a taskbar would. The data are a time, left at
  // 0, and the source, where 2 stands for a direct action of the user.
  await desktop.tellManager(window, '_NET_CLOSE_WINDOW', [0, 2]);
  expect(await app.ended).toBe(0);
  // Nothing was asked of the system, so no error notice came up, even when the window was closed
  // right after it appeared.
  expect(await app.asked()).toEqual([]);
  await app.gone();
});

test('an update that takes the files away under an instance in the background leaves it able to open a window', async () => {
  const old = await mkdtemp(join(tmpdir(), 'ondrelle-old-'));
  onTestFinished(() => rm(old, { recursive: true }));
  // Only main is copied, since part of it is deleted below. The rest are links, and removing the
  // folder later takes away the links, not what they lead to. The path dist is relative, so the
  // tests have to run from the project's root.
  for (const part of await readdir('dist')) {
    if (part === 'main') await cp('dist/main', join(old, part), { recursive: true });
    else await symlink(resolve('dist', part), join(old, part));
  }
  const app = await startApp({ env, args: ['--ondrelle-background'], script: join(old, 'main/index.js') });
  await until('the services', () => app.output().includes('[supervisor] stage='));
  await sleep(500);
  await rm(join(old, 'main/chunks'), { recursive: true });
  // This launch comes from the usual build, not from the copy. It finds the instance through the
  // shared folders, hands over and ends, and the old instance has to open the window without its
  // chunks.
  expect(await (await startApp({ env, after: app })).ended).toBe(0);
  await (await app.page()).waitForSelector('#root > *');
  await app.quit();
});

test('a stop with nothing to stop ends at once', async () => {
  // With no earlier application given there is no instance to reach, so this start must neither
  // wait for one nor stay as one itself.
  const app = await startApp({ env, args: ['--ondrelle-stop'] });
  expect(await app.ended).toBe(0);
  await app.gone();
});
