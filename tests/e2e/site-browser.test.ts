/*
 * Puts hostile or broken sites into the application's site view and watches both sides: what the
 * view reports through `window.ondrelle.browser.state()`, and what a local server receives. The
 * curious site posts the outcome of its own attempts, so the first test compares that report with
 * the walls it expects. The framed site is judged by the words copied and the paths requested, the
 * unreachable one by the number of requests. Clicks go to fixed positions in the view, so the
 * styles of the pages and the positions in the tests have to change together.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { processesWith } from '#tests/support/processes.ts';

/** A site that tries what it can, and tells its server how far it came. */
const SITE = `<!doctype html><title>A curious site</title>
<style>body { margin: 0 } input, a { position: absolute; left: 20px; width: 200px; height: 40px }</style>
<input style="top: 20px">
<a style="top: 80px" target="_blank" href="/next">Next</a>
<a style="top: 140px" href="file:///etc/passwd">Secrets</a>
<script type="module">
  const tell = (what) => fetch('/tell', { method: 'POST', body: JSON.stringify(what) });
  document.querySelector('input').oninput = ({ target }) => tell({ typed: target.value });
  const outcome = (attempt) => attempt.then(() => 'works', () => 'refused');
  // Only the first page is told where the backend is.
  const backend = location.hash.slice(1);
  const seen = document.cookie + (localStorage.seen ?? '');
  document.cookie = 'seen=1; max-age=9999';
  localStorage.seen = 'yes';
  const asked = ['microphone', 'camera', 'geolocation', 'notifications', 'clipboard-read'];
  const states = await Promise.all(asked.map((name) => navigator.permissions.query({ name })));
  await tell({
    seen,
    granted: asked.filter((_, at) => states[at].state !== 'denied'),
    bridge: typeof ondrelle + typeof __ondrelleHost,
    microphone: await outcome(navigator.mediaDevices.getUserMedia({ audio: true })),
    application: await outcome(fetch('https://ondrelle.localhost/index.html', { mode: 'no-cors' })),
    backend: backend && (await outcome(fetch(backend + '/system/info'))),
  });
</script>`;

/** Opens windows that nobody has asked for, and has its words two frames deep, the outer one in a process of its own. */
const FRAMED_SITE = `<!doctype html><title>A framed site</title>
<style>body { margin: 0 } iframe, input { display: block; border: 0; width: 300px; height: 40px }</style>
<script>
  open('/unasked');
  Object.assign(document.createElement('a'), { href: '/unasked', target: '_blank' }).click();
  const frame = document.createElement('iframe');
  if (top === self) frame.src = 'http://localhost:' + location.port;
  else frame.srcdoc = '<body style="margin: 0"><input style="width: 300px; height: 40px" value="Words of a frame">';
  document.documentElement.append(frame);
</script>`;

/**
 * Serves the same page for any path and keeps two records: `told` has the parsed bodies of the
 * POST requests, `opened` the paths of the others except the icon. Port 0 lets the system choose a
 * free port, which is known only once the server listens.
 */
