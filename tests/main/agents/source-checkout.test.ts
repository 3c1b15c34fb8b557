/*
 * Lays out small folder trees on disk and checks which of them count as a source checkout, and why
 * the others are refused. The later tests drive SourceWorkspace with a faked folder dialog, to see
 * that a good choice survives a refused or cancelled one and is found by a second instance. The
 * last test needs no files: it checks when a request can do without a checkout.
 */
import { chmod, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { inspectSourceCheckout } from '#main/agents/repair/source-checkout.ts';
import { SourceWorkspace, usesAppWorkspace } from '#main/agents/repair/workspace.ts';
import type { ShellDialogs, ShellWindow } from '#shell/port.ts';

const COPY = ['package.json', 'speech-service/index.ts', 'src/shell/port.ts'];
const CLONE = ['.git/HEAD', ...COPY];

/**
 * Keys are folders below a fresh temporary root, and values are the files to create in them. The
 * files are empty, so recognition here rests on names and places alone.
 */
async function lay(files: Record<string, readonly string[]>) {
  const root = await mkdtemp(join(tmpdir(), 'agents-sources-'));
  onTestFinished(() => rm(root, { recursive: true }));
  for (const [folder, names] of Object.entries(files)) {
    for (const name of names) {
      await mkdir(dirname(join(root, folder, name)), { recursive: true });
      await writeFile(join(root, folder, name), '');
    }
  }
  return root;
}

// The picked folder need not be the checkout itself: the search goes up from ondrelle/src/shell
// and down from code, but two clones below code leave no single answer. A .git that lies above the
// copy does not make it a clone.
test.each([
  ['a folder deep inside a checkout', { ondrelle: CLONE }, 'ondrelle/src/shell', 'ondrelle'],
  ['the folder of one clone', { 'code/ondrelle': CLONE, 'code/other': ['package.json'] }, 'code', 'code/ondrelle'],
  ['the folder of two clones', { 'code/one': CLONE, 'code/two': CLONE }, 'code', 'not_ondrelle'],
  ['a downloaded copy', { ondrelle: COPY }, 'ondrelle', 'not_git'],
  ['a copy inside another repository', { mine: ['.git/HEAD'], 'mine/ondrelle': COPY }, 'mine/ondrelle', 'not_ondrelle'],
  [
    'an installed application',
    { 'opt/resources/app': ['build.json', 'main/index.js'] },
    'opt/resources/app/main',
    'installed_app',
  ],
  ['an application for macOS', { 'Ondrelle.app/Contents': COPY }, 'Ondrelle.app/Contents', 'installed_app'],
])('%s is recognised', async (_, files: Record<string, readonly string[]>, picked, expected) => {
  const root = await lay(files);
  const found = await inspectSourceCheckout(join(root, picked));
  // One column serves both outcomes. For a checkout the root and its separator are cut off, so
  // <root>/code/ondrelle becomes code/ondrelle; for a refusal the reason is compared.
  expect(found.ok ? found.root.slice(root.length + 1) : found.reason).toBe(expected);
});

test('a refused folder leaves the earlier checkout in use, which is found again at the next start', async () => {
  const root = await lay({ ondrelle: CLONE, other: ['package.json'] });
  // A null folder stands for a dialog that was cancelled, and `&&` passes it on without joining it
  // to the root.
  const dialogs = (folder: string | null) =>
    ({ open: () => Promise.resolve(folder && join(root, folder)) }) as Partial<ShellDialogs> as ShellDialogs;
  const window = {} as ShellWindow;
  const source = new SourceWorkspace(root, root);
  expect(await source.choose(dialogs('ondrelle/src'), window, root)).toBeUndefined();
  expect(await source.choose(dialogs('other'), window, root)).toBe('not_ondrelle');
  // Cancelling returns undefined just as a successful choice does, so only the path asked for next
  // shows that the first checkout is still in use.
  expect(await source.choose(dialogs(null), window, root)).toBeUndefined();
  expect(await source.path()).toBe(join(root, 'ondrelle'));

  // The second argument now names a folder that is no checkout, so the result has to come from the
  // choice made through the earlier instance.
  const next = new SourceWorkspace(root, join(root, 'other'));
  expect(await next.check()).toBe(join(root, 'ondrelle'));
  // A remembered folder is inspected again on check: once its .git is gone, it no longer counts.
  await rm(join(root, 'ondrelle/.git'), { recursive: true });
  expect(await next.check()).toBeUndefined();
});

// Root may write whatever the permission bits say, so the refusal could not be seen there. The
// optional call covers platforms without getuid.
test.skipIf(process.getuid?.() === 0)('a checkout that cannot be written is told as such', async () => {
  const root = await lay({ ondrelle: CLONE });
  await chmod(join(root, 'ondrelle'), 0o500);
  expect(await inspectSourceCheckout(join(root, 'ondrelle'))).toEqual({ ok: false, reason: 'read_only' });
  // The cleanup can only delete the entries of this folder if it is writable again.
  await chmod(join(root, 'ondrelle'), 0o700);
});

test('a request for an action needs no checkout, unless the source is asked for', () => {
  // The spaces before the name and around the colon are deliberate: the marker must be recognised
  // in spite of them.
  const report = ' action_request : restart';
  expect(usesAppWorkspace({ report }, false)).toBe(true);
  expect(usesAppWorkspace({ report }, true)).toBe(false);
  // A workspace named in the request outweighs both the report and the flag. Here 'source'
  // overrules an action request, and below 'app' holds even though the flag is true.
  expect(usesAppWorkspace({ report, workspace: 'source' }, false)).toBe(false);
  expect(usesAppWorkspace({ report: 'It fails' }, false)).toBe(false);
  expect(usesAppWorkspace({ report: 'It fails', workspace: 'app' }, true)).toBe(true);
});
