/*
 * Runs the idle shutdown on a clock moved by hand, and the discovery file in a real temporary
 * folder. The shutdown learns about its surroundings through callbacks, so a table row only has to
 * replace the facts it is about. The discovery test is one sequence on a single path, where the
 * steps rely on what earlier ones left there.
 */
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { BackendActivity } from '#shared/wire/health.ts';
import { DiscoveryFile, type DiscoveryRecord } from '#main/background/discovery-record.ts';
import { IdleShutdown, idleShutdownMs } from '#main/background/idle-shutdown.ts';
import type { BackendStage } from '#shared/wire/backend.ts';

/**
 * 5000 seconds are well past the ten minutes, so only what a row spreads over this can hold the
 * shutdown back.
 */
const quiet = { inflight: 0, busy: [], idle_seconds: 5000 };

test.each<[string, boolean, { window?: boolean; stage?: BackendStage; activity?: Partial<BackendActivity> | null }]>([
  ['nobody uses it', true, {}],
  ['a window is open', false, { window: true }],
  ['the backend is being installed', false, { stage: 'installing' }],
  ['a request is open', false, { activity: { inflight: 1 } }],
  ['a job runs', false, { activity: { busy: ['generate'] } }],
  ['the backend was used lately, though not from a terminal', false, { activity: { idle_seconds: 20 } }],
  ['the backend is too busy to tell', false, { stage: 'unresponsive', activity: null }],
  ['the backend has failed', true, { stage: 'failed', activity: null }],
])('without terminal use for ten minutes, while %s: ends %s', async (_, ends, facts) => {
  // Defaults replace undefined only: a null activity stays null here and is answered below with
  // undefined, as no figures at all.
  const { window = false, stage = 'ready', activity = {} } = facts;
  let now = 0;
  const onIdle = vi.fn();
  const idle = new IdleShutdown({
    idleMs: idleShutdownMs('0'),
    windowOpen: () => window,
    stage: () => stage,
    activity: async () => (activity ? { ...quiet, ...activity } : undefined),
    onIdle,
    now: () => now,
  });
  now = 599_000;
  expect(await idle.tick()).toBe(false);
  // 701 seconds after the previous tick, so a full period has passed whether it is counted from
  // the start or from that tick.
  now = 1_300_000;
  expect(await idle.tick()).toBe(ends);
  // Another tick in the same idle state must not report the end twice.
  await idle.tick();
  expect(onIdle).toHaveBeenCalledTimes(ends ? 1 : 0);
});

test.each([
  ['1.5', 1500],
  ['-5', 600_000],
  ['abc', 600_000],
  ['', 600_000],
])('an idle period of "%s" seconds is %d ms', (setting, ms) => expect(idleShutdownMs(setting)).toBe(ms));

test('the backend’s address is published for this user alone, and removed only by who published it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-discovery-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, 'backend.json');
  const record: DiscoveryRecord = {
    schema: 1,
    stage: 'ready',
    url: 'http://127.0.0.1:3900',
    pid: 7,
    version: '1.2.3',
    headless: true,
    window: false,
    remote: false,
  };
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A folder in the file's place makes the first publish fail, which must show as a warning and
  // not as a throw.
  mkdirSync(path);
  const file = new DiscoveryFile(folder);
  file.publish(record);
  await expect.poll(() => warn).toHaveBeenCalled();
  rmSync(path, { recursive: true });

  // The same record again: a failed publish must not count as done. The polling waits for a write
  // that may finish after the call returns.
  file.publish(record);
  await expect.poll(() => JSON.parse(readFileSync(path, 'utf8'))).toEqual(record);
  expect(statSync(path).mode & 0o777).toBe(0o600);
  await file.remove(8);
  writeFileSync(path, JSON.stringify({ ...record, pid: 8 }));
  // The file now names process 8, so process 7 has to leave it alone.
  await file.remove(7);
  expect(JSON.parse(readFileSync(path, 'utf8'))).toMatchObject({ pid: 8 });
  await file.remove(8);
  expect(() => readFileSync(path)).toThrow('ENOENT');
});
