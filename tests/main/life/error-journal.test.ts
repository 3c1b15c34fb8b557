import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MainErrorJournal, observeMainProcessTask } from '#main/life/error-journal.ts';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ondrelle-'));
  file = join(folder, 'user/main-process-errors.json');
});
afterEach(() => rmSync(folder, { recursive: true }));
const written = () => JSON.parse(readFileSync(file, 'utf8')) as { at: string; version: string; detail: string }[];

test('the next start knows the last failures, without secrets and in a private file', () => {
  const journal = new MainErrorJournal(file, '1.0.0');
  for (let count = 1; count <= 21; count++) {
    journal.record(`failure ${count} token=abcdef123456`, 'unhandledRejection', new Date(count * 1000));
  }
  expect(written()).toHaveLength(20);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  expect(new MainErrorJournal(file, '2.0.0').recent(2)).toBe(
    '[1970-01-01T00:00:20.000Z] unhandledRejection\n"failure 20 token=***REDACTED***"\n\n' +
      '[1970-01-01T00:00:21.000Z] unhandledRejection\n"failure 21 token=***REDACTED***"',
  );
});

test('a damaged journal costs only what is damaged', () => {
  const journal = new MainErrorJournal(file, '1.0.0');
  journal.record(new RangeError('kept'), 'uncaughtException');
  const [kept] = written();
  writeFileSync(file, JSON.stringify([null, { ...kept, origin: 'elsewhere' }, kept, { ...kept, detail: 3 }]));
  expect(new MainErrorJournal(file, '1.0.0').recent(9).match(/kept/g)).toHaveLength(1);
  for (const text of ['{}', '[', '"x"']) {
    writeFileSync(file, text);
    expect(new MainErrorJournal(file, '1.0.0').recent()).toBe('');
  }
});

test('a failure nobody waits for is kept under its name, and one that cannot be written harms nobody', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  writeFileSync(join(folder, 'user'), 'a file where the folder should be');
  const journal = new MainErrorJournal(file, '1.0.0');
  observeMainProcessTask(Promise.reject(new Error('no more idle')), journal, 'Idle shutdown');
  await new Promise(setImmediate);
  expect(journal.recent()).toContain('Idle shutdown: no more idle');
});
