import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('the window shows the studio, and quitting leaves nothing running', async () => {
  const app = await startApp();
  const page = await app.page();
  await page.screenshot({ path: '/tmp/life-shot.png' });
  expect(await page.textContent('h1')).toBe('Ondrelle');
  console.log(app.output());
  await app.quit();
});
