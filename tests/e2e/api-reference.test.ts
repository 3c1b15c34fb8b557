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
  const reference = page.getByRole('region', { name: 'Ondrelle API' });
  await page.getByRole('link', { name: /^Which graphics card is used/ }).click();
  const operation = reference.getByRole('button', { name: /get \/api\/settings\/cuda-device/i });
  await operation.click();
  const answer = page.waitForResponse(/\/api\/api\/settings\/cuda-device$/);
  await page.getByRole('button', { name: /^Send/ }).first().click();
  expect((await answer).status()).toBe(200);
  await page.keyboard.press('Escape');

  // The address now names a place in the reference, from where the application has to start as well.
  expect(new URL(page.url()).pathname).toMatch(/^\/api-reference\/./);
  await page.reload();
  await reference.getByRole('heading', { name: 'Which graphics card is used' }).waitFor();
  await page.getByRole('link', { name: 'Appearance' }).click();
  await expect.poll(() => page.url()).toBe('https://ondrelle.localhost/#/settings/appearance');
  expect(outside).toEqual([]);
  await app.quit();
});
