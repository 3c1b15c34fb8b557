/*
 * Runs the built application on a virtual screen with a fake microphone and the real speech
 * service's build as its backend, so that dictation can be tested from key to text.
 * `startDictation` comes first and hands out the page that the other helpers work from. `speak`
 * has the service make audio, while `recorderOf` and `listens` find the recorder among the pages
 * of the same browser context.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { startApp, until } from './app.ts';
import { startDisplay } from './display.ts';
import { fakeMicrophone } from './microphone.ts';
import type { Conditions } from '#speech/control/conditions.ts';
import { speechControl } from './speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
export const KEYS = ['ctrl', 'shift', 'space'];

/** The application at a desktop, ready to write down what its microphone plays while the dictation key is held. */
export async function startDictation(conditions?: Partial<Conditions>) {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-microphone-'));
  // This needs a running test: unlike `startApp`, nothing here catches the error that
  // `onTestFinished` throws in `beforeAll`.
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const [display, microphone] = await Promise.all([startDisplay(), fakeMicrophone(folder)]);
  // These values are spread over the defaults of `startApp`, so the undefined one removes its
  // headless size and the window opens on the display.
  const app = await startApp({
    env: {
      DISPLAY: display,
      ONDRELLE_HEADLESS: undefined,
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: speechControl(conditions),
      ...microphone.env,
    },
  });
  const page = await app.page();
  await until('the speech service', () =>
    page.evaluate(async () => (await window.ondrelle.backend.getStatus()).stage === 'ready'),
  );
  const ask = (path: string, body: object) =>
    page.evaluate(
      async ([address, json]) => {
        const headers = { 'content-type': 'application/json' };
        return (await fetch(`/api${address}`, { method: 'POST', headers, body: json })).ok;
      },
      [path, JSON.stringify(body)] as const,
    );
  await ask('/dictation/prefs', { enabled: true, mode: 'hold' });
  // Switching dictation on is not enough: a key pressed before the shortcut is active would go
  // unnoticed.
  await until('the dictation key', () =>
    page.evaluate(async () => (await window.ondrelle.capture.getShortcut()).active),
  );
  return { app, page, microphone, display };
}

/** The voice of the speech service. */
export async function speak(page: Page, text: string): Promise<Uint8Array> {
  const bytes = await page.evaluate(async (words) => {
    const body = new FormData();
    body.set('text', words);
    const answer = await fetch('/api/generate', { method: 'POST', body });
    return Array.from(new Uint8Array(await answer.arrayBuffer()));
  }, text);
  // The bytes leave the page as a plain array of numbers and become a `Uint8Array` again here.
  return Uint8Array.from(bytes);
}

export const recorderOf = (page: Page): Page | undefined =>
  page
    .context()
    .pages()
    .find((one) => one.url().endsWith('#/capture'));

/** The recorder's page, once it listens. */
export const listens = (page: Page): Promise<Page> =>
  until('the recorder to listen', async () => {
    // Without a recorder page the whole chain gives undefined, so `until` simply asks again.
    const recorder = recorderOf(page);
    return (await recorder?.getByText('Listening…').isVisible()) ? recorder : undefined;
  });

/** Once all words stand where they belong, which is after they stand in the history. */
export const hasWritten = (recorder: Page): Promise<void> =>
  recorder.getByText('Loading…').waitFor({ state: 'attached' });
