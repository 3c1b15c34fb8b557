import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { figure, median } from '#tests/support/figure.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const WORDS = 'Good evening, and welcome aboard.';
const ROUNDS = 7;

let app: App;
let page: Page;
beforeAll(async () => {
  const conditions = JSON.stringify({ secondsPerCharacter: 1.8 / WORDS.length });
  app = await startApp({
    env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]), KESTRANE_SPEECH_CONTROL: conditions },
  });
  page = await app.page();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).click();
  await page.getByRole('textbox', { name: 'Script' }).fill(WORDS);
});

async function bareRequest(): Promise<number> {
  const started = performance.now();
  const body = new FormData();
  body.set('text', WORDS);
  body.set('profile_id', 'demo0001');
  const answer = await fetch(`http://127.0.0.1:${app.port}/generate`, { method: 'POST', body });
  await answer.arrayBuffer();
  return performance.now() - started;
}

/** From the press of the key until the new take can be played, by the page's own clock. */
async function takeInPage(): Promise<number> {
  const measured = page.evaluate(async () => {
    const pressed = await new Promise<number>((resolve) =>
      window.addEventListener('keydown', () => resolve(performance.now()), { once: true, capture: true }),
    );
    const play = () => document.querySelector<HTMLButtonElement>('[aria-label="Latest take"] [aria-label="Play"]');
    while (play()?.disabled !== false) await new Promise((resolve) => setTimeout(resolve, 1));
    return performance.now() - pressed;
  });
  // The one key does it all; its modifier would be taken for the press.
  await page.evaluate(() => undefined);
  await page.getByRole('button', { name: 'Generate' }).press('Enter');
  const ms = await measured;
  await page.getByRole('region', { name: 'Latest take' }).getByRole('button', { name: 'Close' }).click();
  return ms;
}

figure('key press to playable sound, against a bare request for the same take', { atMost: 1.1 }, async () => {
  const own: number[] = [];
  const bare: number[] = [];
  // The first round only loads the player.
  for (let round = 0; round <= ROUNDS; round++) {
    const times = [await takeInPage(), await bareRequest()] as const;
    if (round === 0) continue;
    own.push(times[0]);
    bare.push(times[1]);
  }
  console.log(`take ${median(own).toFixed(0)} ms, bare request ${median(bare).toFixed(0)} ms`);
  return median(own) / median(bare);
});

figure('pasting and editing 100,000 characters, against a bare text area', { atMost: 1.5 }, async () => {
  const rounds = await page.evaluate(async (count) => {
    const paragraph = `${'Good evening, and welcome aboard the night train to Trieste. '.repeat(8)}\n\n`;
    const script = paragraph.repeat(Math.ceil(100_000 / paragraph.length)).slice(0, 100_000);
    const own = document.querySelector<HTMLTextAreaElement>('[data-clone-script]')!;
    const bare = document.createElement('textarea');
    bare.style.cssText = 'width: 44rem; height: 20rem; font: inherit';
    own.after(bare);

    /** Each change counts until the page is laid out again. */
    async function work(area: HTMLTextAreaElement): Promise<number> {
      area.focus();
      area.select();
      const started = performance.now();
      for (const change of [script, ...Array<string>(16).fill('x')]) {
        if (change !== script) area.setSelectionRange(50_000, 50_000);
        document.execCommand('insertText', false, change);
        await new Promise((resolve) => setTimeout(resolve, 0));
        area.getBoundingClientRect();
      }
      return performance.now() - started;
    }
    const times: { own: number; bare: number }[] = [];
    for (let round = 0; round < count; round++) times.push({ own: await work(own), bare: await work(bare) });
    bare.remove();
    return times;
  }, ROUNDS);
  const own = median(rounds.map((times) => times.own));
  const bare = median(rounds.map((times) => times.bare));
  console.log(`script ${own.toFixed(0)} ms, bare text area ${bare.toFixed(0)} ms`);
  return own / bare;
});
