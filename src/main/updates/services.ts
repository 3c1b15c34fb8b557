/*
 * Assembles the updates of the application and ties them to the host. It works out how this
 * installation can be updated, builds one DesktopUpdater from that, and leads the page's calls,
 * the scheduled checks and the watch for another build to it. The updater's state goes back to the
 * live window through a subscription. At the end these sources are shut off first, and then the
 * updater prepares for the quit.
 */
import { accessSync, constants } from 'node:fs';
import { dirname, join } from 'node:path';
import { bridgeTable } from '#bridge/table.ts';
import { applicationUpdatesUnsupportedReason } from '#main/distribution.ts';
import { ownAppImage } from '#main/life/app-image.ts';
import { ownDebianPackage } from '#main/life/debian-package.ts';
import type { Host } from '#main/life/host.ts';
import { sendToLiveWindow } from '#main/life/live-windows.ts';
import { beginOrderlyQuit } from '#main/life/quit.ts';
import type { Services } from '#main/life/services.ts';
import { scheduleUpdateChecks } from './check-schedule.ts';
import { DebianPackageUpdater } from './debian-package-updater.ts';
import { DesktopUpdater, type UpdaterOptions } from './desktop-updater.ts';
import { watchFirstStart } from './first-start.ts';
import { watchForOtherBuild } from './other-build.ts';
import { PackagedFileUpdater } from './packaged-file-updater.ts';
import { readReleaseAddresses } from './release-addresses.ts';
import { requestRelease } from './release-request.ts';
import { Releases } from './releases.ts';
import { UpdatePrefsFile } from './update-prefs.ts';

/**
 * Asks about the folder and not the file, because renaming something into place needs leave to
 * write in the directory.
 */
function isReplaceable(file: string): boolean {
  try {
    accessSync(dirname(file), constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * Gives either the means to update or the reason why there are none; the updater takes both in the
 * same option.
 */
function updateMeans({ build, shell }: Host, releases: Releases | undefined): UpdaterOptions['means'] {
  const { facts } = build;
  const file = ownAppImage(build, process.env);
  const debian = ownDebianPackage(build);
  const reason = applicationUpdatesUnsupportedReason({
    packaged: facts.packaged,
    target: facts.distribution,
    disabled: process.env['ONDRELLE_DISABLE_UPDATER'] === '1',
    // Takes both addresses to ask and something to replace. The `file!` further down rests on
    // this: without a Debian package it has to be the AppImage.
    hasConfig: () => releases !== undefined && (file ?? debian) !== undefined,
  });
  if (reason || !releases) return reason ?? 'no-update-config';
  const means = { releases, request: requestRelease };
  if (debian) {
    const folder = join(shell.app.path('userData'), 'update');
    return { ...means, platform: new DebianPackageUpdater(debian.installer, folder) };
  }
  // The pending folder and the next file both lie beside the running one, so a closed folder rules
  // updates out before anything is loaded.
  if (!isReplaceable(file!)) return 'read-only-folder';
  return { ...means, platform: new PackagedFileUpdater(file!) };
}

/** Updates of the application: found in the background, told to the page, installed when the application ends. */
export const updateServices: Pick<Services, 'updates'> = {
  updates(host) {
    const { shell, build, bridge, journal, observe } = host;
    const addresses = build.resources && readReleaseAddresses(build.resources);
    // A copy that others update can still tell what there is.
    const releases = addresses ? new Releases(addresses, requestRelease) : undefined;
    // The version comes first and the rest is the reason: "1.2.0 did not start" gives "1.2.0" and
    // "did not start". When the variable is unset, there is no version and takenBack stays
    // undefined.
    const [version, ...reason] = process.env['ONDRELLE_TAKEN_BACK']?.split(' ') ?? [];
    // Not for those that this application starts.
    delete process.env['ONDRELLE_TAKEN_BACK'];
    const takenBack = version ? { version, reason: reason.join(' ') || undefined } : undefined;
    // A version that comes to nothing may have had no time to note why.
    if (takenBack) journal.record({ update: 'taken back', ...takenBack }, 'unhandledRejection');
    const updater = new DesktopUpdater({
      currentVersion: build.facts.version,
      packaged: build.facts.packaged,
      target: build.facts.distribution,
      device: process,
      prefs: new UpdatePrefsFile(shell.app.path('userData')),
      means: updateMeans(host, releases),
      releasesPage: releases?.page,
      takenBack,
    });
    host.checkForUpdates = () => observe(updater.check(), 'Terminal update check');
    // Each entry is a function that ends what was begun, and the quit calls them in this order.
    // Anything added here that goes on running has to give one back.
    const off = [
      bridge.register({
        updates: {
          getState: () => updater.snapshot(),
          check: () => updater.check(),
          download: () => updater.download(),
          dismiss: () => updater.dismiss(),
          later: () => updater.later(),
          setAutoDownload: (_, enabled) => updater.setAutoDownload(enabled),
          setChannel: (_, channel) => updater.setChannel(channel),
          install: () => updater.install(() => beginOrderlyQuit(host, { flush: true, restart: true })),
          // Without release addresses the page gets an empty list and not an error.
          listReleases: () => releases?.listDesktopReleases() ?? [],
        },
      }),
      updater.subscribe((state) => void sendToLiveWindow(host.mainWindow, bridgeTable.updates.onState, state)),
      scheduleUpdateChecks(async () => {
        // One promise serves both observe() and the schedule, so the check runs once and its
        // outcome reaches both.
        const task = updater.checkInBackground();
        observe(task, 'Background update check');
        return await task;
      }),
    ];
    // Whoever works on the application builds it while it runs.
    if (build.resources)
      off.push(watchForOtherBuild(build.factsFile, build.facts, (other) => updater.replacedBy(other)));
    const firstStart = watchFirstStart(host, () => updater.hasComeUp());
    // Page calls, scheduled checks and the build watch end before prepareForQuit, so they can't
    // start work beside it. installUpdateOnQuit is read only now, so a value set during the run
    // counts.
    return async () => {
      for (const end of off) end();
      firstStart.close();
      await updater.prepareForQuit(host.installUpdateOnQuit);
    };
  },
};
