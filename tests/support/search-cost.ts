import { withBuiltPage } from './built-page.ts';
import { median } from './figure.ts';

const ROUNDS = 12;

interface SearchCost {
  /** A page of `tests/support/page` that shows as many things as its address says after the "?". */
  page: string;
  few: number;
  many: number;
  /** After them few things are left. */
  letters: string;
}

/** How much longer a key press in the search takes with many things than with few. */
export async function searchCost({ page, few, many, letters }: SearchCost): Promise<number> {
  const taken = new Map<number, number[]>([
    [few, []],
    [many, []],
  ]);
  await withBuiltPage(page, async (tab, address) => {
    const lists = [];
    for (const rows of taken.keys()) {
      const list = await tab.context().newPage();
      await list.goto(`${address}?${rows}`);
      await list.getByRole('searchbox').click();
      lists.push([rows, list] as const);
    }
    // In turn, so that a busy moment of the machine falls on both. The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++)
      for (const [rows, list] of lists) {
        await list.bringToFront();
        const times = await list.evaluate(async (typed) => {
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
          for (const letter of typed)
            presses.push(await untilShown(() => document.execCommand('insertText', false, letter)));
          // And all of them come back.
          for (const _ of typed) presses.push(await untilShown(() => document.execCommand('delete')));
          return presses;
        }, letters);
        if (round > 0) taken.get(rows)!.push(...times);
      }
  });
  const [short, long] = [median(taken.get(few)!), median(taken.get(many)!)];
  console.log(`${many}: ${long.toFixed(1)} ms, ${few}: ${short.toFixed(1)} ms`);
  return long / short;
}
