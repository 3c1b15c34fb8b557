/*
 * Follows one telephone token through three runs that share their stored data and reads
 * secrets.json in each. The first run has no keyring and keeps the token in plain text, the second
 * has one and must seal it, the third lacks it again and must ask anew. The order matters, since
 * the later runs start from what the first has saved.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, type App } from '#tests/support/app.ts';
import { startKeyring } from '#tests/support/keyring.ts';

const TOKEN = 'a token that nobody may read';

/** The step of the telephone account in which its token is entered. */
async function accountStep(app: App) {
  const page = await app.page();
  await page.evaluate(() => void (location.hash = '#/integrations/twilio'));
  return page.getByRole('region', { name: 'Twilio account', exact: true });
}

test('with a keyring the telephone account’s token lies sealed on the disk, and is asked for where the keyring is lost', async () => {
  const keyring = await startKeyring();
  onTestFinished(() => keyring.close());
  const stored = (app: App) => readFile(join(app.folders.data, 'secrets.json'), 'utf8');

  const without = await startApp();
  const step = await accountStep(without);
  await step.getByLabel('Account SID').fill(`AC${'0'.repeat(32)}`);
  await step.getByLabel('Auth Token').fill(TOKEN);
  await step.getByRole('button', { name: 'Save and check' }).click();
  await step.getByText('Saved on this computer').waitFor();
  expect(await stored(without)).toContain(TOKEN);
  await without.quit();

  // Nothing is typed in this run, so the application itself has to replace the plain token.
  const sealing = await startApp({ after: without, env: keyring.env });
  await (await accountStep(sealing)).getByText('Saved on this computer').waitFor();
  expect(await stored(sealing)).not.toContain(TOKEN);
  await sealing.quit();

  const lost = await startApp({ after: without });
  await (await accountStep(lost)).getByLabel('Auth Token').waitFor();
  // Asking again must not throw the sealed value away.
  expect(await stored(lost)).toContain('sealed:');
});
