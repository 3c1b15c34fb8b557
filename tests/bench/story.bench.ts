import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 3;
const FEW = 30;
const MANY = 3000;
const taken = { [FEW]: [] as number[], [MANY]: [] as number[] };

beforeAll(() =>
  withBuiltPage('story', async (tab, address) => {
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const lines of [FEW, MANY] as const) {
        await tab.goto(`${address}?lines=${lines}`);
        await tab.locator('[data-slot=story-line]').first().waitFor();
        const times = await tab.evaluate(async () => {
          document.querySelector<HTMLElement>('[data-slot=story-line] textarea')!.focus();
          const keys = [];
          for (let press = 0; press < 40; press++) {
            await new Promise((done) => setTimeout(done, 10));
            const start = performance.now();
            document.execCommand('insertText', false, 'a');
            // Until everything has its place again.
            document.body.getBoundingClientRect();
            keys.push(performance.now() - start);
          }
          return keys;
        });
        if (round > 0) taken[lines].push(...times);
      }
    }
  }),
);

figure(`a key press in a story of ${MANY} lines, against one of ${FEW}`, { atMost: 1.5 }, () => {
  const [many, few] = [median(taken[MANY]), median(taken[FEW])];
  console.log(`${many.toFixed(1)} ms, with ${FEW} lines ${few.toFixed(1)} ms`);
  return Promise.resolve(many / few);
});
