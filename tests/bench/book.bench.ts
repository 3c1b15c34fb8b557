import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure, median } from '#tests/support/figure.ts';

/** Of `tests/support/page/book`: each gives milliseconds. */
declare const book: Record<'type' | 'typeBare' | 'hear', (characters: number) => Promise<number[]>>;

const NOVEL = 1_000_000;
const STORY = 3000;
const ROUNDS = 2;
const taken = { type: [] as number[], typeBare: [] as number[], hear: [] as number[], hearStory: [] as number[] };

beforeAll(
  () =>
    withBuiltPage('book', async (tab) => {
      await tab.waitForFunction(() => 'book' in window);
      // In turn, so that whatever else the machine does slows down all of them.
      for (let round = 0; round < ROUNDS; round++) {
        taken.type.push(...(await tab.evaluate((size) => book.type(size), NOVEL)));
        taken.typeBare.push(...(await tab.evaluate((size) => book.typeBare(size), NOVEL)));
        taken.hear.push(...(await tab.evaluate((size) => book.hear(size), NOVEL)));
        taken.hearStory.push(...(await tab.evaluate((size) => book.hear(size), STORY)));
      }
    }),
  240_000,
);

const ratio = (what: keyof typeof taken, plain: keyof typeof taken) => () => {
  console.log(`${median(taken[what]).toFixed(1)} ms against ${median(taken[plain]).toFixed(1)} ms`);
  return Promise.resolve(median(taken[what]) / median(taken[plain]));
};
figure('a key press in a novel, against the same in a bare text area', { atMost: 1.5 }, ratio('type', 'typeBare'));
figure(
  'the next word of a novel that plays, against that of a short story',
  { atMost: 1.5 },
  ratio('hear', 'hearStory'),
);
