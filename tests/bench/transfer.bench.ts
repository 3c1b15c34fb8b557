import type { Page } from 'playwright-core';
import { beforeAll } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { startByteSource } from '#tests/support/byte-source.ts';
import { figure, median } from '#tests/support/figure.ts';

const MEGABYTES = 200;
const ROUNDS = 5;

let app: App;
let page: Page;
beforeAll(async () => {
  app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  page = await app.page();
  await startByteSource(app.port);
});

const transfer = (base: string, up: boolean) =>
  page.evaluate(
    async ({ address, megabytes, sends }) => {
      const body = sends ? new Blob(Array.from({ length: megabytes }, () => new Uint8Array(1 << 20))) : null;
      const started = performance.now();
      const answer = await fetch(address, body ? { method: 'POST', body } : {});
      const reader = answer.body!.getReader();
      while (!(await reader.read()).done);
      return performance.now() - started;
    },
    { address: `${base}/transfer?megabytes=${MEGABYTES}`, megabytes: MEGABYTES, sends: up },
  );

/** Speed through the application as a part of the speed without it. */
async function share(up: boolean): Promise<number> {
  const through: number[] = [];
  const direct: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    through.push(await transfer('/api', up));
    direct.push(await transfer(`http://127.0.0.1:${app.port}`, up));
  }
  console.log(`${up ? 'up' : 'down'}: ${median(through).toFixed(0)} ms, direct ${median(direct).toFixed(0)} ms`);
  return median(direct) / median(through);
}

figure(`${MEGABYTES} MB down through the application, against the direct way`, { atLeast: 0.7 }, () => share(false));
figure(`${MEGABYTES} MB up through the application, against the direct way`, { atLeast: 0.7 }, () => share(true));
figure("the host's highest memory meanwhile, in parts of 150 MB", { atMost: 1 }, () =>
  Promise.resolve(app.highestMemory() / 150),
);

figure("a bridge call, against a request to the page's own origin", { atMost: 1 }, async () => {
  const [call, request] = await page.evaluate(async () => {
    const times: [number[], number[]] = [[], []];
    for (let round = 0; round < 400; round++) {
      const started = performance.now();
      await window.ondrelle.window.isMaximized();
      const between = performance.now();
      await (await fetch('/none.txt')).text();
      times[0].push(between - started);
      times[1].push(performance.now() - between);
    }
    return times;
  });
  console.log(`bridge call ${median(call).toFixed(2)} ms, request ${median(request).toFixed(2)} ms`);
  return median(call) / median(request);
});
