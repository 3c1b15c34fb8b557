/*
 * Runs the setup log against a real temporary folder, appending entries and comparing what the log
 * reads back with what is on disk. Every test gets a new folder whose data subfolder doesn't exist
 * yet, so the log has to create it or report that it can't. Appending is not awaited, so a test
 * waits for flush or read before it looks at the file.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { scrubSetupText } from '#main/diagnostics/process-line.ts';
import { SetupLog } from '#main/diagnostics/setup-log.ts';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'setup-log-'));
  file = join(folder, 'data', 'setup.log');
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Months count from 0 here, so 1 is February and entries begin with 2026-02-03T04:05:06.007Z.
 */
const NOW = new Date(Date.UTC(2026, 1, 3, 4, 5, 6, 7));
const OMISSION = '[Earlier log lines omitted to limit file size]';

test('installer output loses colours, credentials and home folders', () => {
  expect(
    scrubSetupText(
      '\u001b]0;uv\u0007\u001b[1;32mGet\u001b[0m https://jane:pw@mirror.test/a/b.whl?sig=1#f /home/jane/x ',
    ),
  ).toBe('Get https://REDACTED@mirror.test/a/b.whl?REDACTED#f ~/x');
  expect(scrubSetupText('from <http://[bad/x>')).toBe('from <[invalid URL]>');
});

test('entries reach the file in order, also those added while it is written', async () => {
  const log = new SetupLog(file);
  log.append('one', NOW);
  // Gives the log a turn to begin with the first entry, so that the long one is added in the midst
  // of that work.
  await Promise.resolve();
  log.append('x'.repeat(10_000), NOW);
  await log.flush();
  log.append('three', NOW);
  const text = await log.read();
  // The middle entry went in with 10,000 characters and comes out cut to 8192, without failing or
  // holding up the next.
  expect(text).toBe(['one', 'x'.repeat(8192), 'three'].map((entry) => `2026-02-03T04:05:06.007Z ${entry}\n`).join(''));
  expect(readFileSync(file, 'utf8')).toBe(text);
});

test('an earlier log is cleaned again and keeps its beginning when it grows too long', async () => {
  mkdirSync(join(folder, 'data'));
  writeFileSync(file, `first token=abcdef\n${'old\n'.repeat(60_000)}`);
  const log = new SetupLog(file);
  log.append('y'.repeat(8000), NOW);
  for (let i = 0; i < 4; i++) log.append('z'.repeat(8000), NOW);
  const text = await log.read();
  // The cleaned old text has 240,027 characters and the five new entries 8026 each, 280,157 in
  // all. The middle is dropped: the first 32,768 characters stay, then comes the omission line,
  // then the newest text.
  expect(text).toHaveLength(262_144);
  expect(text.startsWith('first token=***REDACTED***\nold\n')).toBe(true);
  expect(text.slice(32_768).startsWith(`\n${OMISSION}\n`)).toBe(true);
  expect(text.endsWith('zz\n')).toBe(true);
});

test('a file too large for a log is replaced', async () => {
  mkdirSync(join(folder, 'data'));
  writeFileSync(file, 'a'.repeat(2_000_000));
  const log = new SetupLog(file);
  log.append('new', NOW);
  expect(await log.read()).toBe('2026-02-03T04:05:06.007Z new\n');
  expect(readFileSync(file, 'utf8')).toBe(await log.read());
});

test('what cannot be written is kept, and says so until it can', async () => {
  // A plain file under the folder's name makes creating the folder fail. Once it is removed, the
  // next read writes both entries and the notice disappears.
  writeFileSync(join(folder, 'data'), 'a file where the folder should be');
  const log = new SetupLog(file);
  log.append('one', NOW);
  expect(await log.read()).toMatch(/^\[Could not persist setup log; [^\n]+\n2026\S+ one\n$/);
  rmSync(join(folder, 'data'));
  log.append('two', NOW);
  expect(await log.read()).toMatch(/^2026\S+ one\n2026\S+ two\n$/);
});
