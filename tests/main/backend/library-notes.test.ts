/*
 * Lays out two notes in both arrangements that an earlier version could leave, and checks that
 * each ends under the fixed name of its backend.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { sortExchangedNotes } from '#main/backend/library-notes.ts';

test.for([
  ['the built-in service', false, { 'data-folder.json': 'built-in', 'other-data-folder.json': 'python' }],
  ['a Python', true, { 'data-folder.json': 'python', 'other-data-folder.json': 'built-in' }],
] as const)('each backend finds its notes where an earlier version last ran %s', async ([, ranPython, left]) => {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-notes-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const [name, text] of Object.entries(left)) writeFileSync(join(folder, name), text);
  // The flag tells whose note has the plain name. When it is true, python moves from
  // data-folder.json to python-data-folder.json, and built-in takes its place.
  await sortExchangedNotes(folder, { ranPython });
  expect(readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')])).toEqual([
    ['data-folder.json', 'built-in'],
    ['python-data-folder.json', 'python'],
  ]);
});
