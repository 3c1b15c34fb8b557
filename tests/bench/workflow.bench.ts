import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 3;
const MOVES = 60;
const taken = { cards: [] as number[], plain: [] as number[] };

beforeAll(() =>
  withBuiltPage('workflow', async (tab, address) => {
    const session = await tab.context().newCDPSession(tab);
    // Processor time: whatever else the machine does doesn't count.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    /** How long the page has been at work so far, in milliseconds. */
    const worked = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
    };
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const kind of ['cards', 'plain'] as const) {
        await tab.goto(kind === 'plain' ? `${address}?plain` : address);
        await tab.locator('.react-flow__node').nth(199).waitFor();
        await tab.waitForTimeout(500);
        const before = await worked();
        await tab.evaluate(async (moves) => {
          const node = document.querySelectorAll('.react-flow__node')[100]!;
          const box = node.getBoundingClientRect();
          const fire = (type: string, target: EventTarget, step: number) =>
            target.dispatchEvent(
              new MouseEvent(type, {
                bubbles: true,
                cancelable: true,
                view: window,
                clientX: box.x + box.width / 2 + step,
                clientY: box.y + box.height / 4 + step,
              }),
            );
          fire('mousedown', node, 0);
          for (let step = 1; step <= moves; step++) {
            fire('mousemove', window, step * 2);
            await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
          }
          fire('mouseup', node, moves * 2);
        }, MOVES);
        if (round > 0) taken[kind].push((await worked()) - before);
      }
    }
  }),
);

figure('dragging one of 200 steps, against plain boxes of the same library', { atMost: 1.5 }, () => {
  const [cards, plain] = [median(taken.cards) / MOVES, median(taken.plain) / MOVES];
  console.log(`${cards.toFixed(1)} ms for each move, plain boxes ${plain.toFixed(1)} ms`);
  return Promise.resolve(cards / plain);
});
