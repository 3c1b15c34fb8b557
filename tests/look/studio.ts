import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startApp, until, type App } from '#tests/support/app.ts';
import { layOutHeritage } from '#tests/support/heritage.ts';
import { speechControl } from '#tests/support/speech-control.ts';
import { goTo, rest, speak } from './turns.ts';

export interface Studio {
  app: App;
  page: Page;
}

/** The application as it was built for the look, in that language and with everything that people keep in it. */
export async function openStudio(built: string, code: string, firstStart = false): Promise<Studio> {
  const app = await startApp({
    script: join(built, 'main/index.js'),
    env: {
      // Dialogs of the system have its language.
      LC_ALL: `${code}.UTF-8`,
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, join(built, 'speech/index.js')]),
      KESTRANE_SPEECH_CONTROL: speechControl(),
    },
    ...(firstStart ? { firstStart } : { layOut: layOutHeritage }),
  });
  const page = await app.page();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await until('the speech backend', () =>
    fetch(`http://127.0.0.1:${app.port}/health`).then(
      ({ ok }) => ok,
      () => false,
    ),
  );
  await speak(page, code);
  await page.waitForFunction((lang) => document.documentElement.lang === lang, code);
  // What has time until the first page stands comes after it.
  await rest(page, 1000);
  return { app, page };
}

/** Opens a page as it is at first: a visit to another one closes whatever was open. */
export async function arrive(page: Page, address: string): Promise<void> {
  for (let times = 0; times < 2; times++) await page.keyboard.press('Escape');
  await goTo(page, '/nowhere');
  await rest(page, 50);
  await goTo(page, address);
  await rest(page, 150);
}

/** From now on whatever the page asks of the speech backend by these calls goes wrong. */
export const refuse = ({ app }: Studio, calls: string) =>
  fetch(`http://127.0.0.1:${app.port}/control`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      conditions: { rules: [{ on: 'GET /health' }, { on: calls, status: 500, body: { detail: '…' } }] },
    }),
  });
