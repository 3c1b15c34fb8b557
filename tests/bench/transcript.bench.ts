import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 2;
const SHORT = 5;
const LONG = 300;
const WORK = ['open', 'scroll', 'search'] as const;
const noTimes = () => ({ open: [] as number[], scroll: [] as number[], search: [] as number[] });
const taken = { [SHORT]: noTimes(), [LONG]: noTimes() };

beforeAll(() =>
  withBuiltPage('transcript', async (tab, address) => {
    const devtools = await tab.context().newCDPSession(tab);
    // Of the page alone, whatever else the machine does.
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
    /** What the page works, in milliseconds, until it has long been at rest. */
    const workOf = async (action: () => Promise<unknown>) => {
      const worked = async () => {
        const { metrics } = await devtools.send('Performance.getMetrics');
        return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
      };
      const before = await worked();
      await action();
      await tab.waitForTimeout(400);
      return (await worked()) - before;
    };
    const history = tab.getByRole('searchbox');
    const read = async () => ({
      open: await workOf(async () => {
        await tab.getByRole('button', { name: /^For forty years/ }).click();
        await tab.getByRole('button', { name: 'Lines with times' }).click();
      }),
      scroll: await workOf(() =>
        tab.evaluate(async () => {
          const page = document.querySelector('article')!.parentElement!.parentElement!;
          for (let step = 0; step < 30; step++) {
            page.scrollTop += 100;
            await new Promise((done) => requestAnimationFrame(done));
          }
        }),
      ),
      search: await workOf(() => history.fill('lamp')),
    });
    for (const minutes of [SHORT, LONG] as const) {
      await tab.goto(`${address}?minutes=${minutes}`);
      // The first round only warms up.
      for (let round = 0; round <= ROUNDS; round++) {
        const times = await read();
        await history.fill('');
        if (round > 0) for (const what of WORK) taken[minutes][what].push(times[what]);
      }
    }
  }),
);

for (const what of WORK)
  figure(`to ${what} a transcript of five hours, against five minutes`, { atMost: 1.5 }, () => {
    const [long, short] = [median(taken[LONG][what]), median(taken[SHORT][what])];
    console.log(`${long.toFixed(1)} ms, of five minutes ${short.toFixed(1)} ms`);
    return Promise.resolve(long / short);
  });
