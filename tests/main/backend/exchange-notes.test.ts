/*
 * Checks that exchangeNotes swaps the note under the shared name with one set aside earlier, so
 * that two backends taking turns each get their own back.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { exchangeNotes } from '#main/backend/exchange-notes.ts';

test('each of two backends finds the notes about its own library, and never those about the other’s', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-notes-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const note = join(folder, 'data-folder.json');
  writeFileSync(note, 'one');
  await exchangeNotes(folder);
  // Nothing had been set aside before the first exchange, so the name is now free.
  expect(() => readFileSync(note)).toThrow('ENOENT');
  writeFileSync(note, 'other');
  await exchangeNotes(folder);
  expect(readFileSync(note, 'utf8')).toBe('one');
  await exchangeNotes(folder);
  expect(readFileSync(note, 'utf8')).toBe('other');
});
