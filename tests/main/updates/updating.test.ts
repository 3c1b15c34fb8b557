/*
 * Runs the updater against a local release service and a temporary home folder. A test publishes
 * releases or sets a fault, lets an updater check, download and prepare for quitting, then looks
 * at its snapshot and the files on disk. A second updater on the same folder plays the next start,
 * since what has to survive a restart can reach it only through that folder. The packaged file
 * itself is never replaced here; an installed update appears beside it under the name in next.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { DesktopUpdater, type UpdaterOptions } from '#main/updates/desktop-updater.ts';
import { PackagedFileUpdater } from '#main/updates/packaged-file-updater.ts';
import { requestRelease } from '#main/updates/release-request.ts';
import { Releases } from '#main/updates/releases.ts';
import { isTransientUpdateError } from '#main/updates/update-errors.ts';
import { UpdatePrefsFile } from '#main/updates/update-prefs.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { makeCertificate } from '#tests/support/first-start/certificate.ts';
import {
  linuxRelease,
  startReleases,
  type ReleaseFault,
  type ReleaseService,
} from '#tests/support/outside/releases.ts';

let root: string;
let service: ReleaseService;
beforeAll(async () => {
  root = mkdtempSync(join(tmpdir(), 'ondrelle-updates-'));
  const certificate = makeCertificate(root);
  vi.stubEnv('NODE_EXTRA_CA_CERTS', certificate.file);
  service = await startReleases(certificate);
});
// The service is closed before its certificate's folder goes away.
afterAll(async () => {
  await service.close();
  rmSync(root, { recursive: true });
});

let folder: string;
let file: string;
/** The update that the next start tries. */
let next: string;
// The service is shared by all tests, so its releases, recorded requests and fault are reset here.
// Without that, a fault from one test would break the next one.
beforeEach(() => {
  folder = mkdtempSync(join(root, 'home-'));
  file = join(folder, 'Ondrelle.AppImage');
  next = join(folder, '.Ondrelle.AppImage.next');
  writeFileSync(file, 'version 1.0.0');
  service.releases = [];
  service.requests = [];
  service.fault = () => undefined;
});

const bytesOf = (version: string) => Buffer.from(`version=${version}\n`.repeat(10_000));

/**
 * New releases go to the front of the list. The announced fields replace what the release says
 * about its file without changing the bytes, which lets a test publish a wrong size or a missing
 * checksum.
 */
const publish = (version: string, announced = {}, bytes: Buffer = bytesOf(version)) =>
  void service.releases.unshift(linuxRelease(version, bytes, { announced }));

/** The application's updater as it is after a start of this version. */
function startUpdater(currentVersion = '1.0.0', { stallMs = 30_000, ...more }: Partial<UpdaterOptions> = {}) {
  // Preferences and platform updater are built anew on the same folder. Calling this again within
  // a test therefore acts as a restart that knows only what was written to disk.
  const updater = new DesktopUpdater({
    currentVersion,
    packaged: true,
    target: 'direct',
    device: { platform: 'linux', arch: process.arch },
    prefs: new UpdatePrefsFile(folder),
    means: {
      platform: new PackagedFileUpdater(file),
      releases: new Releases(service.addresses, requestRelease),
      request: requestRelease,
    },
    retryDelays: [10, 20],
    stallMs,
    ...more,
  });
  // Keeps each reported state, because passing ones such as 'checking' are gone from the snapshot
  // once the awaited call returns.
  const seen: UpdateState[] = [];
  updater.subscribe((state) => seen.push(state));
  return { updater, seen };
}

/** The updates that lie ready to be installed. */
const loaded = () =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((path) => path.includes('-linux-'));
/**
 * Reads through a new object, so the result is what was really stored and not what an updater
 * still holds in memory.
 */
const prefs = () => new UpdatePrefsFile(folder).read();

