/*
 * Opens the API reference in the window, sends one request from it and checks that the answer is
 * the service's own, while noting whether the page asks any other host for something.
 */
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('the reference shows what the speech service really offers, and a try reaches it', async () => {
  const app = await startApp();
  const page = await app.page();
  const outside: string[] = [];
  // Set up before the reference opens, so that its loading is watched too. Addresses such as data:
  // and blob: do not leave the page and are passed over.
  page.on('request', (request) => {
    if (/^(?:https?|wss?):/.test(request.url()) && new URL(request.url()).hostname !== 'ondrelle.localhost')
      outside.push(request.url());
  });
  await page.evaluate(() => (location.hash = '#/settings/openapi'));
  const reference = page.locator('rapi-doc');
  await reference.locator('[tabindex="0"]', { hasText: 'Which graphics card is used' }).press('Enter');
  // The wait begins before the click, or a quick answer could be missed.
  const answer = page.waitForResponse(/\/api\/api\/settings\/cuda-device$/);
  await reference.getByRole('button', { name: 'Try' }).click();
  expect((await answer).status()).toBe(200);
  await reference.getByText('"env_pinned"').waitFor();
  // Other programs know the service by its own address.
  await reference.getByRole('button', { name: 'curl' }).click();
  await reference.getByText(`http://127.0.0.1:${app.port}/api/settings/cuda-device`).first().waitFor();
  expect(new URL(page.url()).hash).toBe('#/settings/openapi');
  expect(outside).toEqual([]);
  await app.quit();
});
