/*
 * Keeps one update state and moves it from check to offer, download and installation, telling the
 * subscribers of each change. A check stores the release it found, a download turns that release
 * into a loaded file, and an installation verifies that file again before the application
 * restarts; the platform's installer gets it when the application quits. The promises of a running
 * check and download serve as locks: later callers join them. The saved preferences carry what has
 * to outlast a restart, such as the version that was about to be installed.
 */
import type { DistributionTarget, UpdatesUnsupportedReason } from '#main/distribution.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import {
  assetRoute,
  canUseAssetRoute,
  findUpdate,
  readRelease,
  type FoundRelease,
  type UpdateSearch,
} from './find-update.ts';
import { requireWhole, type LoadedFile } from './loaded-file.ts';
import { releaseNotes, releaseSize } from './manifest.ts';
import { removeStalePendingUpdate } from './pending-update.ts';
import type { PlatformUpdater } from './platform-updater.ts';
import type { ReleaseRequest } from './release-request.ts';
import type { Releases } from './releases.ts';
import { withRetry } from './retry.ts';
import { classifyDownloadError, isTransientUpdateError, messageOf } from './update-errors.ts';
import type { UpdatePrefsFile } from './update-prefs.ts';
import { compareAppVersions, type Device, type UpdateChannel } from './versions.ts';
import { watchedDownload } from './watched-download.ts';

/**
 * The first search hands both delays to `withRetry`; a download and the way through the API hand
 * over only the first, 2 seconds.
 */
const UPDATE_RETRY_DELAYS_MS = [2_000, 6_000];
const UPDATE_STALL_TIMEOUT_MS = 45_000;

/** What a build needs to update itself. */
export interface UpdateMeans {
  platform: PlatformUpdater;
  releases: Releases;
  request: ReleaseRequest;
}

export interface UpdaterOptions {
  currentVersion: string;
  packaged: boolean;
  target: DistributionTarget;
  device: Device;
  prefs: UpdatePrefsFile;
  /** Or why there are none. */
  means: UpdateMeans | UpdatesUnsupportedReason;
  releasesPage?: string | undefined;
  /** The version that was just tried and didn't stay; with a reason when it couldn't even run. */
  takenBack?: { version: string; reason?: string | undefined } | undefined;
  retryDelays?: readonly number[];
  stallMs?: number;
}

/** What is undefined goes. */
type Changes = { [Name in keyof UpdateState]?: UpdateState[Name] | undefined };

const NO_ERROR = { error: undefined, errorKind: undefined };
const NO_PACE = { bytesPerSecond: undefined, etaSeconds: undefined };
/**
 * Takes the byte counts out of the state. Whoever wants a visible zero sets `transferredBytes: 0`
 * after spreading this, as the later key wins.
 */
const NOTHING_LOADED = { progress: 0, transferredBytes: undefined, totalBytes: undefined, ...NO_PACE };
const NO_OFFER = {
  status: 'idle',
  availableVersion: undefined,
  notes: undefined,
  ...NOTHING_LOADED,
  ...NO_ERROR,
} satisfies Changes;

/**
 * A key that is present but undefined first overrides the old value and is then dropped, so `{
 * error: undefined }` clears an error, while leaving `error` out keeps it.
 */
const withChanges = (state: UpdateState, changes: Changes | undefined) =>
  withoutGaps({ ...state, ...changes }) as UpdateState;