test('an update is found, loaded by itself, installed when the application ends, and stays once it has come up', async () => {
  publish('1.1.0');
  const before = startUpdater();
  // The background check includes the automatic download: once it resolves, the snapshot already
  // says 'downloaded'.
  expect(await before.updater.checkInBackground()).toBe(true);
  expect(before.updater.snapshot()).toMatchObject({
    status: 'downloaded',
    availableVersion: '1.1.0',
    notes: 'News of 1.1.0',
    progress: 100,
    totalBytes: bytesOf('1.1.0').length,
  });
  // A quit that only repairs the window.
  await before.updater.prepareForQuit(false);
  expect(existsSync(next)).toBe(false);

  // Without the false of the call above, quitting lays the update beside the file. The running
  // file keeps its old content, since the next start decides whether the update may take its
  // place.
  await before.updater.prepareForQuit();
  expect(readFileSync(next)).toEqual(bytesOf('1.1.0'));
  expect(readFileSync(file, 'utf8')).toBe('version 1.0.0');

  const after = startUpdater('1.1.0');
  expect(after.updater.snapshot().status).toBe('idle');
  // Reporting that the new version has come up is what lets the stored update data be dropped; the
  // preferences are empty afterwards.
  after.updater.hasComeUp();
  await after.updater.check();
  expect(after.updater.snapshot()).toMatchObject({ status: 'idle', notes: null });
  expect(prefs()).toEqual({});
});

test("an update that did not start is told, also to who hadn't loaded it, and comes again only at the user's word", async () => {
  publish('1.1.0');
  // This updater has loaded nothing itself and learns of the failure only through takenBack. The
  // background check succeeds, yet must not cover the message with a new offer.
  const back = startUpdater('1.0.0', { takenBack: { version: '1.1.0' } });
  const takenBack = { status: 'error', errorKind: 'taken-back', availableVersion: '1.1.0' };
  expect(back.updater.snapshot()).toMatchObject(takenBack);
  expect(await back.updater.checkInBackground()).toBe(true);
  expect(back.updater.snapshot()).toMatchObject(takenBack);

  // A later start without takenBack still remembers the failed version. It offers 1.1.0 but does
  // not load it, and only the explicit download call does.
  const later = startUpdater();
  await later.updater.checkInBackground();
  expect(later.updater.snapshot()).toMatchObject({ status: 'available', availableVersion: '1.1.0' });
  expect(loaded()).toEqual([]);
  expect(await later.updater.download()).toMatchObject({ status: 'downloaded' });

  // The restraint holds for the failed version alone, so 1.1.1 is loaded by itself again.
  publish('1.1.1');
  const newer = startUpdater();
  await newer.updater.checkInBackground();
  expect(newer.updater.snapshot()).toMatchObject({ status: 'downloaded', availableVersion: '1.1.1' });
});

// The second row overwrites one byte and keeps the length, so looking at the size alone would not
// find the change.
test.each([
  ['is gone', (path: string) => rmSync(path)],
  ['was changed', (path: string) => writeFileSync(path, bytesOf('1.1.0').fill('x', 0, 1))],
])('a loaded update that %s is never run, and the next start says why', async (_, spoil) => {
  publish('1.1.0');
  const { updater } = startUpdater();
  await updater.checkInBackground();
  spoil(join(folder, loaded()[0]!));
  // The loaded file is verified again at the moment of installing. It fails before anything is
  // laid at next, so no later start can run it.
  await expect(updater.prepareForQuit()).rejects.toThrow('was changed or removed');
  expect(existsSync(next)).toBe(false);

  const means = 'read-only-folder';
  const told = { status: 'error', errorKind: 'not-applied', error: expect.stringContaining('was changed or removed') };
  // This start has a reason against updating in place of the means to do it. The failed
  // installation is still told first, and only a check by the user replaces it with 'unsupported'.
  const after = startUpdater('1.0.0', { means }).updater;
  await after.checkInBackground();
  expect(after.snapshot()).toMatchObject(told);
  expect(await after.check()).toMatchObject({ status: 'unsupported', unsupportedReason: means });
  // Nothing was wrong with the version itself.
  const again = startUpdater().updater;
  // A spoiled download does not count against the version, unlike one that was taken back, so it
  // is loaded by itself again.
  await again.checkInBackground();
  expect(again.snapshot()).toMatchObject({ status: 'downloaded' });
});

