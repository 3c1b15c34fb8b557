/*
 * Sets a folder to be watched, drops a film into it and quits while the film is being dubbed. A
 * second run on the same folders has to finish the job without being told to. The film is made
 * beforehand by the service of the first run.
 */
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';
import { makeFilm } from '#tests/support/film.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

test('a film that lands in a watched folder is dubbed by itself, also when the application is left meanwhile', async () => {
  const env = {
    KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
    KESTRANE_SPEECH_CONTROL: speechControl(),
  };
  const app = await startApp({ env });
  const page = await app.page();
  const post = (path: string, body: FormData) => fetch(`http://127.0.0.1:${app.port}${path}`, { method: 'POST', body });
  const { film } = await makeFilm({ post }, [['Ada', 'Good morning.']]);
  const folder = join(app.folders.home, 'Finished cuts');
  await mkdir(folder);

  await page.getByRole('button', { name: 'Dubbing', exact: true }).click();
  await page.getByRole('link', { name: 'Batch dubbing', exact: true }).click();
  // The folder is laid ready as the answer before the click that opens the dialog.
  await app.answerDialogs(folder);
  await page.getByRole('button', { name: 'Watch a folder' }).click();
  await page.getByText('Watching Finished cuts').waitFor();
  // Written under another name and then renamed within the folder, so harbour.mp4 appears complete
  // at once. Written directly, it could be picked up half finished.
  await writeFile(join(folder, 'part'), Buffer.from(await film.arrayBuffer()));
  await rename(join(folder, 'part'), join(folder, 'harbour.mp4'));

  // The job has to be running before the application quits, or the restart would not show that
  // work in progress is taken up again.
  await page.getByRole('listitem', { name: 'harbour.mp4' }).getByText('Running').waitFor();
  await page.getByText('Added automatically: 1').waitFor();
  await app.quit();

  const next = await startApp({ env, after: app });
  const again = await next.page();
  await again.evaluate(() => void (location.hash = '/batch'));
  await again.getByText('Nothing in progress').waitFor({ timeout: 90_000 });
  await again.getByRole('tab', { name: 'Completed' }).click();
  await again.getByRole('button', { name: 'Export es' }).waitFor();
  const list = await fetch(`http://127.0.0.1:${next.port}/batch/jobs`);
  // The film still lies in the watched folder at the second start. One job means that it was not
  // added again.
  expect(await list.json()).toHaveLength(1);
});
