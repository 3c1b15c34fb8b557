/*
 * Holds back one script of the page and counts page loads to see how the page recovers. A single
 * aborted request must be healed by one reload, while lasting failure must end in an alert after
 * one further try.
 */
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('a part of the page that is missing is loaded anew once; then the rest stays in use and a retry helps', async () => {
  const app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  const page = await app.page();
  let missing = 1;
  let loads = 0;
  page.on('load', () => (loads += 1));
  // Each request lowers missing, so 1 aborts just the first. Infinity minus one stays Infinity, so
  // that aborts until it is set to 0.
  await page.route(/\/assets\/appearance-settings-.*\.js$/, (route) =>
    missing-- > 0 ? route.abort() : route.continue(),
  );
  await page.evaluate(() => void (location.hash = '#/settings/general'));
  await page.getByRole('heading', { name: 'General', level: 1 }).waitFor();
  await page.getByRole('link', { name: 'Appearance' }).click();
  await page.getByRole('heading', { name: 'Theme' }).waitFor();
  expect(loads).toBe(1);

  missing = Infinity;
  await page.evaluate(() => {
    sessionStorage.clear();
    location.hash = '#/settings/general';
    location.reload();
  });
  await page.getByRole('link', { name: 'Appearance' }).press('Enter');
  const failure = page.getByRole('alert').filter({ hasText: 'Something went wrong' });
  await failure.waitFor();
  // One load from the first half, the reload above, and one automatic try.
  expect(loads).toBe(3);
  expect(app.takeFaults()).not.toHaveLength(0);
  missing = 0;
  await failure.getByRole('button', { name: 'Retry' }).click();
  await page.getByRole('heading', { name: 'Theme' }).waitFor();
  // Retry fetches the part without another page load.
  expect(loads).toBe(3);
});
