/*
 * Makes and deletes a take by calling the service directly, and watches the open window follow
 * both without being reloaded.
 */
import { join } from 'node:path';
import { test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { formOf } from '#tests/support/speech.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

test('a take that another program makes appears in the open window, and goes when it is deleted', async () => {
  const app = await startApp({ env: { KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]) } });
  const page = await app.page();
  const library = page.getByRole('complementary', { name: 'Voice', exact: true });
  await library.getByText('Recent takes').click();
  // The empty list has to be seen before the take is made. Otherwise the take could come from the
  // first load and prove nothing about updates.
  await library.getByText('No takes here yet').waitFor();

  const backend = `http://127.0.0.1:${app.port}`;
  const take = await fetch(`${backend}/generate`, { method: 'POST', body: formOf({ text: 'The harbour was quiet.' }) });
  await library.getByText('The harbour was quiet.').waitFor();
  // The service names the new take in this header, which saves looking it up in the history.
  await fetch(`${backend}/history/${take.headers.get('X-Audio-Id')}`, { method: 'DELETE' });
  await library.getByText('The harbour was quiet.').waitFor({ state: 'detached' });
  await app.quit();
});
