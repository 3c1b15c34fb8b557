import { beforeAll } from 'vitest';
import { withBuiltPage } from '#tests/support/built-page.ts';
import { figure } from '#tests/support/figure.ts';

/** Of `tests/support/page/novel`: each gives milliseconds. */
declare const novel: Record<'read' | 'save', (characters: number) => Promise<number[]>>;

const NOVEL = 1_000_000;
const NOTE = 10_000;
const FRAME_MS = 1000 / 60;
/** Whatever else the machine does only adds to a round: the quickest one tells what the work itself takes. */
const least = (times: readonly number[]) => Math.min(...times);
const taken = { read: 0, readTwice: 0, save: 0, saveNote: 0 };

beforeAll(() =>
  withBuiltPage('novel', async (tab) => {
    await tab.waitForFunction(() => 'novel' in window);
    const read = async (size: number) => least(await tab.evaluate((characters) => novel.read(characters), size));
    const save = async (size: number) => least(await tab.evaluate((characters) => novel.save(characters), size));
    Object.assign(taken, {
      read: await read(NOVEL),
      readTwice: await read(2 * NOVEL),
      save: await save(NOVEL),
      saveNote: await save(NOTE),
    });
    console.log(taken);
  }),
);

figure('reading a manuscript for its outline and warnings, twice the text against once', { atMost: 2.3 }, () =>
  Promise.resolve(taken.readTwice / taken.read),
);

figure('reading a novel after a key press, in frames', { atMost: 1 }, () => Promise.resolve(taken.read / FRAME_MS));

figure(
  'how much longer saving holds up the page after a key press in a novel than in a note, in frames',
  { atMost: 1 },
  () => Promise.resolve((taken.save - taken.saveNote) / FRAME_MS),
);
