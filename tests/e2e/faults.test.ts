import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('a click that fails is put before the agent once, then told in a notice, and always on the console', async () => {
  const app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1' } });
  const page = await app.page();
  const click = () =>
    page.evaluate(() => {
      const button = document.body.appendChild(document.createElement('button'));
      button.onclick = () => {
        throw new Error('No page at /home/ann');
      };
      button.click();
    });
  await click();
  await expect.poll(() => page.getByRole('textbox').inputValue()).toContain('No page at ~');
  await click();
  await page.getByText('Something went wrong').first().waitFor();
  const told: string[] = [];
  await expect.poll(() => told.push(...app.takeFaults())).toBe(2);
  expect(told[0]).toContain('No page at');
  expect(await page.getByText('/home/ann').count()).toBe(0);
});
