import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { makeCertificate } from '#shell/chromium/certificate.ts';
import { startApp, type App } from '#tests/support/app.ts';
import { startByteSource } from '#tests/support/byte-source.ts';
import { chromiumArgs, chromiumPath } from '#tests/support/chromium.ts';
import { figure, median } from '#tests/support/figure.ts';
import { freePort } from '#tests/support/free-port.ts';

const MEGABYTES = 200;
const ROUNDS = 5;

let app: App;
let page: Page;
/** Of a server that does nothing with what it gets, over the same kind of connection as the page's own origin. */
let bare: Page;
beforeAll(async () => {
  const port = await freePort();
  await startByteSource(port, makeCertificate('127.0.0.1'));
  const browser = await chromium.launch({ executablePath: chromiumPath!, args: chromiumArgs });
  afterAll(() => browser.close());
  bare = await browser.newPage({ ignoreHTTPSErrors: true });
  await bare.goto(`https://127.0.0.1:${port}/?megabytes=0`);
  app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  page = await app.page();
  await startByteSource(app.port);
});

const transfer = (from: Page, base: string, up: boolean) =>
  from.evaluate(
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

/** Speed through the application as a part of the speed on another way. */
async function share(up: boolean, otherWay: () => Promise<number>): Promise<number> {
  const through: number[] = [];
  const other: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    through.push(await transfer(page, '/api', up));
    other.push(await otherWay());
  }
  console.log(`${up ? 'up' : 'down'}: ${median(through).toFixed(0)} ms, the other way ${median(other).toFixed(0)} ms`);
  return median(other) / median(through);
}

figure(`${MEGABYTES} MB down through the application, against the direct way`, { atLeast: 0.7 }, () =>
  share(false, () => transfer(page, `http://127.0.0.1:${app.port}`, false)),
);
// The browser itself is slow to encrypt what it sends.
figure(`${MEGABYTES} MB up through the application, against a bare server of HTTP/2`, { atLeast: 0.7 }, () =>
  share(true, () => transfer(bare, '', true)),
);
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
