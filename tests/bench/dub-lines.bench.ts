import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 3;
const FEW = 30;
const MANY = 3000;
const taken = {
  [FEW]: { key: [] as number[], jump: [] as number[] },
  [MANY]: { key: [] as number[], jump: [] as number[] },
};

declare const jumpTo: (line: number) => void;

beforeAll(() =>
  withBuiltPage('dubbing', async (tab, address) => {
    const devtools = await tab.context().newCDPSession(tab);
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
    /** What the page has worked so far, in milliseconds. */
    const worked = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
    };
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const lines of [FEW, MANY] as const) {
        await tab.goto(`${address}?lines=${lines}`);
        await tab.getByRole('button', { name: /^3\. For/ }).click();
        const key = [];
        for (let press = 0; press < 10; press++) {
          const before = await worked();
          await tab.evaluate(async () => {
            document.execCommand('insertText', false, 'v');
            await new Promise((done) => setTimeout(done, 100));
          });
          key.push((await worked()) - before);
        }
        const jump = await tab.evaluate(async (last) => {
          const times = [];
          for (const line of [last, 0, last, 0, last, 0]) {
            await new Promise((done) => setTimeout(done, 200));
            const start = performance.now();
            jumpTo(line);
            while (!document.querySelector(`[data-line-row="line-${line}"]`)?.checkVisibility())
              await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
            times.push(performance.now() - start);
          }
          return times;
        }, lines - 1);
        if (round === 0) continue;
        taken[lines].key.push(...key);
        taken[lines].jump.push(...jump);
      }
    }
  }),
);

const againstFew = (what: 'key' | 'jump') => () => {
  const [many, few] = [median(taken[MANY][what]), median(taken[FEW][what])];
  console.log(`${many.toFixed(1)} ms, with ${FEW} lines ${few.toFixed(1)} ms`);
  return Promise.resolve(many / few);
};
figure(`a key press in one of ${MANY} lines of a dub, against ${FEW}`, { atMost: 1.5 }, againstFew('key'));
figure('a jump to its last line, against the same', { atMost: 1.5 }, againstFew('jump'));
