/*
 * Plants private details in the log, crashes the speech service and sends the bug report that the
 * application prepares. The tracker is a local server, and the test itself fetches the address
 * that the application wants to open, so the report arrives as it would from a browser. The same
 * crash is then followed into the saved diagnostics.
 */
import { appendFile, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { startTracker } from '#tests/support/outside/tracker.ts';
import { processesWith } from '#tests/support/processes.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

test('a crash of the backend is reported from its details, and the tracker gets all of it but what is private', async () => {
  const tracker = await startTracker();
  // Closes the tracker also when the test fails half-way.
  onTestFinished(tracker.close);
  // USER gives the name that has to be missing from the report later. The outside address leads
  // the report to the local tracker.
  const app = await startApp({
    env: {
      USER: 'quill',
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      ONDRELLE_OUTSIDE_ADDRESSES: JSON.stringify({ repository: tracker.repository }),
      ONDRELLE_TAKEN_BACK: '9.1.0 No room to unpack it',
    },
  });
  const page = await app.page();
  // Its appearance is the sign that the service answers, used after the start and again after the
  // retry.
  const demoVoice = page.getByRole('main').getByRole('button', { name: 'Demo voice', exact: true });
  await demoVoice.waitFor();
  // Holds a user name, a mail address, the home folder and a word beginning with hf_, one for each
  // check on the report below. 'No reel for' is harmless and has to come through, which proves
  // that the line was included at all.
  const told = `No reel for quill <ada@quill.example> in ${app.folders.home}/a with hf_${'aB3'.repeat(11)}\n`;
  // Has to be in the log before the crash, since the report quotes the log from before it.
  await appendFile(join(app.folders.data, 'kestrane.log'), told);
  process.kill(processesWith(app.folders.root).find(({ command }) => command.includes(SPEECH))!.pid, 'SIGSEGV');

  await page.getByRole('button', { name: 'Retry' }).click();
  await demoVoice.waitFor();
  await page.evaluate(() => void (location.hash = '#/settings/logs'));
  await page.getByRole('button', { name: 'Last crash' }).click();
  // While the details unfold, a click may hit what lies below them.
  await page.getByRole('button', { name: 'Report a bug' }).first().press('Enter');
  await page.getByRole('textbox', { name: 'What went wrong?' }).fill('It ended by itself');
  await page.getByRole('button', { name: 'Open report on GitHub' }).click();
  const opened = await until('the browser', async () =>
    (await app.asked()).find((line) => line.includes('/issues/new')),
  );
  // The address is the last word of the line. Fetching it is what delivers the report to the
  // tracker.
  await fetch(opened.split(' ').at(-1)!);
  const [report] = tracker.reports;
  expect(report).toMatchObject({ title: '[Bug] It ended by itself', labels: 'bug' });
  expect(report!.body).toContain('## Last native backend exit');
  expect(report!.body).toContain('Signal: SIGSEGV');
  // [^] also matches line breaks, so the quoted line may stand anywhere below the heading. The
  // three stars are what has become of the name.
  expect(report!.body).toMatch(/## Previous unclean shutdown[^]*No reel for \*{3}/);
  expect(report!.body).toContain('## What I was doing');
  expect(report!.body).not.toMatch(/quill|hf_/);
  expect(report!.body).not.toContain(app.folders.home);

  await page.evaluate(() => void (location.hash = '#/settings/diagnostics'));
  await page.getByRole('button', { name: 'Save diagnostics' }).click();
  const folder = join(app.folders.data, 'diagnostics');
  // Until the folder exists readdir fails and counts as empty, so the first entry is undefined and
  // until goes on asking.
  const bundle = await until('the diagnostics', async () => (await readdir(folder).catch(() => []))[0]);
  await expect.poll(() => readFile(join(folder, bundle), 'utf8')).toContain('No room to unpack it');
});
