/*
 * Takes the running application through moving, opening, resetting and deleting its data folder,
 * and checks the outcome on the disk as well as on the page. A test starts the app, waits until
 * the backend calls itself ready, and then asks the backend over HTTP which folder it really uses.
 * The answer to a folder dialog is laid ready before the button that opens the dialog is pressed.
 * Where a test goes on after the app has ended, the ended app is handed to the next start, which
 * works on the same folders.
 */
import { existsSync } from 'node:fs';
import { cp, mkdir, readdir, readFile, rename, symlink, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { knownEnvironment } from '#main/data/known-environment.ts';
import { knownData } from '#main/data/reset-scopes.ts';
import { startApp, until, type App } from '#tests/support/app.ts';
import { pressLast } from '#tests/support/last-press.ts';
import { processesWith } from '#tests/support/processes.ts';

/** The service's usual folder: the environment must not name one, or nothing could move it. */
const start = (after?: App) => startApp({ ...(after && { after }), env: { KESTRANE_DATA_DIR: undefined } });
const oldFolder = ({ folders }: App) => join(folders.userData, 'speech');

/**
 * While the page is loading anew the evaluation rejects. That counts as not ready yet, so the wait
 * goes on instead of failing the test.
 */
const ready = (page: Page) =>
  until('the backend', () =>
    page.evaluate(async () => (await window.ondrelle.backend.getStatus()).stage === 'ready').catch(() => false),
  );
/**
 * Asks the backend and not the page, so a wrong message on the page cannot hide a wrong folder.
 * The request rejects while no backend listens, which is why the polls after a change of folder
 * catch it.
 */
async function dataFolder({ port }: App): Promise<string> {
  const info = (await (await fetch(`http://127.0.0.1:${port}/system/info`)).json()) as { data_dir: string };
  return info.data_dir;
}
async function openStorage(app: App) {
  const page = await app.page();
  await ready(page);
  await page.evaluate(() => void (location.hash = '#/settings/storage'));
  return page;
}

/**
 * Each take repeats its own number: take-7 is 400,000 bytes and take-10 is 600,000, so the sixty
 * make 34 MB. That much keeps the copying busy long enough to be cut off, and as no two texts are
 * alike, a mixed-up file shows as well as a short one.
 */
const TAKES = Array.from({ length: 60 }, (_, index) => ({
  name: `take-${index}.wav`,
  text: `${index} `.repeat(200_000),
}));
/**
 * A missing take makes the read reject, and a shortened one makes the comparison false. Comparing
 * to a boolean keeps megabytes of text out of the failure message.
 */
async function expectTakes(folder: string) {
  const texts = await Promise.all(TAKES.map(({ name }) => readFile(join(folder, 'outputs/mine', name), 'utf8')));
  expect(texts.every((text, index) => text === TAKES[index]!.text)).toBe(true);
}

/** `KILLS=25` also tries so many random moments. */
const KILLS = Number(process.env['KILLS'] ?? 0);
const LONGEST_MOVE_MS = 5000;
/**
 * Five minutes for the named stages and one more for each random moment: KILLS=25 gives 300,000 +
 * 25 × 60,000 = 1,800,000 ms, half an hour.
 */
const timeout = 300_000 + KILLS * 60_000;

test('a move that is killed in any stage leaves the next start with every file', { timeout }, async () => {
  let app = await start();
  const mine = join(oldFolder(app), 'outputs/mine');
  await mkdir(mine, { recursive: true });
  for (const { name, text } of TAKES) await writeFile(join(mine, name), text);
  // The folder that holds everything at present. Each round moves on from wherever the round
  // before has ended, so the moves form a chain.
  let used = oldFolder(app);

  const moments = Array.from({ length: KILLS }, () => Math.round(Math.random() * LONGEST_MOVE_MS));
  // A string is the stage to kill in, a number is the delay in milliseconds before the kill.
  // Either one also names the target folder of its round.
  for (const stage of ['copying', 'restarting', 'cleaning', ...moments]) {
    const target = join(app.folders.root, 'disk', `${stage}`);
    await mkdir(target, { recursive: true });
    const page = await app.page();
    await ready(page);
    await app.answerDialogs(target);
    // Bound to the process of this round, because `app` is assigned anew before the round is over.
    const { host } = app;
    await page.exposeFunction('kill', () => host.kill('SIGKILL'));
    // The process dies beneath this call, so a rejection is expected and swallowed. That the end
    // really came is settled by waiting for `app.ended`.
    await page
      .evaluate(async (last) => {
        const { maintenance } = window.ondrelle;
        const { kill } = window as unknown as { kill: () => void };
        // A share of exactly 0 is let pass, so that a stage is cut off after it has got somewhere.
        // When `last` is a number it equals no stage, and the timer alone kills.
        maintenance.onRelocationProgress((now, share) => {
          if (now === last && share !== 0) kill();
        });
        const plan = await maintenance.chooseDataDirectory();
        // Started before the move is requested, since the next line waits for the move to finish.
        if (typeof last === 'number') setTimeout(kill, last);
        await maintenance.relocateDataDirectory(plan!.authorization);
      }, stage)
      .catch(() => {});
    await app.ended;
    await app.gone();

    app = await start(app);
    await ready(await app.page());
    const before = used;
    used = await dataFolder(app);
    // Once the backend has written in the new folder, that is the one with everything. On a busy machine the end may
    // come a stage late.
    expect(stage === 'cleaning' ? [target] : [before, target], `killed at ${stage}`).toContain(used);
    await expectTakes(used);
    // What the move has left behind goes by itself.
    if (used === target) await expect.poll(() => existsSync(before)).toBe(false);
    else await expect.poll(() => readdir(target)).toEqual([]);
  }
  await (await app.page()).evaluate(() => window.ondrelle.books.keepCopy('a', new Uint8Array(9)));
  const known = await knownData({ data: used, models: join(used, 'models') }, '/');
  // Equality of the sorted names works both ways: a store on the disk that the table lacks fails,
  // and so does an entry without anything on the disk.
  expect(known?.map((path) => basename(path)).sort(), 'a store is missing in the table of resets').toEqual(
    (await readdir(used)).sort(),
  );
  const { userData } = app.folders;
  const host = await knownEnvironment(userData, '/');
  expect(host?.map((path) => basename(path)).sort(), 'a store is missing in the list of the host’s').toEqual(
    (await readdir(userData)).sort(),
  );
  // After the round of 'cleaning' the folder in use lies in `disk`, so its parent shows what may
  // have been left beside any of the targets.
  const around = [...(await readdir(userData)), ...(await readdir(join(used, '..')))];
  expect(around.filter((name) => name.includes('ondrelle-mov'))).toEqual([]);
});

test('a page that is loaded anew during a move shows it, and says how it ended', async () => {
  const app = await start();
  const page = await openStorage(app);
  const target = join(app.folders.root, 'disk');
  await mkdir(target);
  await app.answerDialogs(target);
  await page.getByRole('button', { name: 'Move…' }).click();
  await page.getByRole('button', { name: 'Move folder' }).click();
  // The reload drops what the page held in memory, so the message must come from something that
  // outlives the page. Whether the move is still running at this moment is left open; both cases
  // must end the same.
  await page.reload();
  await page.getByText(`The data folder is now ${target}`).first().waitFor();
  expect(await dataFolder(app)).toBe(target);
});

test('a library on a drive that was pulled and given up is there again by one press', async () => {
  const app = await start();
  const page = await openStorage(app);
  const drive = join(app.folders.root, 'drive');
  // One level below the drive, so that renaming the drive takes away the whole path, as pulling it
  // out would, and leaves no empty folder behind.
  const library = join(drive, 'library');
  await mkdir(library, { recursive: true });
  await app.answerDialogs(library);
  await page.getByRole('button', { name: 'Move…' }).click();
  await page.getByRole('button', { name: 'Move folder' }).click();
  await page.getByText(`The data folder is now ${library}`).first().waitFor();
  await page.evaluate(() => void (location.hash = '#/clone'));

  await rename(drive, `${drive}-pulled`);
  await page.getByRole('heading', { name: 'Your Ondrelle folder is out of reach' }).waitFor();
  await page.getByRole('button', { name: 'Start without it' }).click();
  await ready(page);
  expect(await dataFolder(app)).toBe(oldFolder(app));

  await rename(`${drive}-pulled`, drive);
  await page.getByText(`Your library in ${library} is back`).first().waitFor();
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  // The backend may not answer while it changes folders; a failed request counts as undefined and
  // is tried again.
  await expect.poll(() => dataFolder(app).catch(() => undefined), { timeout: 20_000 }).toBe(library);
  await page.evaluate(() => void (location.hash = '#/settings/storage'));
  await page.getByText(oldFolder(app)).first().waitFor();

  // The same for one that nobody remembers, such as from another computer.
  const brought = join(app.folders.root, 'brought');
  // Opened as a copy, since the application may write in the folder and the one kept with the
  // tests has to stay as it is.
  await cp('tests/media/version-0.1/data', brought, { recursive: true });
  await app.answerDialogs(brought);
  await page.getByRole('button', { name: 'Move…' }).click();
  await page.getByText(brought).waitFor();
  await page.getByRole('button', { name: 'Open', exact: true }).first().click();
  await expect.poll(() => dataFolder(app).catch(() => undefined), { timeout: 20_000 }).toBe(brought);
});

test('a reset removes the chosen parts, and tells after the reload what is still there', async () => {
  const app = await start();
  const page = await openStorage(app);
  const folder = oldFolder(app);
  const elsewhere = join(app.folders.root, 'elsewhere');
  await mkdir(elsewhere);
  // The link is the part that the reset has to leave and report by its path. The folder it points
  // to lies outside the data and must survive.
  await symlink(elsewhere, join(folder, 'batch'));
  await writeFile(join(folder, 'prefs.json'), '{}');
  await page.evaluate(() => window.ondrelle.books.keepCopy('a', new Uint8Array(9)));
  await page.getByRole('radio', { name: 'Everything' }).click();
  await page.getByRole('button', { name: 'Reset', exact: true }).last().click();
  const dialog = page.getByRole('dialog');
  await expect.poll(() => dialog.getByRole('button', { name: /^Reset/ }).isDisabled()).toBe(true);
  // The blanks around the word show that they do not matter; until it was typed the button had to
  // be disabled.
  await dialog.getByRole('textbox').fill(' reset ');
  await dialog.getByRole('button', { name: /^Reset/ }).click();
  await page
    .getByText(`These could not be removed. Close programs that use them, then try again: ${folder}/batch`)
    .first()
    .waitFor();
  await page.getByRole('heading', { level: 1, name: 'Check system' }).waitFor();
  expect(existsSync(elsewhere)).toBe(true);
  expect(existsSync(join(folder, 'prefs.json'))).toBe(false);
  expect(await page.evaluate(() => window.ondrelle.books.listCopies())).toEqual([]);
});

test('deleting all data ends the application and leaves nothing of it', async () => {
  const app = await start();
  const page = await openStorage(app);
  await writeFile(join(app.folders.home, 'letter.txt'), 'not ours');
  await page.getByRole('button', { name: 'Delete all data' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('delete');
  // This press ends the application, so the page may vanish before an ordinary click would have
  // returned.
  await pressLast(page.getByRole('dialog').getByRole('button', { name: /^Delete/ }));
  expect(await app.ended).toBe(0);
  // Somebody starts again at once: the new folders are none of those that go.
  const again = await start(app);
  await (await again.page()).getByRole('heading', { level: 1, name: 'Check system' }).waitFor();
  const { home, root, userData } = app.folders;
  // The deletion goes on in a process of its own, which can outlive the application. What is
  // checked below means something only once that process is gone.
  await until('the cleanup to end', () => processesWith(root).every(({ command }) => !command.includes('--cleanup')));
  expect(existsSync(join(userData, 'speech/voices'))).toBe(true);
  await again.quit();
  // Empty folders are let pass; only files below a path with the application's name count as left
  // behind.
  const elsewhere = await readdir(join(home, '.cache'), { recursive: true, withFileTypes: true });
  expect(elsewhere.filter((entry) => entry.isFile() && entry.parentPath.includes('Ondrelle'))).toEqual([]);
  expect(await readdir(join(userData, '..'))).not.toContainEqual(expect.stringContaining('deleted'));
  expect(existsSync(join(home, 'letter.txt'))).toBe(true);
});
