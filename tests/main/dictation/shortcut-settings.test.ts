/*
 * Checks how the dictation shortcut is chosen, stored and registered with the desktop, with a fake
 * bridge that refuses the accelerators listed as taken. Choosing keys and switching dictation on
 * or off are separate steps: the chosen keys are held only while dictation is on. The last test
 * reads stored keys from a real file and expects the default for anything invalid.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DesktopCommand } from '#main/desktop-bridge/client.ts';
import { keptShortcut, readShortcut, ShortcutSettings } from '#main/dictation/shortcut-settings.ts';
import { hostFile } from '#main/files/host-file.ts';

function settings({ taken = [] as string[] } = {}) {
  // Holds the accelerators that were accepted, in order. A null entry means that the keys were
  // given back.
  const registered: unknown[] = [];
  const persist = vi.fn(() => Promise.resolve());
  // The list of taken keys is consulted on each request, so a test can free a key later by
  // changing its own array.
  const request = <Result>({ accelerator }: DesktopCommand) => {
    if (taken.includes(accelerator as string)) return Promise.reject<Result>(new Error('Taken'));
    registered.push(accelerator);
    return Promise.resolve(null as Result);
  };
  const onFailure = vi.fn();
  const shortcut = new ShortcutSettings(request, persist, { accelerator: 'Ctrl+A' }, onFailure);
  return { registered, persist, onFailure, shortcut };
}

test('the keys belong to dictation only while it is on', async () => {
  const { shortcut, registered } = settings();
  await shortcut.synchronize(false, 'toggle');
  const before = Date.now();
  const { chosenAt } = await shortcut.set('Ctrl+B');
  expect(chosenAt).toBeGreaterThanOrEqual(before);
  expect(shortcut.getState()).toEqual({ accelerator: 'Ctrl+B', chosenAt, active: false });
  expect(await shortcut.synchronize(true, 'hold')).toEqual({ accelerator: 'Ctrl+B', chosenAt, active: true });
  await shortcut.synchronize(true, 'hold');
  // Choosing Ctrl+B while dictation is off registers it as a trial and gives it back. Switching on
  // takes it for good, and synchronizing again with the same values sends nothing.
  expect(registered).toEqual(['Ctrl+B', null, 'Ctrl+B']);
});

test('keys that another program has are told, and the ones before stay', async () => {
  const { shortcut, persist } = settings({ taken: ['Ctrl+X'] });
  await shortcut.synchronize(true, 'toggle');
  await expect(shortcut.set('Ctrl+X')).rejects.toThrow('Taken');
  await expect(shortcut.set('x'.repeat(101))).rejects.toThrow('Invalid shortcut');
  persist.mockRejectedValueOnce(new Error('The disk is full'));
  await expect(shortcut.set('Ctrl+C')).rejects.toThrow('The disk is full');
  expect(shortcut.getState()).toEqual({ accelerator: 'Ctrl+A', active: true });
  // The taken and the overlong accelerator fail before anything is stored; only Ctrl+C gets as far
  // as the disk. As that write fails too, Ctrl+A stays in force.
  expect(persist).toHaveBeenCalledTimes(1);
});

test('keys that another program had at the start are taken as soon as it gives them back', async () => {
  vi.useFakeTimers();
  const taken = ['Ctrl+A'];
  const { shortcut, onFailure } = settings({ taken });
  expect(await shortcut.synchronize(true, 'hold')).toMatchObject({ active: false, error: 'Taken' });
  await vi.advanceTimersByTimeAsync(10_000);
  // Ten seconds of keys that stay taken are told once. The state keeps the error, and after the
  // keys are free it takes at most five more seconds to get them.
  expect(onFailure.mock.calls).toEqual([[new Error('Taken')]]);
  taken.pop();
  await vi.advanceTimersByTimeAsync(5000);
  expect(shortcut.getState()).toEqual({ accelerator: 'Ctrl+A', active: true });
  vi.useRealTimers();
});

test('stored keys that make no sense give the usual ones', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-shortcut-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = hostFile(join(folder, 'shortcut.json'), keptShortcut);
  const usual = { accelerator: 'CmdOrCtrl+Shift+Space' };
  expect(readShortcut(file)).toEqual(usual);
  // Empty, 101 characters long, and not a string: each is valid JSON, so it is the content that is
  // turned down.
  for (const accelerator of ['', 'x'.repeat(101), 5]) {
    writeFileSync(file.path, JSON.stringify({ accelerator }));
    expect(readShortcut(file)).toEqual(usual);
  }
});
