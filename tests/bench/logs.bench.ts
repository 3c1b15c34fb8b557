import { appendFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeAll } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { figure, median } from '#tests/support/figure.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');
const ROUNDS = 7;
const SHORT = 1000;
const LONG = 200_000;
const WORK = ['open', 'follow', 'filter'] as const;
const noTimes = () => ({ open: [] as number[], follow: [] as number[], filter: [] as number[] });
const taken = { [SHORT]: noTimes(), [LONG]: noTimes() };

const textOf = (lines: number) =>
  Array.from({ length: lines }, (_, line) => {
    const level = line % 40 === 0 ? 'ERROR line failed' : 'INFO line written';
    return `2027-01-01T09:14:55.003Z ${level} ${line}, voice of the harbour storyteller, 22.4 s of sound\n`;
  }).join('');

beforeAll(async () => {
  const app = await startApp({ env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) } });
  const page = await app.page();
  await page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true }).waitFor();
  const log = join(app.folders.data, 'kestrane.log');
  const texts = { [SHORT]: textOf(SHORT), [LONG]: textOf(LONG) };

  /** How long it takes until the last line that shows is this one. */
  const until = (end: string, action: 'open' | 'follow' | 'filter') =>
    page.evaluate(
      async ([last, what]) => {
        const start = performance.now();
        if (what === 'open') location.hash = '#/settings/logs';
        else if (what === 'follow') document.querySelector<HTMLElement>('[aria-label="Refresh"]')!.click();
        else {
          document.querySelector<HTMLElement>('div:has(> [role=log]) [type=search]')!.focus();
          document.execCommand('insertText', false, last);
        }
        const shown = () => document.querySelector('[role=log] > div')?.lastElementChild?.textContent;
        while (!shown()?.includes(last)) await new Promise((done) => requestAnimationFrame(done));
        return performance.now() - start;
      },
      [end, action] as const,
    );

  // The first round only warms up. In turn, so that a busy moment of the machine falls on both.
  for (let round = 0; round <= ROUNDS; round++)
    for (const lines of [SHORT, LONG] as const) {
      await writeFile(log, `${texts[lines]}End of round ${round} of ${lines}\n`);
      const open = await until(`End of round ${round} of ${lines}`, 'open');
      await appendFile(log, `Later in round ${round} of ${lines}\n`);
      const follow = await until(`Later in round ${round} of ${lines}`, 'follow');
      const filter = await until('line failed', 'filter');
      await page.evaluate(() => void (location.hash = '#/settings/general'));
      await page.getByRole('log').waitFor({ state: 'detached' });
      if (round === 0) continue;
      taken[lines].open.push(open);
      taken[lines].follow.push(follow);
      taken[lines].filter.push(filter);
    }
});

for (const what of WORK)
  figure(`to ${what} a log of 200,000 lines, against 1,000`, { atMost: 1.5 }, () => {
    const [long, short] = [median(taken[LONG][what]), median(taken[SHORT][what])];
    console.log(`${long.toFixed(1)} ms, of 1,000 lines ${short.toFixed(1)} ms`);
    return Promise.resolve(long / short);
  });
