/*
 * Follows a Python environment of the user's from being found to being left again. The first test
 * packages the application, offers it an environment that lacks one package, and goes through
 * refusal, installation and use. The second starts a release with its own speech backend three
 * times over the same data: with that backend, with a chosen Python, and back again. The history
 * shows which takes belong to which.
 */
import { spawnSync } from 'node:child_process';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startApp, until } from '#tests/support/app.ts';
import { packageApplication } from '#tests/support/first-start/packaged.ts';
import { startStandIns } from '#tests/support/first-start/stand-ins.ts';
import { pressLast } from '#tests/support/last-press.ts';
import { makeEnvironment, servePackage, writePythonBackend } from '#tests/support/own-python.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { layOutInstalled } from '../../scripts/build.mjs';

test('a Python of one’s own is found, refused, mended after a question, used, and left again', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-own-python-'));
  const outside = await startStandIns(folder, { scale: 0.001 });
  // Registered before the longer steps, so that it also runs when one of them fails. The services
  // close before their folder is removed.
  onTestFinished(async () => {
    await outside.close();
    await rm(folder, { recursive: true });
  });
  await mkdir(join(folder, 'package'));
  // A requirement of the form name @ address makes pip fetch exactly this package from the test's
  // own server.
  const missing = `faster-whisper @ ${await servePackage(join(folder, 'package'), 'faster_whisper')}`;
  await writePythonBackend(outside.bundle, [missing]);
  const { script, env } = packageApplication(folder, outside);
  const home = join(folder, 'home');
  // faster_whisper is left out on purpose, so that it is the one package reported as missing.
  const modules = ['fastapi', 'uvicorn', 'sentencepiece', 'torch', 'torchaudio', 'torchvision'];
  const python = await makeEnvironment(join(home, 'Projects/talk/.venv'), modules, { pip: true });

  const app = await startApp({ script, env: { ...env, HOME: home } });
  const page = await app.page();
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
  await press('Options');
  await press('Search');
  await press(new RegExp(python));
  await page.getByText('Packages are missing: faster_whisper').waitFor();

  const agreeAndInstall = async () => {
    await press('Review missing packages');
    await page.getByText(missing).waitFor();
    await page.getByRole('checkbox').check();
    await press('Install packages');
  };
  // The first answer to the question is a refusal; the second round below answers Install.
  await app.answerDialogs(null);
  await agreeAndInstall();
  // The question must name the very requirement that would be installed.
  await until('the question', async () => (await app.asked()).join('\n').includes(missing));

  // Waits until the button can be pressed again, so the refused attempt is over before its effect
  // is looked at.
  await page.getByRole('button', { name: 'Review missing packages', disabled: false }).waitFor();
  // Status 1 is Python's exit code for the failed import: refusing has installed nothing.
  expect(spawnSync(python, ['-c', 'import faster_whisper']).status).toBe(1);

  await app.answerDialogs('Install');
  await agreeAndInstall();
  await press('Use this Python');
  await until('speech', () => app.output().includes('stage=ready'));
  // The home folder is shortened to ~ in the printed command, which otherwise shows that the
  // chosen interpreter runs the backend.
  expect(app.output()).toContain('~/Projects/talk/.venv/bin/python -B -m uvicorn main:app');

  await page.evaluate(() => (location.hash = '#/settings/performance'));
  await press('Use Ondrelle’s own');
  await page.getByRole('button', { name: 'Set up the speech backend' }).waitFor();
  await app.quit();
});

test('a release with a speech backend of its own goes back to that from a Python, and to what was made with it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-own-python-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const resources = join(folder, 'resources');
  (layOutInstalled as (folder: string) => void)(join(resources, 'app'));
  await writePythonBackend(resources);
  // Complete this time, so the environment can be used without installing anything.
  const modules = ['fastapi', 'uvicorn', 'sentencepiece', 'torch', 'torchaudio', 'torchvision', 'faster_whisper'];
  const pythonPath = await makeEnvironment(join(folder, 'environment'), modules);

  // Waits for the backend, makes a take and returns the texts of the whole history, so one call
  // shows both that speech works and which earlier takes are visible.
  const speak = async (page: Page, text: string) => {
    await until('the speech backend', () => page.evaluate(async () => (await fetch('/api/health')).ok));
    return await page.evaluate(async (words) => {
      const body = new FormData();
      body.set('text', words);
      await fetch('/api/generate', { method: 'POST', body });
      return ((await (await fetch('/api/history')).json()) as { text: string }[]).map((take) => take.text);
    }, text);
  };
  const options = { script: join(resources, 'app/main/index.js'), env: { KESTRANE_DATA_DIR: undefined } };
  const first = await startApp(options);
  expect(await speak(await first.page(), 'One.')).toEqual(['One.']);
  await first.quit();

  // Chooses the Python by file instead of by hand. It is written between the two runs, so the
  // second start finds it.
  await writeFile(join(first.folders.userData, 'python-runtime-selection.json'), JSON.stringify({ pythonPath }));
  const second = await startApp({ ...options, after: first });
  const page = await second.page();
  // One. is absent: takes made with the chosen Python are listed apart from those of the release's
  // own backend.
  expect(await speak(page, 'Two.')).toEqual(['Two.']);
  await page.evaluate(() => (location.hash = '#/settings/performance'));
  const leave = page.getByRole('button', { name: 'Use Ondrelle’s own' });
  await leave.click();
  await page.getByRole('group', { name: /stays in its folder, and is back/ }).waitFor();
  // The locator is resolved again here, so last() finds the final matching button now that the
  // group is open.
  await pressLast(leave.last());
  // Newest first. One. is back and Two. is not among them.
  expect(await speak(await second.nextPage(), 'Three.')).toEqual(['Three.', 'One.']);
});