async function startSite(site = SITE) {
  const told: object[] = [];
  const opened: string[] = [];
  const server = createServer((request, response) => {
    if (request.method === 'POST') void text(request).then((body) => told.push(JSON.parse(body) as object));
    else if (request.url !== '/favicon.ico') opened.push(request.url!);
    response.writeHead(200, { 'content-type': 'text/html' }).end(site);
  }).listen(0, '127.0.0.1');
  await new Promise((resolve) => server.once('listening', resolve));
  onTestFinished(() => void server.close());
  return { told, opened, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/` };
}

test('a site in the window gets no permission, sees nothing of the application, and leaves nothing behind', async () => {
  const { told, opened, address } = await startSite();
  const app = await startApp();
  const page = await app.page();
  const state = () => page.evaluate(() => window.ondrelle.browser.state());
  const open = async () => {
    // The backend's address travels behind the #, which a browser doesn't send to the server, so
    // `opened` still shows a plain "/".
    await page.evaluate((url) => window.ondrelle.browser.open(url), `${address}#http://127.0.0.1:${app.port}`);
    await expect.poll(state).toMatchObject({ title: 'A curious site', loading: false, error: '' });
  };
  // An empty `granted` means that the five permissions are denied outright, since a state of
  // "prompt" would be listed too. `bridge` joins the types of two names, each "undefined" where
  // the name doesn't exist.
  const walls = {
    seen: '',
    granted: [],
    bridge: 'undefinedundefined',
    microphone: 'refused',
    application: 'refused',
    backend: 'refused',
  };
  await open();
  // `splice(0)` empties the list while reading it, so these reports don't mix with those of the
  // next steps.
  await expect.poll(() => told.splice(0)).toEqual([walls]);

  const click = async (x: number, y: number) => page.locator('[data-site-view]').click({ position: { x, y } });
  // The field begins at 20 pixels from the top and is 40 high, so y = 40 hits its middle. In the
  // same way 160 hits the link to a file and 100 the link to /next.
  await click(50, 40);
  await page.keyboard.type('a');
  // Inserted without key events, much as an input method delivers its text.
  await page.keyboard.insertText('γ好');
  await expect.poll(() => told.at(-1)).toEqual({ typed: 'aγ好' });
  await click(50, 160);
  await click(50, 100);
  // The link asks for a new window but has to open in this same view, with a way back. The file
  // link clicked before must have led nowhere.
  await expect.poll(state).toMatchObject({ url: `${address}next`, canGoBack: true, loading: false });
  expect(opened).toEqual(['/', '/next']);

  const runs = () => processesWith(app.folders.root).some(({ command }) => command.includes('Site view'));
  // Proves that the search does find the process, as otherwise the wait for its end would succeed
  // without showing anything.
  expect(runs()).toBe(true);
  await page.keyboard.press('Escape');
  await expect.poll(state).toBeNull();
  await until('the end of its browser', () => !runs());
  // The typed text and the visit to /next have reported as well. The second visit must then find
  // `seen` empty again, although the first left a cookie and an entry in the local storage.
  told.length = 0;
  await open();
  await expect.poll(() => told).toEqual([walls]);
});

test('a site’s words are copied out of any frame, and windows that it opens unasked stay closed', async () => {
  const { opened, address } = await startSite(FRAMED_SITE);
  const page = await (await startApp()).page();
  const copied: string[] = [];
  await page.exposeFunction('noteCopy', (text: string) => void copied.push(text));
  await page.evaluate(async (url) => {
    // Copies land in `copied` instead of the real clipboard, so the test can read them and
    // disturbs nobody's clipboard.
    navigator.clipboard.writeText = (window as unknown as { noteCopy: (text: string) => Promise<void> }).noteCopy;
    await window.ondrelle.browser.open(url);
  }, address);
  const state = () => page.evaluate(() => window.ondrelle.browser.state());
  await expect.poll(state).toMatchObject({ title: 'A framed site', url: address, loading: false });

  const site = page.locator('[data-site-view]');
  // Below the frame, which is 40 pixels high, nothing is selected, so this first copy must add
  // nothing to the list.
  await site.click({ position: { x: 50, y: 200 } });
  await page.keyboard.press('Control+C');
  await site.click({ position: { x: 50, y: 20 } });
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Control+X');
  await expect.poll(() => copied).toEqual(['Words of a frame']);
  // One request is for the page and one for its frame from localhost. The inner frame has its
  // content inline and asks for nothing, and "/unasked" must not turn up.
  expect(opened).toEqual(['/', '/']);
});

test('a site that can’t be reached stays reported until somebody tries again', async () => {
  let tries = 0;
  const server = createServer((request) => {
    tries++;
    request.socket.destroy();
  }).listen(0, '127.0.0.1');
  await new Promise((resolve) => server.once('listening', resolve));
  onTestFinished(() => void server.close());
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const page = await (await startApp()).page();
  await page.evaluate((url) => window.ondrelle.browser.open(url), address);
  const notice = page.getByText('That did not work');
  await notice.waitFor();
  // Counted only once the notice stands, since more than one request may have gone out before it.
  const before = tries;
  // The browser itself would try again after a second.
  await sleep(2500);
  expect(tries).toBe(before);
  expect(await notice.isVisible()).toBe(true);
});
