import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

const ROUNDS = 3;
const FEW = 50;
const MANY = 1500;
const WORK = ['zoom', 'scroll', 'drag'] as const;
type Work = (typeof WORK)[number];
const taken: Record<number, Record<Work, number[]>> = {
  [FEW]: { zoom: [], scroll: [], drag: [] },
  [MANY]: { zoom: [], scroll: [], drag: [] },
};

/** All of it by the page itself, so that nothing but the timeline's own work is measured. */
async function workOn(work: Work | 'press'): Promise<void> {
  const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  const track = document.querySelector<HTMLElement>('[data-slot=track]')!;
  const box = track.parentElement!;
  if (work === 'zoom') {
    for (const name of ['Show all', 'Zoom in', 'Zoom in', 'Zoom in', 'Zoom in']) {
      document.querySelector<HTMLElement>(`[aria-label^="${name}"]`)!.click();
      await frame();
    }
  } else if (work === 'scroll') {
    for (let step = 0; step < 20; step++) {
      box.scrollLeft = (step / 20) * box.scrollWidth;
      await frame();
    }
  } else {
    const { left, right } = box.getBoundingClientRect();
    const block = [...track.querySelectorAll<HTMLElement>('[data-timeline-line]')].find((one) => {
      const place = one.getBoundingClientRect();
      return place.left > left && place.right < right && place.width >= 16;
    })!;
    const from = block.getBoundingClientRect().x + 5;
    const tell = (type: string, by: number) =>
      void block.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX: from + by }));
    tell('pointerdown', 0);
    if (work === 'press') return tell('pointerup', 0);
    // For a second.
    for (let step = 0; step < 60; step++) {
      tell('pointermove', 4 + (step % 8));
      await frame();
    }
    tell('pointerup', 6);
    await frame();
  }
}

beforeAll(() =>
  withBuiltPage('dubbing', async (tab, address) => {
    const devtools = await tab.context().newCDPSession(tab);
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
    const worked = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
    };
    // The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const lines of [FEW, MANY]) {
        await tab.goto(`${address}?lines=${lines}&film=3600`);
        await tab.locator('[data-slot=track]').waitFor();
        await tab.waitForTimeout(500);
        for (const work of WORK) {
          if (work === 'drag') {
            // The first press brings the line's row, which is the list's work.
            await tab.evaluate(workOn, 'press' as const);
            await tab.waitForTimeout(500);
          }
          const before = await worked();
          await tab.evaluate(workOn, work);
          if (round > 0) taken[lines]![work].push((await worked()) - before);
        }
      }
    }
  }),
);

for (const work of WORK)
  figure(`${work} on the timeline of an hour with ${MANY} lines, against ${FEW}`, { atMost: 1.5 }, () => {
    const [many, few] = [median(taken[MANY]![work]), median(taken[FEW]![work])];
    console.log(`${work}: ${many.toFixed(1)} ms, with ${FEW} lines ${few.toFixed(1)} ms`);
    return Promise.resolve(many / few);
  });
