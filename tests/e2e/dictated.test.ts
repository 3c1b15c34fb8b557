import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { startDisplay } from '#tests/support/display.ts';
import { fakeMicrophone } from '#tests/support/microphone.ts';
import { openOtherProgram } from '#tests/support/other-program.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const KEYS = ['ctrl', 'shift', 'space'];

async function startAtDesktop() {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-microphone-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const [display, microphone] = await Promise.all([startDisplay(), fakeMicrophone(folder)]);
  const app = await startApp({
    env: {
      DISPLAY: display,
      ONDRELLE_HEADLESS: undefined,
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: '{}',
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
  await until('the dictation key', () =>
    page.evaluate(async () => (await window.ondrelle.capture.getShortcut()).active),
  );
  return { app, page, ask, microphone, other: await openOtherProgram(display) };
}

/** The voice of the speech service. */
async function speak(page: Page, text: string): Promise<Uint8Array> {
  const bytes = await page.evaluate(async (words) => {
    const body = new FormData();
    body.set('text', words);
    const answer = await fetch('/api/generate', { method: 'POST', body });
    return Array.from(new Uint8Array(await answer.arrayBuffer()));
  }, text);
  return Uint8Array.from(bytes);
}

/** The microphone is open, and whoever speaks is heard. */
const listens = (page: Page) =>
  until('the recorder to listen', async () => {
    const recorder = page
      .context()
      .pages()
      .find((one) => one.url().endsWith('#/capture'));
    return recorder?.getByText('Listening…').isVisible();
  });

test('two sentences said with the key held stand in the other program, with focus and clipboard as they were', async () => {
  const { page, microphone, other } = await startAtDesktop();
  const sentences = ['The proofs arrived this morning.', 'Could we move the launch to the second week of March?'];
  const takes = [];
  for (const sentence of sentences) takes.push(await speak(page, sentence));
  const seconds = await microphone.play(takes, 2);
  await other.copy('copied before');
  await other.press(...KEYS);
  await listens(page);
  await sleep(seconds * 1000);
  await other.letGo(...KEYS);
  const history = () =>
    page.evaluate(() =>
      (JSON.parse(localStorage.getItem('kstr_transcriptions') ?? '[]') as { text: string }[]).map(({ text }) => text),
    );
  await expect.poll(history).toEqual(sentences.toReversed());
  expect(await other.focused()).toBe('Letter');
  expect(await other.clipboard()).toBe('copied before');
  expect(await other.written()).toBe(sentences.join(' '));
});
