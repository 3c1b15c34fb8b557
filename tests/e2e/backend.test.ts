/*
 * Follows one speech service from its start through a crash and a restart, from the side of the
 * page. The state is read in two ways: by asking for it, and from the changes pushed to a listener
 * that is set up first. The two are compared with what the page can reach at that moment. At the
 * end the application itself is killed, and what it started has to go too.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { OndrelleBridge } from '#bridge/table.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { startApp, until, type App } from '#tests/support/app.ts';
import { processesWith } from '#tests/support/processes.ts';

type Bridged = { ondrelle: OndrelleBridge };

const SPEECH_SERVICE = join(import.meta.dirname, '../../dist/speech/index.js');
const speechProcess = (app: App) =>
  processesWith(app.folders.root).find(({ command }) => command.includes(SPEECH_SERVICE));

test('the page talks to the speech service and follows it through a crash and a restart', async () => {
  const app = await startApp();
  const page = await app.page();
  await page.evaluate(() => {
    const seen: BackendStatus[] = [];
    // Kept on window so that later calls into the page can read it. A reload would empty it.
    Object.assign(window, { seen });
    (window as never as Bridged).ondrelle.backend.onStatus((status) => void seen.push(status));
  });
  const status = () => page.evaluate(() => (window as never as Bridged).ondrelle.backend.getStatus());
  const reaches = (stage: BackendStatus['stage']) =>
    until(`the stage ${stage}`, async () => {
      const now = await status();
      return now.stage === stage ? now : undefined;
    });

  await reaches('ready');
  expect(await page.evaluate(async () => (await fetch('/api/health')).json())).toMatchObject({ status: 'ok' });
  const event = await page.evaluate(async () => {
    // Refusal also resolves the promise, so a failed connection shows up as 'refused' in the check
    // and does not leave the test waiting.
    const socket = new WebSocket(await (window as never as Bridged).ondrelle.backend.websocketUrl('/ws/events'));
    return await new Promise((resolve) => {
      socket.onopen = () => resolve('open');
      socket.onerror = () => resolve('refused');
    });
  });
  expect(event).toBe('open');

  process.kill(speechProcess(app)!.pid, 'SIGSEGV');
  expect(await reaches('crashed')).toMatchObject({
    exitSignal: 'SIGSEGV',
    failure: { code: 'NATIVE_ACCESS_VIOLATION' },
  });
  // Asked before the restart: without a service the page still gets a proper answer, a 503, and
  // not a failed request.
  expect(await page.evaluate(async () => (await fetch('/api/health')).status)).toBe(503);
  await page.evaluate(() => (window as never as Bridged).ondrelle.backend.restart());
  await reaches('ready');
  const pushed = await page.evaluate(() =>
    (window as never as { seen: BackendStatus[] }).seen.map(({ stage }) => stage),
  );
  // Repeats in a row are folded, so 'starting', 'starting', 'ready' counts as 'starting', 'ready'.
  // Of the rest the last five count, since how many came before the crash does not matter here.
  expect(pushed.filter((stage, index) => stage !== pushed[index - 1]).slice(-5)).toEqual([
    'attaching',
    'crashed',
    'attaching',
    'starting',
    'ready',
  ]);

  app.host.kill('SIGKILL');
  await app.gone();
});
