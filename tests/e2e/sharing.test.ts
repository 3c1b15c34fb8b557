/*
 * Shares the studio from the owner's window and uses it from a second browser that plays the
 * phone. The port and the PIN are read from the owner's page, and the phone then goes through a
 * wrong PIN, a take with its download, the limits on a guest, and the end of the sharing. `page`
 * is the owner and `phone` the guest throughout, and several steps on one are there to be seen on
 * the other. Errors that the phone's pages don't catch are gathered from the start and judged at
 * the end.
 */
import { chromium, type Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { chromiumArgs, chromiumPath } from '#tests/support/chromium.ts';

/** To the browser a plain address of the network, which leads to another address of this machine. */
const PHONE_SEES = '192.168.178.24';
const MAPPED = `--host-resolver-rules=MAP ${PHONE_SEES} 127.0.0.2`;

/** With a browser that is as far as Safari and Firefox were in 2024. */
async function otherDevice(): Promise<Page> {
  const browser = await chromium.launch({ executablePath: chromiumPath!, args: [...chromiumArgs, MAPPED] });
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  // Runs before the scripts of a page in each document that is loaded, so the reloads further down
  // lack these features as well.
  await page.addInitScript(() => {
    // An array iterator's prototype inherits from the one that iterators have in common, which
    // carries `map`, `filter` and the rest. Hence the two steps up.
    const iterator = Reflect.getPrototypeOf(Reflect.getPrototypeOf([].values())!)!;
    const later: [object, (string | symbol)[]][] = [
      [ReadableStream.prototype, [Symbol.asyncIterator, 'values']],
      [ReadableStream, ['from']],
      [window, ['requestIdleCallback', 'cancelIdleCallback', 'MediaStreamTrackProcessor', 'scheduler', 'navigation']],
      [Document.prototype, ['caretPositionFromPoint', 'startViewTransition']],
      [Element.prototype, ['moveBefore']],
      [iterator, ['map', 'filter', 'toArray', 'some', 'every', 'find', 'take', 'drop', 'reduce', 'flatMap']],
      [Uint8Array, ['fromBase64', 'fromHex']],
      [Uint8Array.prototype, ['toBase64', 'toHex']],
      [Response.prototype, ['bytes']],
      [Intl, ['DurationFormat']],
      [Promise, ['try']],
      [RegExp, ['escape']],
      [URL, ['parse']],
    ];
    // For a name that isn't there this does nothing and doesn't throw, so the list may name more
    // than the browser in use has.
    for (const [owner, names] of later) for (const name of names) Reflect.deleteProperty(owner, name);
  });
  return page;
}

test('a scanned link opens the studio on another device, where a take is made, until the sharing ends', async () => {
  const app = await startApp({
    env: { KESTRANE_SPEECH_CONTROL: JSON.stringify({ lanAddresses: [PHONE_SEES] }), KESTRANE_SHARE_PORT: undefined },
  });
  const page = await app.page();
  await page.evaluate(() => (location.hash = '#/settings/sharing'));
  await page.getByRole('button', { name: 'Share on your network' }).click();
  await page.getByRole('button', { name: 'Turn on', exact: true }).first().click();
  await page.getByRole('img', { name: `QR code for ${PHONE_SEES}` }).waitFor();
  const pin = await page.getByText(/^\d{6}$/).innerText();
  const port = /:(\d+)/.exec(await page.getByText(`${PHONE_SEES}:`).innerText())![1];
  const studio = `http://${PHONE_SEES}:${port}/`;

  // Neither is the address of a backend: another Ondrelle says what it leads to.
  for (const url of [`http://127.0.0.1:${port}`, `${studio}?pin=${pin}`]) {
    const asked = { url, apiKey: '' };
    const found = await page.evaluate((remote) => window.ondrelle.backend.testRemote(remote), asked);
    expect(found).toMatchObject({ ok: false, kind: 'shared_studio' });
  }

  const phone = await otherDevice();
  const faults: string[] = [];
  phone.on('pageerror', ({ message }) => faults.push(message));
  // Even the right PIN doesn't open the studio under the name localhost.
  await phone.goto(`http://localhost:${port}/?pin=${pin}`);
  await phone.getByRole('heading', { name: 'Open Ondrelle by its address in numbers' }).waitFor();
  await phone.goto(studio);
  // The PIN has six digits, so "0" is wrong unless they are all zeros, which might count as the
  // same number. Then "1" is entered.
  await phone.getByRole('textbox', { name: 'PIN' }).fill(pin === '000000' ? '1' : '0');
  await phone.getByRole('button', { name: 'Connect' }).click();
  await phone.getByText('This is not the PIN').waitFor();

  await phone.goto(`${studio}?pin=${pin}#/clone`);
  await phone.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  // The PIN has to vanish from the address once it has been used, while the route behind the #
  // stays.
  expect(phone.url()).toBe(`${studio}#/clone`);
  await phone.getByRole('textbox', { name: 'Script' }).fill('Hello from the sofa.');
  await phone.getByRole('button', { name: 'Generate' }).click();
  const take = phone.getByRole('region', { name: 'Latest take' });
  await take.getByRole('button', { name: 'Play' }).click();
  // The wait begins before the click, or the event could pass unheard.
  const download = phone.waitForEvent('download');
  await take.getByRole('button', { name: 'Save file' }).click();
  expect(await (await download).failure()).toBeNull();
  expect(await phone.getByRole('link', { name: 'Projects' }).count()).toBeGreaterThan(0);
  expect(await phone.getByRole('link', { name: 'Integrations' }).count()).toBe(0);
  await phone.evaluate(() => (location.hash = '#/settings'));
  // `count()` doesn't wait. Without a link that is known to appear, a count of 0 could merely mean
  // that the list isn't drawn yet.
  await phone.getByRole('link', { name: 'Appearance' }).waitFor();
  expect(await phone.getByRole('link', { name: 'Sharing' }).count()).toBe(0);

  // What only the owner may do isn't offered.
  await phone.evaluate(() => (location.hash = '#/dub'));
  await phone.getByRole('button', { name: 'Choose file' }).first().waitFor();
  expect(await phone.getByRole('textbox', { name: 'Paste a video link' }).count()).toBe(0);
  expect(await phone.getByRole('button', { name: 'Speed and quality' }).count()).toBe(0);
  await phone.evaluate(() => (location.hash = '#/transcriptions'));
  await phone.getByRole('button', { name: 'Dictation' }).click();
  // Plain http from an address other than the machine's own is no secure context, and browsers
  // then withhold the microphone.
  await phone.getByText('Browsers give the microphone only to pages that come over https').waitFor();

  const openCanvas = async () => {
    await phone.goto(`${studio}#/workflows`);
    // Going to an address that differs only behind the # doesn't load the document again, so a
    // permission changed meanwhile might not show without the reload.
    await phone.reload();
    await phone.getByRole('main').getByRole('heading', { name: 'Workflows', exact: true }).waitFor();
  };
  const calls = phone.getByRole('main').getByRole('button', { name: 'Calls', exact: true });
  await openCanvas();
  expect(await calls.count()).toBe(0);
  // Sent from the owner's page, as the phone is the one to be permitted. The count of 0 before and
  // the click after show that this setting makes the difference.
  await page.evaluate(async () => {
    const body = JSON.stringify({ allow_remote_control: true });
    await fetch('/api/calls/settings', { method: 'PUT', headers: { 'Content-Type': 'application/json' }, body });
  });
  await openCanvas();
  await calls.click();
  await phone.getByText('No calls yet').waitFor();

  // Opened while the other computer still answers, because afterwards the phone has only what it
  // has already loaded.
  await phone.evaluate(() => (location.hash = '#/clone'));
  await phone.getByRole('button', { name: 'Generate' }).waitFor();
  await page.getByRole('button', { name: 'Stop sharing' }).click();
  await page.getByRole('button', { name: 'Share on your network' }).waitFor();
  await phone.getByRole('alert').filter({ hasText: 'The other computer does not answer' }).waitFor();
  // A part that the phone hasn't loaded yet: the studio stays, instead of an error of the browser.
  await phone.getByRole('button', { name: 'Generate' }).click();
  await phone.getByText('The backend does not answer').waitFor();
  await phone.evaluate(() => (location.hash = '#/settings/appearance'));
  await phone.getByRole('main').getByText('The other computer does not answer').waitFor();
  await expect(phone.goto(studio)).rejects.toThrow('ERR_CONNECTION_REFUSED');
  expect(faults).toEqual([]);
  await app.quit();
});