test('nothing is restarted for a loaded update that is gone, and it can be loaded again', async () => {
  publish('1.1.0');
  const { updater } = startUpdater();
  await updater.checkInBackground();
  rmSync(join(folder, loaded()[0]!));
  const restart = vi.fn<() => Promise<void>>(async () => {});
  // The loaded file is checked before restart is called. Otherwise the application would end for
  // an update that can't be installed.
  await updater.install(restart);
  expect(updater.snapshot()).toMatchObject({ status: 'error', errorKind: 'install', availableVersion: '1.1.0' });
  expect(restart).not.toHaveBeenCalled();
  // After the error a background check loads the missing file again, and then the same call does
  // restart.
  await updater.checkInBackground();
  await updater.install(restart);
  expect(restart).toHaveBeenCalled();
});

test('a version that somebody else has installed over this one only needs a restart, and no older one comes on top', async () => {
  publish('1.1.0');
  const { updater } = startUpdater();
  await updater.check();
  // check returns while the automatic download still runs, so the test has to wait for it.
  await expect.poll(() => updater.snapshot().status).toBe('downloaded');
  // From here 1.2.0 is already in place of the file while 1.1.0 lies loaded. The state shows 1.2.0
  // as ready with replaced set, and a new check does not return to 1.1.0.
  updater.replacedBy('1.2.0');
  expect(await updater.check()).toMatchObject({ status: 'downloaded', availableVersion: '1.2.0', replaced: true });
  const restart = vi.fn<() => Promise<void>>();
  await updater.install(restart);
  expect(restart).toHaveBeenCalledOnce();
  // Laying down the loaded 1.1.0 now would put an older version over 1.2.0, so quitting must leave
  // next absent.
  await updater.prepareForQuit();
  expect(existsSync(next)).toBe(false);
  // Once the replacement is withdrawn, the loaded 1.1.0 is offered again without another download.
  updater.replacedBy(undefined);
  expect(updater.snapshot()).toMatchObject({ status: 'downloaded', availableVersion: '1.1.0' });
});

// Both updaters share folder and loaded file. The second one finds the work already done, and must
// neither fail nor damage what the first laid down.
test('two instances of one file install the same update', async () => {
  publish('1.1.0');
  const [one, other] = [startUpdater().updater, startUpdater().updater];
  await one.checkInBackground();
  await other.checkInBackground();
  await one.prepareForQuit();
  await other.prepareForQuit();
  expect(readFileSync(next)).toEqual(bytesOf('1.1.0'));
});

