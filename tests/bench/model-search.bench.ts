import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 12;

figure('a key press in the search of 300 models, against 30', { atMost: 2 }, async () => {
  const taken: Record<number, number[]> = { 30: [], 300: [] };
  await withBuiltPage('model-list', async (tab, address) => {
    const lists = [];
    for (const rows of [30, 300]) {
      const list = await tab.context().newPage();
      await list.goto(`${address}#${rows}`);
      await list.getByRole('searchbox').click();
      lists.push([rows, list] as const);
    }
    // In turn, so that a busy moment of the machine falls on both. The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++)
      for (const [rows, list] of lists) {
        await list.bringToFront();
        const times = await list.evaluate(async () => {
          const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
          const untilShown = async (change: () => void) => {
            await new Promise((done) => setTimeout(done, 50));
            await frame();
            const start = performance.now();
            change();
            await frame();
            return performance.now() - start;
          };
          const presses = [];
          // Few rows stay, then all of them come back.
          for (const letter of '27')
            presses.push(await untilShown(() => document.execCommand('insertText', false, letter)));
          for (const _ of '27') presses.push(await untilShown(() => document.execCommand('delete')));
          return presses;
        });
        if (round > 0) taken[rows]!.push(...times);
      }
  });
  const [few, many] = [median(taken[30]!), median(taken[300]!)];
  console.log(`300 models ${many.toFixed(1)} ms, 30 models ${few.toFixed(1)} ms`);
  return many / few;
});
