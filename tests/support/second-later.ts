import type { Page } from 'playwright-core';

/**
 * A second by the page's own clock, and then as long as the disk takes for what the page had written by then: how slow
 * the machine is just now is no matter of the page's.
 */
export const secondLater = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    await new Promise((done) => setTimeout(done, 1000));
    const database = await new Promise<IDBDatabase>((resolve, reject) => {
      const opening = indexedDB.open('ondrelle.kept');
      opening.onsuccess = () => resolve(opening.result);
      opening.onerror = () => reject(opening.error as DOMException);
    });
    const stores = [...database.objectStoreNames];
    // Each waits for the writes that were handed over before it. What was held back by the first of them follows it.
    for (const _ of ['under way', 'held back'])
      await new Promise((done) => {
        const turn = database.transaction(stores, 'readwrite');
        turn.objectStore(stores[0]!).count();
        turn.oncomplete = done;
      });
    database.close();
  });
