/*
 * Takes a script through generating, playing, saving and deleting in the real application, with
 * the built speech service behind it. `start` joins the two, and `order` changes how the service
 * behaves while it runs, so that a test can slow it down, make it fail or cut it off. The tests
 * cover the ordinary way, the way by keyboard and announcements alone, the sudden end of the host,
 * and takes that are stopped or break off. Where a test starts a second time it passes the first
 * application as `after`, and expects the words to be there still.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { Conditions } from '#speech/control/conditions.ts';
import { startApp, until, type App, type AppOptions } from '#tests/support/app.ts';
import { secondLater } from '#tests/support/second-later.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const WORDS = 'Good evening, and welcome aboard the night train to Trieste.';

/**
 * `env` stands after the spread, so an `env` among the options would be replaced and not merged.
 */
const start = (options: AppOptions = {}) =>
  startApp({
    ...options,
    env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]), KESTRANE_SPEECH_CONTROL: speechControl() },
  });

const script = (page: Page) => page.getByRole('textbox', { name: 'Script' });
const generate = (page: Page) => page.getByRole('button', { name: 'Generate' });
const latest = (page: Page) => page.getByRole('region', { name: 'Latest take' });

/** As a newcomer: nothing is there but the voice that comes with the application. */
async function chooseVoiceAndWrite(page: Page, words = WORDS) {
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await script(page).fill(words);
}

/**
 * Tells the running service its conditions. The tests pass an empty object to get back to ordinary
 * behaviour before the next attempt.
 */
const order = async (app: App, conditions: Partial<Conditions>) => {
  const body = JSON.stringify({ conditions });
  const answer = await fetch(`http://127.0.0.1:${app.port}/control`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json' },
    body,
  });
  expect(answer.status).toBe(200);
};

/** The loudest sample, of 1. */
function peakOf(wav: Buffer): number {
  // Skips the 44 bytes of the header. An odd last byte is dropped, as samples take two bytes each:
  // of 1001 bytes, 1000 count, which leaves 956 for 478 samples. `slice` copies, so the samples
  // start at 0 even if the buffer lies at an odd offset in its memory, which Int16Array would
  // refuse.
  const samples = new Int16Array(wav.buffer.slice(wav.byteOffset + 44, wav.byteOffset + (wav.length & ~1)));
  // A sample of 16384 gives 0.5. Without samples the result is 0.
  return samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0) / 32_768;
}

