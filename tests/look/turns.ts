import type { Page } from 'playwright-core';

/** Waits until nothing has changed for a moment. */
export const rest = (page: Page, quietMs = 250): Promise<void> =>
  page.evaluate(
    (ms) =>
      new Promise<void>((resolve) => {
        let quiet = setTimeout(done, ms);
        const watch = new MutationObserver(() => {
          clearTimeout(quiet);
          quiet = setTimeout(done, ms);
        });
        const limit = setTimeout(done, 3000);
        function done() {
          watch.disconnect();
          clearTimeout(limit);
          clearTimeout(quiet);
          resolve();
        }
        watch.observe(document.body, { subtree: true, childList: true, characterData: true });
      }),
    quietMs,
  );

/** Changes the language without a reload, as another window does it. */
export const speak = (page: Page, code: string): Promise<void> =>
  page.evaluate((newValue) => {
    const key = 'ondrelle.locale';
    localStorage.setItem(key, newValue);
    dispatchEvent(new StorageEvent('storage', { key, newValue, storageArea: localStorage }));
  }, code);

export const goTo = (page: Page, address: string): Promise<void> =>
  page.evaluate((to) => void (location.hash = to), address);

/** Every address that the router knows. Where it leaves a part open, a link there or a wrong address fills it. */
export async function addressesOf(page: Page): Promise<string[]> {
  const paths = await page.evaluate(() =>
    Object.keys((globalThis as unknown as { __TSR_ROUTER__: { routesByPath: object } }).__TSR_ROUTER__.routesByPath),
  );
  const addresses: string[] = [];
  for (const path of paths) {
    const [, above, named] = /^(.*)\/\$(\w*)$/.exec(path) ?? [];
    if (above === undefined) addresses.push(path);
    else if (!named) addresses.push(`${above}/nowhere`);
    else {
      await goTo(page, above);
      // In the application's window links have no address.
      await page.locator('main').getByRole('link').first().click();
      addresses.push(await page.evaluate(() => location.hash.slice(1)));
    }
  }
  return addresses;
}
