import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('the reference shows what the speech service really offers, and a try reaches it', async () => {
  const app = await startApp();
  const page = await app.page();
  const outside: string[] = [];
  page.on('request', (request) => {
    if (/^(?:https?|wss?):/.test(request.url()) && new URL(request.url()).hostname !== 'ondrelle.localhost')
      outside.push(request.url());
  });
  await page.evaluate(() => (location.hash = '#/settings/openapi'));
  const reference = page.frameLocator('iframe[title="Ondrelle API"]');
  // By keys: the test driver's pointer misses what a frame draws smaller.
  await reference.getByRole('link', { name: /^Which graphics card is used/ }).press('Enter');
  await reference.getByRole('button', { name: /get \/api\/settings\/cuda-device/i }).press('Enter');
  const answer = page.waitForResponse(/\/api\/api\/settings\/cuda-device$/);
  await reference.getByRole('button', { name: /^Send/ }).first().press('Enter');
  expect((await answer).status()).toBe(200);
  expect(outside).toEqual([]);
  await app.quit();
});
