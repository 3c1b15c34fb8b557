import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';

let folder: string;
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'json-file-'))));
afterEach(() => rmSync(folder, { recursive: true }));

test('of writes that cross each other the last one stays, as it was when it was asked for', async () => {
  const file = hostFile(join(folder, 'new/state.json'), v.unknown());
  expect(file.read()).toBeUndefined();
  const value = { at: 0, text: 'x'.repeat(1e6) };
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
