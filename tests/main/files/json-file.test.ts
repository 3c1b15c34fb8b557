/*
 * Tests JSON files that are validated on reading and replaced whole on writing, in a real folder.
 * Writes to one file follow each other in the order they were asked for. A file can also be
 * changed from outside, as when a backup is restored, and later changes then build on what is on
 * disk. Content that can't be read is put aside under another name and not simply overwritten.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import { JsonFile } from '#node/files/json-file.ts';
import { soundEntries } from '#shared/utils/stored.ts';

let folder: string;
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'json-file-'))));
afterEach(() => rmSync(folder, { recursive: true }));

test('of writes that cross each other the last one stays, as it was when it was asked for', async () => {
  const file = hostFile(join(folder, 'new/state.json'), v.unknown());
  expect(file.read()).toBeUndefined();
  const value = { at: 0, text: 'x'.repeat(1e6) };
  // All three writes are given the same object, which changes between the calls and once more
  // afterwards. Each must therefore keep the content of its own moment, so the file ends with 3
  // and not 4. The last text is empty and quick to write, so without a queue a large earlier one
  // could land after it.
  const writes = [1, 2, 3].map((at) => file.write(Object.assign(value, { at, text: at === 3 ? '' : value.text })));
  value.at = 4;
  await Promise.all(writes);
  expect(file.read()).toEqual({ at: 3, text: '' });
  expect(readdirSync(join(folder, 'new'))).toEqual(['state.json']);
});

test('a write that fails says so, leaves nothing behind and does not stop the next', async () => {
  const file = hostFile(join(folder, 'taken/state.json'), v.unknown());
  writeFileSync(join(folder, 'taken'), '');
  await expect(file.write(1)).rejects.toThrow();
  expect(() => file.writeNow(1)).toThrow();
  rmSync(join(folder, 'taken'));
  await file.write(2);
  expect(file.read()).toBe(2);
});

test('a damaged file is put aside before another one takes its place, and is removed with it', async () => {
  const path = join(folder, 'state.json');
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const file = hostFile(path, v.object({ token: v.string() }));
  // The first text is broken JSON; the second parses but has the wrong type for the token. Both
  // count as damaged.
  for (const damaged of ['{"token": "abc', '{"token": ["abc"]}']) {
    writeFileSync(path, damaged);
    expect(file.read()).toBeUndefined();
    expect(warned).toHaveBeenCalledWith(expect.stringContaining('state.json'));
    file.writeNow({ token: 'new' });
    const [kept, aside] = readdirSync(folder);
    expect([kept, readFileSync(join(folder, aside!), 'utf8')]).toEqual(['state.json', damaged]);
    await file.remove();
    expect(readdirSync(folder)).toEqual([]);
  }
});

test('what a backup puts back is shown, and no change undoes it, also while it is still being copied', async () => {
  const path = join(folder, 'voices.json');
  const backup = join(folder, 'backup.json');
  const file = new JsonFile(path, [], soundEntries(v.string()), { holds: null });
  const add = (name: string) => file.change((names) => [...names, name]);
  await add('Nora');
  // Restoring the copy later brings back its old modification time too, so a change has to be
  // noticed even when the file looks older than the last write.
  cpSync(path, backup, { preserveTimestamps: true });
  await file.change(() => []);
  cpSync(backup, path, { preserveTimestamps: true });
  await add('Ida');
  expect(file.read()).toEqual(['Nora', 'Ida']);

  cpSync(backup, path, { preserveTimestamps: true });
  // Nothing calls read or change here; the value has to follow the file by itself.
  await expect.poll(() => file.value, { timeout: 3000 }).toEqual(['Nora']);

  // The change begins while half the list is there. It waits for the rest, so Zoe is added to the
  // restored names and the half isn't taken for damage.
  writeFileSync(path, '["Nora", "Ma');
  const added = add('Zoe');
  await sleep(300);
  writeFileSync(path, '["Nora", "Mara"]');
  await added;
  expect(file.read()).toEqual(['Nora', 'Mara', 'Zoe']);

  // Half of it was all that came.
  writeFileSync(path, '["Nora"');
  // This time the rest never comes. The change goes on from the last good list, and the broken
  // file is kept under its own name.
  await add('Ada');
  expect(file.read()).toEqual(['Nora', 'Mara', 'Zoe', 'Ada']);
  expect(readdirSync(folder)).toContainEqual(expect.stringContaining('voices.json.unreadable-'));
});
