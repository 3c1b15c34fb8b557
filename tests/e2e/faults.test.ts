import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('a click that fails is told in a notice and on the console', async () => {
  const app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  const page = await app.page();
  await page.evaluate(() => {
    const button = document.body.appendChild(document.createElement('button'));
    button.onclick = () => {
      throw new Error('No page at /home/ann');
    };
    button.click();
  });
  await page.getByText('Something went wrong').first().waitFor();
  await expect.poll(() => app.takeFaults()).toEqual([expect.stringContaining('No page at')]);
  expect(await page.getByText('/home/ann').count()).toBe(0);
});