describe('a download', () => {
  // Limits a fault to requests for the package itself. The check before it still succeeds, so the
  // trouble shows up in the download.
  const always = (fault: ReleaseFault) => (path: string) => (path.endsWith('.AppImage') ? fault : undefined);

  // The trouble column has three forms: a string or number is a fault of the service, a plain
  // object changes what is announced, and a buffer is the content of the file.
  test.each<[string, ReleaseFault | object, Partial<UpdateState>]>([
    [
      'falls silent',
      'stalls',
      { errorKind: 'download', error: 'The update download stopped receiving data for 0.3 seconds' },
    ],
    ['always breaks off', 'breaks', { errorKind: 'download' }],
    ['is too short', 'short', { errorKind: 'verify' }],
    ['is another file', 'changed', { errorKind: 'verify' }],
    ['is missing', 404, { errorKind: 'download' }],
    ['is announced without a checksum', { sha512: undefined }, { errorKind: 'verify' }],
    ['is announced without a size', { size: undefined }, { errorKind: 'verify' }],
    ['holds an older version', bytesOf('0.9.0'), { errorKind: 'verify' }],
    ['is longer than announced', { size: 20 }, { errorKind: 'verify' }],
  ])('that %s is refused, and leaves nothing to run', async (_, trouble, outcome) => {
    // The buffer has to be asked for first, because it is an object too and would otherwise be
    // taken for announced fields.
    if (Buffer.isBuffer(trouble)) publish('1.1.0', {}, trouble);
    else publish('1.1.0', typeof trouble === 'object' ? trouble : {});
    if (typeof trouble !== 'object') service.fault = always(trouble);
    // The 300 ms limit is what the expected message calls 0.3 seconds.
    const started = startUpdater('1.0.0', trouble === 'stalls' ? { stallMs: 300 } : {});
    // With automatic loading off, the check ends at 'available' and the error can be pinned to the
    // explicit download.
    started.updater.setAutoDownload(false);
    expect(await started.updater.check()).toMatchObject({ status: 'available' });
    expect(await started.updater.download()).toMatchObject({ status: 'error', ...outcome });
    await started.updater.prepareForQuit();
    expect(readFileSync(file, 'utf8')).toBe('version 1.0.0');
    expect(loaded()).toEqual([]);
  });

  test('that stalls tells what has arrived, and no time that nobody knows', async () => {
    publish('1.1.0');
    service.fault = always('stalls');
    const { updater, seen } = startUpdater('1.0.0', { stallMs: 600 });
    await updater.checkInBackground();
    // States with zero bytes are left out, so what remains are those after data had arrived.
    const told = seen.filter(({ status, transferredBytes }) => status === 'downloading' && transferredBytes);
    // The service sends half the file before it stalls, 70,000 of 140,000 bytes, and the last
    // state must tell that amount.
    expect(told.at(-1)).toMatchObject({ transferredBytes: bytesOf('1.1.0').length / 2 });
    // An estimate of 0 seconds would claim that a stalled download is about to finish.
    expect(told.every(({ etaSeconds }) => etaSeconds !== 0)).toBe(true);
  });

  test('goes on over the API when the download host is down, and is not loaded twice', async () => {
    publish('1.1.0');
    // Only the download host's paths begin with this prefix, so the other route to the same
    // release stays open.
    service.fault = (path) => (path.startsWith('/halvorn/') ? 503 : undefined);
    const started = startUpdater();
    await started.updater.check();
    // Joins the download that the check has started.
    expect(await started.updater.download()).toMatchObject({ status: 'downloaded' });

    // Each package request would now fail. The second updater still reaches 'downloaded', which
    // shows that it uses the file already on disk.
    service.fault = always(500);
    const again = startUpdater();
    await again.updater.checkInBackground();
    expect(again.updater.snapshot()).toMatchObject({ status: 'downloaded' });
  });

  test('never brings another version than the one that was offered', async () => {
    publish('1.1.0');
    const { updater } = startUpdater();
    updater.setAutoDownload(false);
    await updater.check();
    publish('1.2.0');
    // With the download host down, the updater takes the other route, where 1.2.0 is now the
    // newest. It must not load that under the offer of 1.1.0.
    service.fault = (path) => (path.startsWith('/halvorn/') ? 503 : undefined);
    expect(await updater.download()).toMatchObject({ error: 'The offered update changed; check for updates again' });
    expect(loaded()).toEqual([]);
  });

  test('of a release that a newer one has overtaken brings the newer one', async () => {
    publish('1.1.0');
    const { updater } = startUpdater();
    updater.setAutoDownload(false);
    await updater.check();
    service.releases = [];
    publish('1.2.0');
    // The offered release no longer exists. The first call only renews the offer, so the user sees
    // 1.2.0 before a second call loads it.
    expect(await updater.download()).toMatchObject({ status: 'available', availableVersion: '1.2.0' });
    expect(await updater.download()).toMatchObject({ status: 'downloaded', notes: 'News of 1.2.0' });
  });

  test('from a host that takes the connection and never answers may work later', async () => {
    // Only these two timer functions are faked; the network traffic with the service goes on in
    // real time.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    service.fault = () => 'silent';
    const signal = new AbortController().signal;
    // The catch turns the rejection into a value at once. Without it the error would count as
    // unhandled while the clock is being moved.
    const asked = requestRelease(service.addresses.downloads, { signal }, async () => {}).catch((error) => error);
    // The request has to be under way before the 30 seconds are skipped.
    await expect.poll(() => service.requests).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(await asked).toSatisfy(isTransientUpdateError);
  });

  test('in the background that may work later leaves the offer as it was, one that lies never does', async () => {
    publish('1.1.0');
    service.fault = always('breaks');
    const started = startUpdater();
    // A connection that breaks off may work later, so the background check reports false and keeps
    // the offer with its progress back at 0. The changed file further down fails verification,
    // which is shown as an error.
    expect(await started.updater.checkInBackground()).toBe(false);
    expect(started.updater.snapshot()).toMatchObject({ status: 'available', progress: 0 });
    service.fault = always('changed');
    await started.updater.checkInBackground();
    expect(started.updater.snapshot()).toMatchObject({ status: 'error', errorKind: 'verify' });
  });
});

