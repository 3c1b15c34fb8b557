/*
 * Follows a setup's downloads from uv's output to what the user and the log are told. Lines and
 * byte counts go into a tracker together with a time in milliseconds, and snapshots taken at a
 * chosen time show totals, pace and silence, so most tests need no real clock. The stall checks
 * and the log reporter work on such snapshots or on objects of the same shape. The last two tests
 * use temporary folders instead, to measure unfinished downloads and to find each package's server
 * in a lock file.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { inFlightDownloadBytes, pruneInterruptedUvDownloads } from '#main/runtime/install/uv-cache.ts';
import { runtimeDownloadHosts } from '#main/runtime/setup/download-hosts.ts';
import { SetupDownloadReporter } from '#main/runtime/setup/download-report.ts';
import { downloadStallExceeded, SetupProgressTracker } from '#main/runtime/setup/setup-progress.ts';
import { setupStalled } from '#shared/utils/setup-stall.ts';
import { GIB } from '#shared/utils/sizes.ts';

test('uv’s lines become bytes, packages and the one that is being waited for', () => {
  const tracker = new SetupProgressTracker();
  // Colour codes, decimal MB and binary GiB all have to be understood. Of the three announced
  // packages the largest one, torch, is named as the one awaited.
  for (const line of [
    'Resolved 212 packages in 4ms',
    '\u001b[2mDownloading\u001b[0m torchvision (900.0MB)',
    'Downloading torch (2.3GiB)',
    'Downloading pydantic_core (2.0MiB)',
  ]) {
    tracker.ingest(line, 1000);
  }
  expect(tracker.snapshot(1000)).toMatchObject({
    resolvedPackages: 212,
    activePackage: 'torch',
    downloadsComplete: false,
    downloadedBytes: 0,
  });
  tracker.ingest('torchvision==0.25.0 100.0MB / 900.0MB', 2000);
  // A package that was never announced adds nothing: the total below is still made of torch,
  // torchvision and pydantic_core.
  tracker.ingest('unknown 1MB / 900MB', 2000);
  tracker.ingest(' Downloaded torch', 3000);
  // The hyphen here and the underscore in the announcement mean the same package. Its full 2 MiB
  // count as downloaded, as do torch's 2.3 GiB, beside the 100 MB that torchvision has reported.
  tracker.ingest('Downloaded pydantic-core', 3000);
  expect(tracker.snapshot(3000)).toMatchObject({
    activePackage: 'torchvision',
    completedDownloads: 2,
    totalBytes: 2.3 * GIB + 9e8 + 2 * 1024 ** 2,
    downloadedBytes: 2.3 * GIB + 1e8 + 2 * 1024 ** 2,
  });
  // Torchvision never got its own "Downloaded" line, yet the summary ends the downloads and leaves
  // no active package.
  tracker.ingest('Prepared 210 packages in 61s', 4000);
  expect(tracker.snapshot(4000)).toMatchObject({ preparedPackages: 210, downloadsComplete: true });
  expect(tracker.snapshot(4000).activePackage).toBeUndefined();
});

test('a pace is told while it is true, and a package that is left to uv is still to come', () => {
  const tracker = new SetupProgressTracker();
  tracker.observeTransfer('torch', 0, 1000, 0);
  tracker.observeTransfer('torch', 500, 1000, 5000);
  // 500 bytes in 5 seconds make 100 per second, and the 500 that remain need 5 seconds more. The
  // pace still holds 14 seconds after the last transfer and is dropped at 15.
  expect(tracker.snapshot(19_000)).toMatchObject({ bytesPerSecond: 100, etaSeconds: 5, transferUpdatedAt: 5000 });
  expect(tracker.snapshot(20_000)).not.toHaveProperty('bytesPerSecond');
  tracker.observeTransfer('numpy', 10, 10, 20_000);
  // A report of 0 of 0 takes back torch's 500 received bytes but keeps its known size. That leaves
  // 10 of 1010 bytes, and the downloads stay incomplete.
  tracker.observeTransfer('torch', 0, 0, 20_000);
  expect(tracker.snapshot(20_000)).toMatchObject({ totalBytes: 1010, downloadedBytes: 10, downloadsComplete: false });
});

test('silence is a stall only while something is awaited and nothing at all arrives', () => {
  const tracker = new SetupProgressTracker();
  tracker.setDownloadHosts(new Map([['torch', 'wheels.test']]));
  tracker.ingest('Downloading torch (2.3GiB)', 0);
  expect(tracker.snapshot(44_999)).not.toHaveProperty('stalled');
  expect(tracker.snapshot(45_000)).toMatchObject({ stalled: true, stalledSeconds: 45, downloadHost: 'wheels.test' });
  tracker.observeInFlight(100, 50_000);
  // A smaller count is not new data, so silence still runs from 50,000. At 94,000 that is 44
  // seconds, one short of a stall, and at 170,000 it is the 120 seconds at which the download is
  // given up. Bytes in flight break the silence without entering downloadedBytes.
  tracker.observeInFlight(40, 90_000);
  expect(tracker.snapshot(94_000)).toMatchObject({ downloadedBytes: 0 });
  expect(tracker.snapshot(94_000)).not.toHaveProperty('stalled');
  expect(downloadStallExceeded(tracker.snapshot(169_000))).toBe(false);
  expect(downloadStallExceeded(tracker.snapshot(170_000))).toBe(true);

  // After a restart nothing is awaited until uv announces a download again, so the long gap before
  // 900,000 is no stall and the 45 seconds count from the new announcement.
  tracker.restartStallClock();
  expect(tracker.snapshot(900_000)).not.toHaveProperty('stalled');
  tracker.ingest('Downloading torch (2.3GiB)', 900_000);
  expect(tracker.snapshot(945_000)).toMatchObject({ stalledSeconds: 45 });
});

test('whoever waits for a download that begins again and again, and never comes, is offered help', () => {
  const tracker = new SetupProgressTracker();
  let now = 0;
  const helped = () => setupStalled({ stage: 'installing', setupProgress: tracker.snapshot(now) });
  // The rounds begin at 0, 125,000 and 265,000, all below the 300,000 at which help is offered.
  // The third is given up at 385,000. Restarting the stall clock must therefore not wipe out the
  // longer wait, or help would never be offered.
  for (const pause of [5000, 20_000, 0]) {
    tracker.restartStallClock();
    tracker.ingest('Downloading torch (2.3GiB)', now);
    expect(helped()).toBe(now >= 300_000);
    while (!downloadStallExceeded(tracker.snapshot(now))) now += 5000;
    now += pause;
  }
  expect(helped()).toBe(true);
  // A single byte that arrives ends the long wait.
  tracker.observeInFlight(1, now);
  expect(helped()).toBe(false);
  now += 400_000;
  // The same count of 1 is reported again after the restart, and the 400 seconds in between do not
  // bring the offer back.
  tracker.restartStallClock();
  tracker.observeInFlight(1, now);
  expect(helped()).toBe(false);
});

test('downloads are complete when the last step has its own, and counts go on over the steps', () => {
  const tracker = new SetupProgressTracker();
  const torch = { name: 'torch', bytes: 200 };
  // The first list is what this step downloads, the second what later steps will. Torch's 200
  // bytes count in the total from the start and keep downloadsComplete false until its own step is
  // done.
  tracker.beginStep([], [torch], 0);
  tracker.addDue(
    [
      { name: 'scipy', bytes: 100 },
      { name: 'tiny', bytes: 10 },
    ],
    0,
  );
  tracker.observeTransfer('scipy', 100, 100, 0);
  expect(tracker.snapshot(0)).toMatchObject({ downloadsComplete: false, downloadedBytes: 100, totalBytes: 310 });
  // "Prepared" settles what is due in this step, so tiny's 10 bytes count although no transfer was
  // seen: 100 + 10 = 110. Torch belongs to a later step and stays open.
  for (const line of ['Prepared 2 packages in 1s', 'Installed 5 packages in 1s']) tracker.ingest(line, 1000);
  // What is installed takes its time, and nothing is awaited meanwhile.
  const installing = tracker.snapshot(600_000);
  expect(installing).toMatchObject({ downloadsComplete: false, downloadedBytes: 110, installedPackages: 5 });
  expect(installing).not.toHaveProperty('stalled');

  tracker.beginStep([torch], [], 600_000);
  // The announced 210 bytes replace the expected 200, so the total becomes 110 + 210 = 320 and
  // torch is not counted twice.
  tracker.ingest('Downloading torch (210B)', 600_000);
  expect(tracker.snapshot(601_000)).toMatchObject({ activePackage: 'torch', totalBytes: 320, silentSeconds: 1 });
  // Installed packages add up over the steps: 5 + 3 = 8.
  for (const line of ['Downloaded torch', 'Installed 3 packages in 1s']) tracker.ingest(line, 602_000);
  expect(tracker.snapshot(602_000)).toMatchObject({
    downloadsComplete: true,
    downloadedBytes: 320,
    installedPackages: 8,
  });
});

test('the log names each server once, and each stall with its end', () => {
  const reporter = new SetupDownloadReporter();
  const progress = { completedDownloads: 0, downloadsComplete: false, totalBytes: 2 * GIB, downloadHost: 'a.test' };
  const stalled = { ...progress, silentSeconds: 45 };
  const moving = { ...progress, downloadedBytes: 512 * 1024 ** 2, bytesPerSecond: 3 * 1024 ** 2 };
  // The repeated stalled report adds no line, while the moving one gives two, the end of the stall
  // and the progress. Sizes are divided by powers of 1024 although they are labelled MB and GB.
  expect([progress, stalled, stalled, moving].flatMap((each, index) => reporter.lines(each, index * 10_000))).toEqual([
    'Download source: a.test',
    'Download stalled: no data from a.test for 45 s',
    'Download resumed from a.test',
    'Download progress: 512 MB of ~2.0 GB at 3 MB/s from a.test',
  ]);
});

test('unfinished downloads are measured, and removed without the finished ones', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'uv-cache-'));
  mkdirSync(join(folder, '.tmpAbc/inner'), { recursive: true });
  // Each file holds 5 bytes. The nested wheel and .tmpfile make the 10 that are measured, while
  // wheels lacks the .tmp prefix and is left out.
  for (const file of ['.tmpAbc/inner/wheel', '.tmpfile', 'wheels']) writeFileSync(join(folder, file), '12345');
  expect(await inFlightDownloadBytes(folder)).toBe(10);
  // The result counts top-level entries, so .tmpAbc with all its content is one and .tmpfile the
  // other.
  expect(await pruneInterruptedUvDownloads(folder)).toBe(2);
  expect(readdirSync(folder)).toEqual(['wheels']);
  rmSync(folder, { recursive: true });
  // A cache folder that does not exist measures 0 and does not throw.
  expect(await inFlightDownloadBytes(folder)).toBe(0);
});

test('each package is shown with the server that it really comes from', async () => {
  const bundle = mkdtempSync(join(tmpdir(), 'lock-'));
  const wheel = (host: string) => `    { url = "https://${host}/x.whl", hash = "sha256:00" },`;
  // Torch lists wheels on two servers, so taking the first address would name the wrong one for
  // x64.
  const lock = [
    ['[[package]]', 'name = "numpy"', 'wheels = [', wheel('files.test'), ']'],
    ['[[package]]', 'name = "torch"', 'wheels = [', wheel('files.test'), wheel('torch.test'), ']'],
  ];
  writeFileSync(join(bundle, 'uv.lock'), lock.flat().join('\n'));
  const sources = { packageFiles: 'https://files.test/packages/', torchRocmIndex: 'https://rocm.test/whl' };
  const hosts = async (arch: string, variant = '', index?: string) => {
    const host = { platform: 'linux', arch, home: '', env: { KESTRANE_TORCH_VARIANT: variant } } as const;
    return Object.fromEntries(await runtimeDownloadHosts(bundle, host, sources as RuntimeSources, index));
  };
  expect(await hosts('x64')).toEqual({ numpy: 'files.test', torch: 'torch.test' });
  expect(await hosts('arm64', '', 'mirror.test')).toEqual({ numpy: 'mirror.test', torch: 'mirror.test' });
  // The ROCm index overrides the lock for torch, and torchvision is reported too although this
  // lock does not list it.
  expect(await hosts('x64', 'rocm')).toMatchObject({ torch: 'rocm.test', torchvision: 'rocm.test' });
  rmSync(bundle, { recursive: true });
});
