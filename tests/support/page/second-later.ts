import { flushLocalStore } from '#page/lib/storage/local-store.ts';

/**
 * A second by the page's own clock, and then as long as the disk takes for what was handed to it by then: how slow the
 * machine is just now is no matter of the page's.
 */
export async function secondLater(): Promise<void> {
  await new Promise((done) => setTimeout(done, 1000));
  await flushLocalStore();
}
