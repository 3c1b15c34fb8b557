/*
 * Measures how much the window does while little is happening. One test records when the page asks
 * for the install status and compares the gaps between requests as the backend goes from ready to
 * unresponsive and back, and then as the page becomes hidden. The other counts requests for
 * animation frames in an idle window. Both work with real time, so the pauses between steps are
 * part of what is tested.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SHERPA_TINY } from '#shared/utils/models-and-engines.ts';
import type { BackendStage } from '#shared/wire/backend.ts';
import { startApp, until } from '#tests/support/app.ts';
import { startHub } from '#tests/support/installs.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const SCRIPTS = join(import.meta.dirname, '../../dist/page/assets');
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('polls slow down while the backend is busy, and stop while nobody looks', async () => {
  const hub = await startHub();
  hub.seconds = 600;
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: '{}',
      HF_ENDPOINT: hub.url,
    },
  });
  const page = await app.page();
  const reaches = (wanted: BackendStage) =>
    until(
      `the stage ${wanted}`,
      () => page.evaluate(async (stage) => (await window.ondrelle.backend.getStatus()).stage === stage, wanted),
      40_000,
    );
  // Sends the request from within the page, so it takes the same way as the page's own calls.
  // Without a body the spread adds nothing to the options.
  const ask = (method: string, path: string, body?: object) =>
    page.evaluate(
      async (request) => {
        const response = await fetch(`/api${request.path}`, {
          method: request.method,
          headers: { 'content-type': 'application/json' },
          ...(request.body && { body: JSON.stringify(request.body) }),
        });
        return (await response.json()) as unknown;
      },
      { method, path, body },
    );
  await reaches('ready');

  // A long download is the reason to poll.
  await ask('POST', '/models/install', { repo_id: SHERPA_TINY });
  const polls: number[] = [];
  // The listener belongs to the page object and outlives the reload below.
  page.on('request', (request) => request.url().endsWith('/models/install/status') && polls.push(Date.now()));
  await page.reload();
  await until('some polls', () => polls.length > 3);
  // The smallest gap between neighbours: polls at 0, 2000 and 5000 give 2000 and 3000, so 2000.
  // With fewer than two entries it is Infinity, which is why the callers wait for several polls
  // first.
  const shortest = () => Math.min(...polls.slice(1).map((at, index) => at - polls[index]!));
  expect(shortest()).toBeLessThan(4000);

  // A health answer held back for a minute is what brings the stage to 'unresponsive'.
  const rules = [{ on: 'GET /health', delayMs: 60_000 }];
  await ask('PUT', '/control', { conditions: { rules } });
  await reaches('unresponsive');
  await pause(2500);
  // Emptied in place, since the listener keeps pushing to this same array. Gaps from the faster
  // rhythm would otherwise decide the minimum.
  polls.length = 0;
  await until('polls of a busy backend', () => polls.length > 2, 30_000);
  expect(shortest()).toBeGreaterThan(4500);

  await ask('PUT', '/control', { conditions: {} });
  await reaches('ready');
  await page.evaluate(() => {
    // An own property hides the one from the prototype. Setting it fires nothing, so the event is
    // dispatched by hand.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // Leaves time for a poll that was already due before counting starts.
  await pause(5500);
  polls.length = 0;
  await pause(7000);
  expect(polls).toEqual([]);
  await app.quit();
});

test('a window in which nothing happens draws nothing, with the players loaded', async () => {
  const app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  const page = await app.page();
  // Those of earlier builds may still lie there.
  const players = readdirSync(SCRIPTS).filter((name) =>
    readFileSync(join(SCRIPTS, name)).includes('data-media-player'),
  );
  // Resource names are full URLs, so their endings are compared. One match is enough.
  const isLoaded = (files: string[]) =>
    performance.getEntriesByType('resource').some(({ name }) => files.some((file) => name.endsWith(file)));
  await page.waitForFunction(isLoaded, players);
  await pause(2000);
  const frames = await page.evaluate(async () => {
    // Bound to window, because the browser's function refuses another `this`. The replacement
    // counts and passes on, so drawing itself goes on as before.
    const ask = window.requestAnimationFrame.bind(window);
    let asked = 0;
    window.requestAnimationFrame = (draw) => {
      asked += 1;
      return ask(draw);
    };
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return asked;
  });
  expect(frames).toBeLessThan(5);
});
