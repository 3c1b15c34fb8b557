import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 20;
const taken = { rows: [] as number[], open: [] as number[], key: [] as number[] };

beforeAll(() =>
  withBuiltPage('long-list', async (tab) => {
    await tab.getByRole('button', { name: 'Voice' }).waitFor();
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      const times = await tab.evaluate(async () => {
        const rest = () => new Promise((done) => setTimeout(done, 50));
        /** From just after one frame to the end of the next. */
        const untilShown = async (change: () => void) => {
          const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
          await rest();
          await frame();
          const start = performance.now();
          change();
          await frame();
          return performance.now() - start;
        };
        const plain = document.getElementById('plain')!;
        const rows = await untilShown(() => {
          for (let at = 0; at < 200; at++) {
            const row = document.createElement('div');
            row.textContent = `Voice number ${at}`;
            plain.append(row);
          }
        });
        plain.replaceChildren();
        const button = document.querySelector('button')!;
        const open = await untilShown(() => button.click());
        await rest();
        const key = [];
        for (let press = 0; press < 3; press++) {
          key.push(await untilShown(() => document.execCommand('insertText', false, String(press + 1))));
        }
        button.click();
        return { rows: [rows], open: [open], key };
      });
      if (round === 0) continue;
      taken.rows.push(...times.rows);
      taken.open.push(...times.open);
      taken.key.push(...times.key);
    }
  }),
);

const against200Rows = (what: 'open' | 'key') => () => {
  console.log(`${median(taken[what]).toFixed(1)} ms, 200 plain rows ${median(taken.rows).toFixed(1)} ms`);
  return Promise.resolve(median(taken[what]) / median(taken.rows));
};
figure('opening a searchable list of 10,000, against inserting 200 plain rows', { atMost: 2 }, against200Rows('open'));
figure('a key press in a searchable list of 10,000, against the same', { atMost: 2 }, against200Rows('key'));