// An older or equal version is no error and leaves the updater idle. A file address that leads out
// of its release, or no release at all, makes the check itself fail.
test.each([
  ['an older version', () => publish('0.9.0'), { status: 'idle' }],
  ['the same version', () => publish('1.0.0'), { status: 'idle' }],
  [
    'a file outside its release',
    () => publish('1.1.0', { url: '../evil.AppImage' }),
    { status: 'error', errorKind: 'check' },
  ],
  ['nothing for this device', () => {}, { status: 'error', errorKind: 'check' }],
])('a release with %s is not offered', async (_, release, outcome) => {
  release();
  const { updater } = startUpdater();
  expect(await updater.check()).toMatchObject(outcome);
  expect(updater.snapshot().availableVersion).toBeUndefined();
});

test('a failed check in the background puts back what was shown, but not what the user has chosen meanwhile', async () => {
  publish('1.1.0');
  const { updater, seen } = startUpdater();
  updater.setAutoDownload(false);
  await updater.check();
  const shown = updater.snapshot();
  service.fault = () => 404;
  // Not awaited on purpose of the test: the two choices below have to fall while the check is
  // still running.
  const checking = updater.checkInBackground();
  updater.setAutoDownload(true);
  updater.later();
  expect(await checking).toBe(false);
  expect(seen.some(({ status }) => status === 'checking')).toBe(true);
  // The state from before the check comes back, but both choices stay. Restoring the old snapshot
  // whole would undo them.
  expect(updater.snapshot()).toEqual({ ...shown, autoDownload: true, dismissedVersion: '1.1.0' });
});

test('whoever tries betas gets the newest release, a final one too, and is never taken back to an older one', async () => {
  publish('1.0.5');
  publish('1.1.0-beta.2');
  publish('1.1.0-beta.10');
  // A draft stands at the front with the highest version and must be passed over; otherwise the
  // beta channel below would offer 1.2.0-beta.1.
  service.releases.unshift({ ...service.releases[0]!, version: '1.2.0-beta.1', draft: true });
  const { updater } = startUpdater();
  updater.setAutoDownload(false);
  expect(await updater.check()).toMatchObject({ availableVersion: '1.0.5', channel: 'stable' });
  // Changing the channel withdraws the offer of 1.0.5, since it came from the other channel's
  // list.
  expect(updater.setChannel('beta')).toMatchObject({ status: 'idle', channel: 'beta' });
  // Betas compare by number, so beta.10 wins over beta.2.
  expect(await updater.check()).toMatchObject({ availableVersion: '1.1.0-beta.10' });

  const beta = startUpdater('1.1.0-beta.10').updater;
  expect(await beta.check()).toMatchObject({ status: 'idle', channel: 'beta' });
  publish('1.1.0');
  expect(await beta.check()).toMatchObject({ availableVersion: '1.1.0' });
  beta.setAutoDownload(false);
  beta.setChannel('stable');
  // Takes the final 1.1.0 away again. The newest stable release is then 1.0.5, which is older than
  // the running beta and so must not be offered.
  service.releases.shift();
  expect(await beta.check()).toMatchObject({ status: 'idle' });
});
