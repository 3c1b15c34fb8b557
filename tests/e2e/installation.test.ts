import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, onTestFinished } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { packageApplication } from '#tests/support/first-start/packaged.ts';
import { startStandIns } from '#tests/support/first-start/stand-ins.ts';

test('an installation ends with the host, even a killed one, and the next start goes on with it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-packaged-'));
  const outside = await startStandIns(folder, { scale: 0.05 });
  onTestFinished(async () => {
    await outside.close();
    await rm(folder, { recursive: true });
  });
  const { script, env } = packageApplication(folder, outside);
  const options = { script, env: { ...env, KESTRANE_DATA_DIR: undefined } };
  // Counts files such as /torch-…, not other paths that merely contain the name.
  const asked = (name: string) => outside.index.requests.filter((path) => path.includes(`/${name}-`)).length;

  // A stalled torch download makes sure that the kill falls within the installation.
  outside.index.manners = { fault: (path) => (path.startsWith('/whl/cpu/torch-') ? 'stalls' : undefined) };
  const first = await startApp(options);
  await (await first.page()).evaluate(() => void window.ondrelle.backend.setupRuntime());
  await until('the largest package', () => asked('torch') > 1);
  first.host.kill('SIGKILL');
  await first.gone();

  outside.index.manners = {};
  // Emptied so that the counts below belong to the second start alone.
  outside.index.requests = [];
  const second = await startApp({ ...options, after: first });
  await until('speech', () => second.output().includes('stage=ready'), 60_000);
  // Only what had not arrived is fetched anew. The first request asks for its size.
  expect(asked('faster_whisper')).toBe(0);
  expect(asked('torch')).toBe(2);
  await second.quit();
});
