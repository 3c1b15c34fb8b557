/*
 * Checks how the link to the terminal command and the PATH lines in shell files are set up,
 * reported and removed. Before each test a new temporary home is made along with a host that
 * describes platform, paths and environment as plain values, so tests change single values by
 * spreading over it. setUpTerminalCommand gets a note file besides the host, and a later call with
 * the same note leaves the shell files alone. The last test is about a different question: which
 * AppImage or cache folder belongs to the running application.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, readlinkSync, symlinkSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ownAppImage, unpackedVersions } from '#main/life/app-image.ts';
import {
  addTerminalCommandToPath,
  removeTerminalCommand,
  setUpTerminalCommand,
  terminalCommandStatus,
  type TerminalHost,
} from '#main/terminal/terminal-command.ts';

let home: string;
let host: TerminalHost;
let command: string;
let note: string;
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'ondrelle-terminal-'));
  command = join(home, '.local/bin/ondrelle');
  note = join(home, 'terminal-command.json');
  const appImage = join(home, 'Ondrelle-2.AppImage');
  writeFileSync(appImage, '');
  // PATH leaves out the command's folder, which gives the setup a reason to write to shell files.
  host = { platform: 'linux', home, resources: '/mounted/resources', appImage, env: { PATH: '/usr/bin' } };
});
afterEach(() => rm(home, { recursive: true }));

const profile = (name = '.profile') => readFileSync(join(home, name), 'utf8');
const link = (target: string) => {
  mkdirSync(join(home, '.local/bin'), { recursive: true });
  // A link may point to something that does not exist, which the targets under /gone rely on.
  symlinkSync(target, command);
};

test('the first start links the command and tells the shells once; a person may take that back', async () => {
  // Bash and fish have left something in this home and zsh has not, so no .zshrc may appear.
  writeFileSync(join(home, '.bashrc'), 'alias ll="ls -l"\n');
  mkdirSync(join(home, '.config/fish'), { recursive: true });
  await setUpTerminalCommand(host, note);
  // onPath is true although host.env still lacks the folder: lines in the shell files count as
  // well.
  expect(await terminalCommandStatus(host)).toEqual({ supported: true, linked: true, onPath: true, command });
  // [^]* also runs across line breaks, so this shows that the person's own line stays in front of
  // the added one.
  expect(profile('.bashrc')).toMatch(/^alias[^]*export PATH="\$HOME\/\.local\/bin:\$PATH"/);
  expect(profile('.config/fish/conf.d/ondrelle.fish')).toContain('fish_add_path');
  expect(existsSync(join(home, '.zshrc'))).toBe(false);

  // Stands for a person who wants no line in there. The second setup respects that, while the
  // explicit call below writes it again.
  writeFileSync(join(home, '.profile'), '');
  await setUpTerminalCommand(host, note);
  expect(profile()).toBe('');
  expect((await addTerminalCommandToPath(host)).onPath).toBe(true);
  const once = profile();
  // Adding twice must not repeat the line.
  await addTerminalCommandToPath(host);
  expect(profile()).toBe(once);
});

test('where the folder is known to shells already, their files stay as they are', async () => {
  await setUpTerminalCommand({ ...host, env: { PATH: `/usr/bin:${home}/.local/bin` } }, note);
  expect(existsSync(join(home, '.profile'))).toBe(false);
  // The note is written even though no shell file was touched.
  expect(existsSync(note)).toBe(true);
});

// Replaced are links whose target is gone and bears this application's name, in upper or lower
// case. A dead link of another program stays, and so does one that leads to an existing program.
test.each([
  ['/gone/ondrelle-1.appimage', true],
  ['/gone/Ondrelle.app/Contents/Resources/cli/ondrelle', true],
  ['/gone/another-program', false],
  ['/bin/sh', false],
])('a link to %s is replaced, and later removed: %s', async (target, replaced) => {
  link(target);
  await setUpTerminalCommand(host, note);
  expect(readlinkSync(command)).toBe(replaced ? host.appImage : target);
  expect(await terminalCommandStatus(host)).toMatchObject({ supported: true, linked: replaced });
  await removeTerminalCommand(host);
  // Lists the folder because existsSync follows a link and would call a dangling one absent.
  expect(readdirSync(dirname(command))).toEqual(replaced ? [] : ['ondrelle']);
});

// Each row changes one value of a host that would otherwise be supported. An undefined value here
// overrides the one from beforeEach.
test.each<[string, Partial<TerminalHost>]>([
  ['on Windows', { platform: 'win32' }],
  ['in a Snap', { env: { SNAP: '/snap/ondrelle/1' } }],
  ['from a disk image', { platform: 'darwin', resources: '/Volumes/Ondrelle/Contents/Resources' }],
  ['from the sources', { resources: undefined }],
  ['from a package of the system', { appImage: undefined }],
])('%s there is nothing to link', async (_, changes) => {
  expect(await addTerminalCommandToPath({ ...host, ...changes })).toMatchObject({ supported: false, linked: false });
  expect(existsSync(join(home, '.profile'))).toBe(false);
});

test('an AppImage is the application’s own only when it runs from there', () => {
  const env = { APPIMAGE: '/home/jane/Editor.AppImage', APPDIR: '/tmp/.mount_a' };
  // The resources lie below APPDIR, so the AppImage is the application's own. In the next case
  // they lie elsewhere, as when the variables were inherited from another program.
  expect(ownAppImage({ resources: '/tmp/.mount_a/resources' }, env)).toBe(env.APPIMAGE);
  expect(ownAppImage({ resources: '/opt/ondrelle/resources' }, env)).toBeUndefined();

  const cached = (folder: string) => ({ ...env, APPDIR: `${folder}/versions/1.0.0-a` });
  // APPDIR and resources both lie in a version's folder; the answer is the folder above
  // "versions".
  const unpacked = (folder: string) =>
    unpackedVersions({ resources: `${folder}/versions/1.0.0-a/resources` }, cached(folder));
  expect(unpacked('/home/jane/.cache/Ondrelle')).toBe('/home/jane/.cache/Ondrelle');
  expect(unpacked('')).toBeUndefined();
});