/** Finds, loads and installs updates, and keeps the one record that tells the page what became of them. */
export class DesktopUpdater {
  readonly #options: UpdaterOptions;
  /**
   * Set together with `#search`, and undefined when this build can't update itself.
   */
  readonly #means: UpdateMeans | undefined;
  readonly #search: UpdateSearch | undefined;
  readonly #listeners = new Set<(state: UpdateState) => void>();
  readonly #cleanUp: Promise<unknown> | undefined;
  /**
   * Holds the updater's own progress even while a replacement covers it; outsiders get
   * `snapshot()` instead.
   */
  #state: UpdateState;
  #checking: Promise<UpdateState> | undefined;
  #downloading: Promise<UpdateState> | undefined;
  /** Nobody has asked for what runs: its failure need not be told. */
  #quiet = false;
  /**
   * Needed beside the state, because a quiet failure puts the former offer back and leaves no
   * error to see.
   */
  #lastCheckFailed = false;
  #lastDownloadFailed = false;
  /**
   * Compared by identity after a download, to learn whether a newer release has taken its place
   * meanwhile.
   */
  #found: FoundRelease | undefined;
  #payload: LoadedFile | undefined;
  /** What the page sees in place of all that concerns other updates. */
  #replacement: Changes | undefined;

  constructor(options: UpdaterOptions) {
    this.#options = options;
    const { currentVersion, packaged, target, device, prefs, means, releasesPage } = options;
    // Comes before the preferences are read below, because it may change them, and after
    // `#options` is set, because it reads them from there.
    const failure = this.#lastFailure();
    const saved = prefs.read();
    const channel: UpdateChannel = saved.channel === 'beta' ? 'beta' : 'stable';
    // Without a channel in the state, `setChannel` refuses and checks use 'stable'. An unpackaged
    // build may choose one even though it has no means to update.
    const selectable = (typeof means !== 'string' || !packaged) && target !== 'microsoft-store';
    this.#state = {
      status: 'idle',
      currentVersion,
      progress: 0,
      ...(selectable && { channel }),
      ...(releasesPage && { releasesPage }),
    };
    // A string is the reason why there are no means. A failure spread last turns the status into
    // 'error' but keeps the reason, and `dismiss` brings 'unsupported' back.
    if (typeof means === 'string') {
      this.#patch({ status: 'unsupported', unsupportedReason: means, ...failure });
      return;
    }
    this.#means = means;
    const retryDelays = options.retryDelays ?? UPDATE_RETRY_DELAYS_MS;
    this.#search = { ...means, device, target, retryDelays };
    // Not awaited here, but each check waits for it before searching, so no download can start in
    // the folder while it is still being cleared.
    this.#cleanUp = removeStalePendingUpdate(means.platform.pendingFolder, currentVersion);
    this.#patch({
      autoDownload: saved.autoDownload ?? true,
      installOnQuit: means.platform.installsOnQuit,
      dismissedVersion: saved.dismissedVersion,
      ...failure,
    });
  }

  /** The last quit was to install an update, and yet this older version runs. */
  #lastFailure(): Changes | undefined {
    const { currentVersion, prefs, takenBack, means } = this.#options;
    const { pendingVersion, pendingTrouble } = prefs.read();
    const version = takenBack?.version ?? pendingVersion;
    const trouble = () => pendingTrouble ?? (typeof means === 'object' ? means.platform.lastTrouble?.() : undefined);
    // With 1.5.0 pending and 1.4.0 running, the installation has failed. With 1.5.0 running the
    // comparison gives 0, and the pending version stays saved until `hasComeUp` clears it.
    if (!version || compareAppVersions(currentVersion, version) >= 0) return undefined;
    // Taken back without a reason means that the version did start. It is then saved as failed,
    // which keeps it from being downloaded again unasked.
    const ran = takenBack !== undefined && !takenBack.reason;
    // Clearing the pending version makes this failure known at one start only. The trouble was
    // read above, so `trouble()` still has it.
    prefs.save({ pendingVersion: undefined, pendingTrouble: undefined, ...(ran && { failedVersion: version }) });
    return {
      status: 'error',
      errorKind: ran ? 'taken-back' : 'not-applied',
      error: takenBack ? takenBack.reason : trouble(),
      availableVersion: version,
    };
  }

  snapshot(): UpdateState {
    // The replacement is laid over the state only on reading, so the updater's own state shows
    // again once the replacement is gone.
    return withChanges(this.#state, this.#replacement);
  }

  subscribe(listener: (state: UpdateState) => void): () => void {
    // A set holds the same function once, however often it subscribes, and the first unsubscribing
    // ends it. A new listener hears nothing until the next change.
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  /** This version has started well. Until then an update may still be taken back, and must then be known. */
  hasComeUp(): void {
    const { prefs } = this.#options;
    if (prefs.read().pendingVersion) prefs.save({ pendingVersion: undefined, pendingTrouble: undefined });
  }

  /** Somebody else has installed another version over this one; undefined when it is this one again. */
  replacedBy(version: string | undefined): void {
    // Looks like a finished download, so that a restart can be offered, though `install` then only
    // restarts and `prepareForQuit` installs nothing.
    this.#replacement = version
      ? {
          ...NO_OFFER,
          status: 'downloaded',
          availableVersion: version,
          progress: 100,
          installOnQuit: undefined,
          replaced: true,
        }
      : undefined;
    // Changes nothing in the state itself, but the listeners must hear that the snapshot is
    // another one.
    this.#patch({});
  }

  async check(quiet = false): Promise<UpdateState> {
    if (this.#replacement) return this.snapshot();
    if (this.#checking) {
      // Stays quiet only while everybody who joined is quiet: one caller who asked openly is
      // enough for a failure to be told.
      this.#quiet &&= quiet;
      return await this.#checking;
    }
    const { status, errorKind } = this.#state;
    const busy = this.#downloading || status === 'downloading' || status === 'downloaded';
    // A failed installation stays on show until somebody dismisses it or checks on their own; a
    // check in the background would wipe it out.
    const tellsFailure = errorKind === 'not-applied' || errorKind === 'taken-back';
    if (busy || (quiet && tellsFailure)) return this.snapshot();
    if (!this.#search) return this.dismiss();
    this.#quiet = quiet;
    this.#lastCheckFailed = false;
    this.#checking = this.#check(this.#search);
    const checked = await this.#checking;
    // Must be released before the automatic download below, since `download` refuses while a check
    // runs. The returned snapshot is older than that download and still says 'available'.
    this.#checking = undefined;
    if (!this.#lastCheckFailed) this.#downloadByItself(this.#quiet);
    return checked;
  }

  async #check(search: UpdateSearch): Promise<UpdateState> {
    // Taken before the patch below clears these fields, so that a quiet failure can restore them.
    // `#found` changes only after a successful search and therefore still fits the restored offer.
    const { status, error, errorKind, availableVersion, notes, progress, ...before } = this.#state;
    const { transferredBytes, totalBytes, bytesPerSecond, etaSeconds } = before;
    const offer = { status, error, errorKind, availableVersion, notes, progress };
    const bytes = { transferredBytes, totalBytes, bytesPerSecond, etaSeconds };
    this.#patch({ status: 'checking', ...NOTHING_LOADED, ...NO_ERROR });
    try {
      await this.#cleanUp;
      this.#found = await findUpdate(search, this.#state.channel ?? 'stable');
      const { update } = this.#found;
      const lastCheckedAt = Date.now();
      // An equal or older release is no offer. It still lands in `#found`, but `download` goes by
      // the status and leaves it alone.
      if (compareAppVersions(update.version, this.#state.currentVersion) > 0) {
        this.#patch({ status: 'available', lastCheckedAt, transferredBytes: 0, ...this.#offered(this.#found) });
      } else {
        this.#patch({ status: 'idle', lastCheckedAt, availableVersion: undefined, notes: null });
      }
    } catch (failure) {
      this.#lastCheckFailed = true;
      // What the user has chosen meanwhile stays.
      if (this.#quiet) this.#patch({ ...offer, ...bytes });
      else this.#patch({ status: 'error', error: messageOf(failure), errorKind: 'check' });
    }
    return this.snapshot();
  }

  #offered({ update }: FoundRelease): Changes {
    return {
      availableVersion: update.version,
      notes: releaseNotes(update),
      totalBytes: releaseSize(update, this.#means!.platform.payloadExtension),
    };
  }

  #downloadByItself(quiet: boolean): void {
    const { status, autoDownload, availableVersion } = this.#state;
    // A version that was taken back is loaded only when somebody asks for it.
    const failedBefore = availableVersion === this.#options.prefs.read().failedVersion;
    if (status === 'available' && autoDownload && !failedBefore) void this.download({ quiet });
  }

  async download({ quiet = false } = {}): Promise<UpdateState> {
    if (this.#downloading) {
      this.#quiet &&= quiet;
      return await this.#downloading;
    }
    const found = this.#found;
    // Asks the snapshot rather than the state, so that a replacement, which reads 'downloaded',
    // also prevents a download.
    if (!this.#search || !found || this.#checking || this.snapshot().status !== 'available') return this.snapshot();
    this.#quiet = quiet;
    this.#downloading = this.#download(this.#search, found);
    const downloaded = await this.#downloading;
    this.#downloading = undefined;
    // The release had vanished and a newer one is offered in its place. The lock is already
    // released, so its download can start at once.
    if (this.#found !== found) this.#downloadByItself(this.#quiet);
    return downloaded;
  }

  async #download(search: UpdateSearch, found: FoundRelease): Promise<UpdateState> {
    this.#patch({ status: 'downloading', progress: 0, transferredBytes: 0, ...NO_PACE, ...NO_ERROR });
    const onceMore = search.retryDelays.slice(0, 1);
    // Remembers whether the first route failed for a passing reason, because the second route may
    // then fail for a different one.
    let mayPass = false;
    try {
      this.#payload = await withRetry(onceMore, () => this.#load(found)).catch(async (failure) => {
        mayPass = isTransientUpdateError(failure);
        if (found.provider.viaApi || !canUseAssetRoute(search, failure)) throw failure;
        const again = await readRelease(await assetRoute(search, found.provider.feed), search);
        // The way through the API may lead to the latest release rather than to the one that was
        // offered, so another version must not slip in under the old offer.
        if (again.update.version !== found.update.version) {
          throw new Error('The offered update changed; check for updates again');
        }
        return await withRetry(onceMore, () => this.#load(again));
      });
      const { totalBytes, transferredBytes } = this.#state;
      this.#patch({
        status: 'downloaded',
        progress: 100,
        transferredBytes: totalBytes ?? transferredBytes,
        ...NO_PACE,
        etaSeconds: 0,
      });
    } catch (failure) {
      // When a newer offer takes over, the failure is neither told nor counted.
      if (await this.#offerNewer(search, found, failure)) return this.snapshot();
      this.#lastDownloadFailed = true;
      const errorKind = classifyDownloadError(failure);
      // A failed verification is told even when nobody asked. A passing trouble on either route
      // quietly returns to the offer, and only `#lastDownloadFailed` keeps the failure.
      if (this.#quiet && errorKind !== 'verify' && (mayPass || isTransientUpdateError(failure))) {
        this.#patch({ status: 'available', progress: 0, transferredBytes: 0, ...NO_PACE });
      } else this.#patch({ status: 'error', error: messageOf(failure), errorKind });
    }
    return this.snapshot();
  }

  /** A release's files go from where they were found once a newer one takes that place. */
  async #offerNewer(search: UpdateSearch, { update }: FoundRelease, failure: unknown): Promise<boolean> {
    // The status code is put on the error by the feed providers when the service refuses a file.
    if ((failure as { statusCode?: unknown }).statusCode !== 404) return false;
    const newest = await findUpdate(search, this.#state.channel ?? 'stable').catch(() => undefined);
    // When the search fails too or finds nothing newer, the caller goes on with the original
    // failure.
    if (!newest || compareAppVersions(newest.update.version, update.version) <= 0) return false;
    this.#found = newest;
    this.#patch({ status: 'available', ...NOTHING_LOADED, transferredBytes: 0, ...this.#offered(newest) });
    return true;
  }

  #load(found: FoundRelease): Promise<LoadedFile> {
    return watchedDownload(found, this.#means!.platform, {
      stallMs: this.#options.stallMs ?? UPDATE_STALL_TIMEOUT_MS,
      onProgress: (progress) => this.#patch(progress),
    });
  }

  /** True when all went well. */
  async checkInBackground(): Promise<boolean> {
    // Both are reset here, because `check` may return early or join a running check without
    // touching them.
    this.#lastCheckFailed = false;
    this.#lastDownloadFailed = false;
    await this.check(true);
    // Already set when `check` returns, as `download` runs up to its first await without a pause.
    // Without a download this waits for nothing.
    await this.#downloading;
    return !this.#lastCheckFailed && !this.#lastDownloadFailed;
  }

  dismiss(): UpdateState {
    const { status, availableVersion } = this.#state;
    if (status === 'error') {
      this.#patch({
        ...NO_OFFER,
        ...(!this.#means && { status: 'unsupported' }),
        // The last check has found a newer version: without it, nobody may take this one for the newest.
        ...(availableVersion && { lastCheckedAt: undefined }),
      });
    }
    return this.snapshot();
  }

  /** The user doesn't want to hear of this version. It still downloads and installs. */
  later(): UpdateState {
    // Read from the snapshot, so that a version installed by somebody else can be put off as well,
    // even without means.
    const { availableVersion, replaced } = this.snapshot();
    if ((this.#means || replaced) && availableVersion) {
      this.#options.prefs.save({ dismissedVersion: availableVersion });
      this.#patch({ dismissedVersion: availableVersion });
    }
    return this.snapshot();
  }

  setAutoDownload(enabled: boolean): UpdateState {
    if (this.#means) {
      this.#options.prefs.save({ autoDownload: enabled });
      this.#patch({ autoDownload: enabled });
      // Starts on an update that is already offered. Switching off doesn't stop a running
      // download.
      this.#downloadByItself(true);
    }
    return this.snapshot();
  }

  setChannel(channel: UpdateChannel): UpdateState {
    const { channel: current, status } = this.#state;
    // A change now would leave the running check or the loaded file belonging to the former
    // channel.
    const busy = this.#downloading || ['checking', 'downloading', 'downloaded'].includes(status);
    if (current === undefined || current === channel || busy) return this.snapshot();
    this.#options.prefs.save({ channel });
    this.#patch({ channel, ...(this.#means && { ...NO_OFFER, lastCheckedAt: undefined }) });
    return this.snapshot();
  }

  /** Installs what is loaded, by way of a restart, which nobody is asked to wait for in vain. */
  async install(restart: () => Promise<void>): Promise<void> {
    if (this.#replacement) return await restart();
    if (this.#state.status !== 'downloaded') return;
    try {
      // The file may have lain there for long since its download, so its size and checksum are
      // compared again before anybody is asked for leave.
      await requireWhole(this.#payload!);
      await this.#means!.platform.askLeave?.(this.#payload!);
    } catch (failure) {
      this.#patch({ status: 'error', error: messageOf(failure), errorKind: 'install' });
      return;
    }
    // Also when work keeps the application from ending now.
    this.#patch({ installOnQuit: true });
    await restart();
  }

  /**
   * The application ends, and a loaded update takes its place. Should that fail, the next start finds the version that
   * it was to be, and tells the user.
   */
  async prepareForQuit(install = true): Promise<void> {
    const { status, availableVersion, installOnQuit } = this.#state;
    if (!install || this.#replacement || status !== 'downloaded' || !this.#means || !installOnQuit) return;
    const { prefs } = this.#options;
    // Saved before the installer runs, since the application may not live to see the result;
    // `#lastFailure` compares it at the next start.
    prefs.save({ pendingVersion: availableVersion, pendingTrouble: undefined });
    try {
      await this.#means.platform.install(this.#payload!);
    } catch (failure) {
      prefs.save({ pendingTrouble: messageOf(failure) });
      throw failure;
    }
  }

  #patch(changes: Changes): void {
    this.#state = withChanges(this.#state, changes);
    // Listeners run at once and in the order of subscribing, when the state is already the new
    // one.
    for (const listener of this.#listeners) listener(this.snapshot());
  }
}
