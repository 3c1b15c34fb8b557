/*
 * Tests the journal that keeps backend crashes in a JSON file, and the fallback that reads its
 * records. Lines captured while a process runs are gathered until record turns them into an entry
 * and starts afresh. Several tests open a second journal on the same file to see what was really
 * written, in a temporary folder made for each test.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CrashJournal } from '#main/diagnostics/crash-journal.ts';
import { applyWeightLoadFallback } from '#main/diagnostics/weight-load-fallback.ts';

let folder: string;
let file: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'crash-journal-'));
  file = join(folder, 'backend-crashes.json');
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/**
 * A crash dump whose innermost frame is in the weight loader. Its last line ends the dump and
 * isn't kept.
 */
const LOADER = [
  'Fatal Python error: Segmentation fault',
  'Current thread 0x01 (most recent call first):',
  '  File "/x/site-packages/transformers/core_model_loading.py", line 80 in _materialize_copy',
  'Extension modules: none',
];

test('a crash is remembered with its dump and what was announced, until it was seen', () => {
  const journal = new CrashJournal(file, '1.2.0');
  journal.startProcess();
  journal.captureLine(
    'ONDRELLE_CRASH_CONTEXT={"kind":"load","device":"/dev/dri","ram_free_gb":3.5,"swap_free_gb":-1,"path":"x"}',
  );
  for (const line of LOADER) journal.captureLine(line);
  journal.captureLine('bye');
  // The end is set 4 seconds ahead, which gives seconds_before_exit 4, and the negative uptime is
  // raised to 0.
  const record = journal.record(null, 'SIGSEGV', -5, ['last line'], Date.now() + 4000)!;
  expect(record).toMatchObject({ exitCode: null, signal: 'SIGSEGV', uptimeMs: 0, acknowledged: false });
  // Of the announced facts the device path, the negative number and the unknown key are dropped.
  expect(record.context).toEqual({ kind: 'load', ram_free_gb: 3.5, seconds_before_exit: 4 });
  expect(record.logTail).toEqual([
    ...LOADER.slice(0, 2),
    '  File "…/transformers/core_model_loading.py", line 80 in _materialize_copy',
  ]);

  expect(new CrashJournal(file, '1.2.0').latest()).toEqual(record);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  journal.acknowledgeLatest();
  // The same inode afterwards shows that a second acknowledgement doesn't replace the file.
  const written = statSync(file).ino;
  expect(journal.acknowledgeLatest()?.acknowledged).toBe(true);
  expect(statSync(file).ino).toBe(written);
  expect(new CrashJournal(file, '1.2.0').latest()?.acknowledged).toBe(true);
  // Crashes of another version of the application don't count.
  expect(new CrashJournal(file, '1.3.0').all()).toEqual([]);
});

test('the last lines stand in for a dump; only the newest three crashes stay', () => {
  const journal = new CrashJournal(file, '1');
  const lines = Array.from({ length: 60 }, (_, i) => `${i} token=abcdef`);
  for (const code of [1, 2, 3, 4]) journal.record(code, null, 10, lines);
  expect(journal.all().map((record) => record.exitCode)).toEqual([4, 3, 2]);
  // Of 60 lines the last 40 stay, from 20 to 59, each with its token blanked out.
  expect(journal.latest()!.logTail).toHaveLength(40);
  expect(journal.latest()!.logTail.at(-1)).toBe('59 token=***REDACTED***');
});

test('a taken port is no crash, and what it announced belongs to it alone', () => {
  const journal = new CrashJournal(file, '1');
  journal.captureLine('ONDRELLE_CRASH_CONTEXT={"kind":"bind"}');
  for (const line of LOADER) journal.captureLine(line);
  // Exit code 78 leaves no record, but it does use up the captured context and dump. Otherwise the
  // next crash would carry them.
  expect(journal.record(78, null, 10, [])).toBeUndefined();
  expect(journal.record(1, null, 10, ['later'])).toMatchObject({ logTail: ['later'] });
  expect(journal.latest()).not.toHaveProperty('context');
});

test('damaged records are left out', () => {
  const good = { timestamp: 1, version: '1', exitCode: 3, signal: null, uptimeMs: 1, logTail: [], acknowledged: 'yes' };
  writeFileSync(file, JSON.stringify([null, { ...good, logTail: [1] }, { ...good, exitCode: '3' }, good]));
  // Wrong types in the other fields cost the whole record, while an "acknowledged" that isn't a
  // boolean just becomes false.
  expect(new CrashJournal(file, '1').all()).toEqual([{ ...good, acknowledged: false }]);
  // Cut off after 40 characters, the file is no longer JSON and counts as empty.
  writeFileSync(file, readFileSync(file, 'utf8').slice(0, 40));
  expect(new CrashJournal(file, '1').all()).toEqual([]);
});

test('after a crash in the threaded loader the next start loads weights one at a time', () => {
  const journal = new CrashJournal(file, '1');
  journal.record(1, null, 10, LOADER);
  const environment: Record<string, string | undefined> = {};
  // The dump points to the loader, but the process exited with a code. Only an end by a signal, as
  // below, switches the threaded loading off.
  expect(applyWeightLoadFallback(environment, journal.all())).toBeUndefined();
  journal.record(null, 'SIGSEGV', 10, LOADER);
  expect(applyWeightLoadFallback(environment, journal.all())).toContain('natively (SIGSEGV) inside');
  expect(environment).toEqual({ HF_DEACTIVATE_ASYNC_LOAD: '1' });
  expect(applyWeightLoadFallback({ HF_DEACTIVATE_ASYNC_LOAD: '' }, journal.all())).toBeUndefined();
});
