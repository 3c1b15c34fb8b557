import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 5;

figure('storing the 50th clip of a workflow’s run, against the 1st', { atMost: 6 }, async () => {
  const first: number[] = [];
  const last: number[] = [];
  await withBuiltPage('workflow-run', async (tab) => {
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      const taken = await tab.evaluate<number[]>('storeClips(50)');
      if (round === 0) continue;
      first.push(taken[0]!);
      last.push(taken[49]!);
    }
  });
  console.log(`50th ${median(last).toFixed(1)} ms, 1st ${median(first).toFixed(1)} ms`);
  return median(last) / median(first);
});