test('from the first start to a saved take, which is there again the next day', async () => {
  const app = await start();
  const page = await app.page();
  await chooseVoiceAndWrite(page);
  // A key press doesn't wait for the button to be ready, as a click would, so the test has to.
  await expect.poll(() => generate(page).isEnabled()).toBe(true);
  await page.keyboard.press('Control+Enter');
  const take = latest(page);
  await take.getByRole('button', { name: 'Play' }).click();
  // The time played must have moved on by at least a second, which shows that sound really runs.
  await take.getByText(/^0:0[1-9] \//).waitFor();

  const file = join(app.folders.home, 'Night train.wav');
  // The answer is laid ready before the click that opens the dialog.
  await app.answerDialogs(file);
  await take.getByRole('button', { name: 'Save file' }).click();
  await page.getByText(`Saved as ${file}`).waitFor();
  const sound = await readFile(file);
  expect(sound.subarray(0, 4).toString()).toBe('RIFF');
  expect(peakOf(sound)).toBeGreaterThan(0.1);

  await app.quit();
  const again = await start({ after: app });
  const nextDay = await again.page();
  await expect.poll(() => script(nextDay).inputValue()).toBe(WORDS);
  await nextDay.getByRole('button', { name: 'Takes', exact: true }).click();
  const library = nextDay.getByRole('complementary', { name: 'Voice' });
  await library.getByText(WORDS).waitFor();
  await again.quit();
});

/** What a screen reader says by itself. Whatever stands in a button is only its name. */
async function listen(page: Page): Promise<() => Promise<string[]>> {
  // The array stays in the page, where the observer goes on filling it, and the returned function
  // fetches its present content at each call. A reload of the page would end this.
  const said = await page.evaluateHandle(() => {
    const texts: string[] = [];
    new MutationObserver((changes) => {
      for (const { target, addedNodes } of changes)
        for (const node of [target, ...addedNodes]) {
          // A change of characters is reported for a text node, which has no `closest`, so the
          // search for the live region starts at its parent.
          const element = node instanceof Element ? node : node.parentElement;
          const region = element?.closest('[aria-live=polite],[role=alert],[role=status],output');
          if (region?.textContent && !region.closest('button')) texts.push(region.textContent);
        }
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
    return texts;
  });
  return () => said.jsonValue();
}

test('a take is made, heard, saved and deleted by keyboard and ear alone, also after one that failed', async () => {
  const app = await start();
  const page = await app.page();
  const said = await listen(page);
  // The match has to cover the whole announcement: "Generating…" isn't heard in a longer text.
  // Where other words may stand around, the pattern says so with `.*`.
  const hear = (words: string | RegExp) =>
    until(`to hear ${words}`, async () => (await said()).some((text) => text.match(words)?.[0] === text));
  const holdsFocus = (target: Locator) => target.evaluate((element) => element === document.activeElement);
  // Presses Tab before it looks, so a target that already has the focus is left first. After 60
  // steps it gives up, which keeps an unreachable control from hanging the test.
  const goTo = async (target: Locator) => {
    for (let steps = 0; steps < 60; steps++) {
      await page.keyboard.press('Tab');
      if (await holdsFocus(target)) return;
    }
    throw new Error(`The keyboard doesn’t reach ${await target.ariaSnapshot()}`);
  };
  const use = async (target: Locator) => {
    await goTo(target);
    await page.keyboard.press('Enter');
  };

  await use(page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }));
  await goTo(script(page));
  await page.keyboard.press('Control+A');
  await page.keyboard.insertText(WORDS);
  await order(app, { rules: [{ on: 'POST /generate', status: 500, body: { detail: 'The voice is hoarse.' } }] });
  await page.keyboard.press('Control+Enter');
  await hear(/.*The voice is hoarse\..*/);
  expect(await said()).not.toContain('Your take is ready');

  await order(app, {});
  // The failure must not have moved the focus, so that the same keys can be pressed again at once.
  expect(await holdsFocus(script(page))).toBe(true);
  await page.keyboard.press('Control+Enter');
  await hear('Generating…');
  await hear('Your take is ready');
  await use(latest(page).getByRole('button', { name: 'Play' }));
  await latest(page).getByRole('button', { name: 'Pause' }).waitFor();
  const file = join(app.folders.home, 'Night train.wav');
  await app.answerDialogs(file);
  await use(latest(page).getByRole('button', { name: 'Save file' }));
  await hear(new RegExp(`.*Saved as ${file}.*`));

  await use(page.getByRole('button', { name: 'Takes', exact: true }));
  await until('the list to have the focus', () => holdsFocus(page.getByRole('tabpanel', { name: 'Recent takes' })));
  const take = page.getByRole('complementary', { name: 'Voice' }).getByRole('group', { name: WORDS.slice(0, 12) });
  await use(take.getByRole('button', { name: 'Delete take' }));
  await take.waitFor({ state: 'detached' });
  // The deleted row took its focused button along. The focus has to land on a control that still
  // exists, or a keyboard user would start over from the top.
  expect(await holdsFocus(page.getByRole('button', { name: 'All takes' }))).toBe(true);

  await page.getByRole('link', { name: 'Projects' }).focus();
  await page.keyboard.press('Enter');
  await until('the new page to be named', () => holdsFocus(page.getByRole('heading', { level: 1, name: 'Projects' })));
  await app.quit();
});

test('a script outlives the end of the host, one second after the last letter', async () => {
  const app = await start();
  const page = await app.page();
  await chooseVoiceAndWrite(page, '');
  // Letter by letter, like somebody typing, so that saving is put off and taken up as in real use.
  await script(page).pressSequentially(WORDS);
  await secondLater(page);
  // SIGKILL leaves the host no chance to save on its way out, so what comes back must have been
  // stored before.
  app.host.kill('SIGKILL');
  await app.ended;
  await app.gone();
  const again = await start({ after: app });
  await expect.poll(async () => script(await again.page()).inputValue()).toBe(WORDS);
  await again.quit();
});

test('a take that is stopped or breaks off leaves the words, says why, and lets the next one work', async () => {
  const app = await start();
  const page = await app.page();
  await chooseVoiceAndWrite(page);
  const failure = page.getByRole('alert');
  const works = async () => {
    await order(app, {});
    // Two quick clicks must still end in a take. It is closed afterwards so that the next wait for
    // the latest take can't be met by this one.
    await generate(page).dblclick();
    await latest(page).waitFor();
    await latest(page).getByRole('button', { name: 'Close' }).click();
    expect(await script(page).inputValue()).toBe(WORDS);
  };

  // Each condition draws out one stage, so that its label can be seen and the take stopped in the
  // midst of it.
  const stages: [stage: string, conditions: Partial<Conditions>][] = [
    ['Loading model…', { loadStageMs: 2000 }],
    ['Generating…', { secondsPerCharacter: 1 }],
    ['Receiving audio…', { rules: [{ on: 'POST /generate', bytesPerSecond: 10_000 }] }],
  ];
  for (const [stage, conditions] of stages) {
    await order(app, conditions);
    await generate(page).click();
    await page.getByRole('button', { name: stage }).waitFor();
    await page.getByRole('button', { name: 'Stop generating' }).click();
    await generate(page).waitFor();
    // Stopping on purpose is no failure, so no alert may appear. The wait for the button comes
    // first because `count()` looks only once.
    expect(await failure.count()).toBe(0);
  }
  await works();

  await order(app, { rules: [{ on: 'POST /generate', cutAfter: 20_000 }] });
  await generate(page).click();
  await failure.getByText('The backend does not answer.').waitFor();
  await works();

  await order(app, { secondsPerCharacter: 1 });
  await generate(page).click();
  await page.getByRole('button', { name: 'Generating…' }).waitFor();
  const body = JSON.stringify({ signal: 'SIGKILL' });
  const headers = { 'content-type': 'application/json' };
  await fetch(`http://127.0.0.1:${app.port}/control/exit`, { method: 'POST', headers, body });
  const stage = () => page.evaluate(async () => (await window.ondrelle.backend.getStatus()).stage);
  // Without waiting for the crash to be noticed, the later wait for "ready" could be met by the
  // state from before it.
  await until('the host to notice', async () => (await stage()) === 'crashed');
  await page.evaluate(() => window.ondrelle.backend.restart());
  await until('the service to be back', async () => (await stage()) === 'ready');
  // The restart must not wipe out the reason why the take was lost.
  await failure.getByText('The backend does not answer.').waitFor();
  await works();
  await app.quit();
});
