import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

declare const openLines: (count: number) => Promise<void>;
declare const typeLetters: (count: number) => Promise<void>;

const ROUNDS = 21;
const LETTERS = 50;
const taken = { 30: [] as number[], 3000: [] as number[] };

beforeAll(() =>
  withBuiltPage('dub-edits', async (tab) => {
    const session = await tab.context().newCDPSession(tab);
    // Processor time: whatever else the machine does doesn't count.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    const worked = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
    };
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const lines of [30, 3000] as const) {
        await tab.evaluate((count) => openLines(count), lines);
        const before = await worked();
        await tab.evaluate((count) => typeLetters(count), LETTERS);
        if (round > 0) taken[lines].push((await worked()) - before);
      }
    }
  }),
);

figure('a letter typed into one of 3,000 lines of a dub, and saved, against one of 30', { atMost: 1.5 }, () => {
  const [few, many] = [median(taken[30]) / LETTERS, median(taken[3000]) / LETTERS];
  console.log(`${many.toFixed(2)} ms for each letter, with 30 lines ${few.toFixed(2)} ms`);
  return Promise.resolve(many / few);
});
