import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 3;
const FEW = 60;
const MANY = 2000;
const taken = {
  [FEW]: { scroll: [] as number[], key: [] as number[] },
  [MANY]: { scroll: [] as number[], key: [] as number[] },
};

beforeAll(() =>
  withBuiltPage('gallery', async (tab, address) => {
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const voices of [FEW, MANY] as const) {
        await tab.goto(`${address}?voices=${voices}`);
        await tab.getByRole('article').first().waitFor();
        const times = await tab.evaluate(async () => {
          /** From just after one frame until what has changed is drawn. */
          const untilShown = async (change: () => void) => {
            const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
            await new Promise((done) => setTimeout(done, 30));
            await frame();
            const start = performance.now();
            change();
            await frame();
            await frame();
            return performance.now() - start;
          };
          let box = document.querySelector('article')!.parentElement!;
          while (box.scrollHeight <= box.clientHeight || getComputedStyle(box).overflowY !== 'auto')
            box = box.parentElement!;
          const scroll = [];
          for (let step = 0; step < 8; step++) scroll.push(await untilShown(() => box.scrollBy(0, 300)));
          document.querySelector<HTMLElement>('input[type=search]')!.focus();
          const key = [];
          for (let press = 0; press < 8; press++)
            key.push(await untilShown(() => document.execCommand('insertText', false, 'v')));
          return { scroll, key };
        });
        if (round === 0) continue;
        taken[voices].scroll.push(...times.scroll);
        taken[voices].key.push(...times.key);
      }
    }
  }),
);

const againstFew = (what: 'scroll' | 'key') => () => {
  const [many, few] = [median(taken[MANY][what]), median(taken[FEW][what])];
  console.log(`${many.toFixed(1)} ms, with ${FEW} voices ${few.toFixed(1)} ms`);
  return Promise.resolve(many / few);
};
figure(`a scroll step through ${MANY} voices of the gallery, against ${FEW}`, { atMost: 2 }, againstFew('scroll'));
figure(`a key press in their search, against the same`, { atMost: 2 }, againstFew('key'));
