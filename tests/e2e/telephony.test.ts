import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { freePort } from '#tests/support/free-port.ts';
import { TelephoneNetwork } from '#tests/support/outside/telephony.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

const step = (page: Page, name: string) => page.getByRole('region', { name, exact: true });
/**
 * Looks for "Done" in the step's own region only, as another step may already show it.
 */
const save = async (page: Page, name: string, button = 'Save') => {
  await step(page, name).getByRole('button', { name: button, exact: true }).click();
  await step(page, name).getByText('Done', { exact: true }).waitFor();
};

test('from a new account to the first caller, who hears the greeting', async () => {
  // The gateway's port is chosen beforehand, because the page must later name it as the address
  // listened on.
  const network = await TelephoneNetwork.start({ gateway: await freePort() });
  onTestFinished(() => network.close());
  const app = await startApp({
    env: {
      ...network.env,
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: '{}',
    },
  });
  const page = await app.page();
  await page.getByRole('link', { name: 'Integrations', exact: true }).click();
  await page.getByRole('link', { name: 'Twilio' }).click();

  await page.getByLabel('Account SID').fill(network.account);
  await page.getByLabel('Auth Token').fill(network.token);
  await save(page, 'Twilio account', 'Save and check');
  await page.getByLabel('Public address').fill(network.tunnel);
  await save(page, 'Public tunnel');
  await page.getByLabel('Greeting', { exact: true }).fill('Thank you for calling.');
  await page.getByRole('button', { name: 'Hear it as on the phone' }).click();
  await page.getByRole('group', { name: 'Hear it as on the phone' }).waitFor();
  await save(page, 'Voice and behaviour');
  await page.getByRole('button', { name: 'Turn on calls', exact: true }).click();
  await page.getByText(`Listening on http://127.0.0.1:${network.gateway}`).waitFor();

  const phone = await network.phone();
  // A caller may get near silence first, so only a sample beyond 1000 either way counts as the
  // greeting.
  await until('the greeting', () => phone.heard.some((sample) => Math.abs(sample) > 1000));
  await phone.over;
  await page.getByText('Completed').waitFor();
  await step(page, 'Phone number').getByText('Done', { exact: true }).waitFor();
  // The token was typed on these pages, yet their HTML must not contain it at the end.
  expect(await page.content()).not.toContain(network.token);
});
