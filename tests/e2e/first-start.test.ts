import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

test('who starts for the first time is in the studio after a few steps, and at once the next time', async () => {
  const app = await startApp({ firstStart: true });
  const page = await app.page();
  const heading = (name: string) => page.getByRole('heading', { level: 1, name });
  await heading('Check system').waitFor();

  // Settings are open to anyone, and the way back leads to where one was.
  await page.getByRole('button', { name: 'Continue' }).click();
  await heading('Model packs').waitFor();
  // Nothing outside answers here, which holds nobody up.
  await page.getByText('Without the internet only the models for better transcripts').waitFor();
  await page.evaluate(() => (location.hash = '#/settings/network'));
  await page.getByRole('heading', { name: 'Network' }).first().waitFor();
  await page.goBack();
  await heading('Model packs').waitFor();

  // A first start that was left begins anew.
  await app.quit();
  const second = await startApp({ after: app });
  const again = await second.page();
  for (const name of ['Check system', 'Model packs', 'Privacy', 'Enter studio']) {
    await again.getByRole('heading', { level: 1, name }).waitFor();
    // A double click is one step, too.
    const clickCount = name === 'Model packs' ? 2 : 1;
    await again.getByRole('button', { name: /^(Continue|Enter studio)$/ }).click({ clickCount });
  }
  const studio = (page: Page) => page.locator('[data-slot=workspace-content] [data-slot=workspace-header]').waitFor();
  await studio(again);
  await second.quit();

  const third = await startApp({ after: app });
  await studio(await third.page());
  expect(await (await third.page()).locator('[data-slot=setup-wizard]').count()).toBe(0);
});
