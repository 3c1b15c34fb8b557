import { cleanProcessLine } from '#main/diagnostics/process-line.ts';
import { TransferRate } from '#main/network/transfer-rate.ts';
import type { DueDownload } from '#main/runtime/download/callbacks.ts';
import { normalName } from '#main/runtime/download/package-name.ts';
import type { SetupProgress } from '#shared/wire/backend.ts';
import { GIB, MIB } from '#shared/utils/sizes.ts';
import { DownloadPlan, type Download } from './download-plan.ts';

const STALL_MS = 45_000;
/** A download that has been silent for this long is ended and begun again. */
const DOWNLOAD_ABORT_MS = 120_000;

const UNITS: Readonly<Record<string, number>> = {
  B: 1,
  KB: 1e3,
  KiB: 1024,
  MB: 1e6,
  MiB: MIB,
  GB: 1e9,
  GiB: GIB,
};
const SIZE = String.raw`(\d+(?:\.\d+)?)\s*([KMG]i?B|B)`;
const COUNTED = /^(Resolved|Prepared|Installed)\s+(\d+)\s+packages?\b/i;
const ANNOUNCED = new RegExp(String.raw`^Downloading\s+(\S+)\s+\(${SIZE}\)`, 'i');
const FINISHED = /^Downloaded\s+(\S+)/i;
const RECEIVED = new RegExp(String.raw`${SIZE}\s*/\s*${SIZE}`, 'i');

const bytes = (number: string, unit: string) => Number(number) * (UNITS[unit] ?? 1);

/**
 * How far an installation is. uv counts no bytes for a program that listens to it, so three sources are joined: its lines,
 * the packages that are fetched ahead of it, and the growth of what it has not finished.
 */
export class SetupProgressTracker {
  #plan = new DownloadPlan();
  #hosts: ReadonlyMap<string, string> = new Map();
  #progress: SetupProgress = { completedDownloads: 0 };
  /** Packages that the steps before have prepared and installed. */
  #countedBefore = { preparedPackages: 0, installedPackages: 0 };
  #rate = new TransferRate();
  /** When a download last made progress; unset while a program that has just begun may be busy with something else. */
  #advancedAt: number | undefined;
  /** When data last came. A program that begins anew changes nothing about that. */
  #receivedAt: number | undefined;
  #inFlightBytes = 0;
  #announcedByChild = new Set<string>();

  /** A new installation. Where packages come from stays known. */
  reset(): void {
    this.#plan = new DownloadPlan();
    this.#progress = { completedDownloads: 0 };
    this.#countedBefore = { preparedPackages: 0, installedPackages: 0 };
    this.#rate = new TransferRate();
    this.#receivedAt = undefined;
    this.restartStallClock();
  }

  restartStallClock(): void {
    this.#advancedAt = undefined;
    // uv begins a download anew, and the same bytes that come again are data, too.
    this.#inFlightBytes = 0;
    this.#announcedByChild = new Set();
  }

  setDownloadHosts(hosts: ReadonlyMap<string, string>): void {
    this.#hosts = new Map([...hosts].map(([name, host]) => [normalName(name), host]));
  }

  beginStep(due: readonly DueDownload[], later: readonly DueDownload[], now = Date.now()): void {
    const { preparedPackages = 0, installedPackages = 0 } = this.#progress;
    this.#countedBefore = { preparedPackages, installedPackages };
    this.#plan.begin(due, later);
    this.#recompute(now);
  }

  addDue(packages: readonly DueDownload[], now = Date.now()): void {
    this.#plan.add(packages);
    this.#recompute(now);
  }

  /** Never enters the bytes that are shown: it only tells that data still arrives. */
  observeInFlight(size: number, now = Date.now()): void {
    if (size > this.#inFlightBytes) this.#advancedAt = this.#receivedAt = now;
    this.#inFlightBytes = size;
  }

  /** Reads one line of an installer's output. */
  ingest(text: string, now = Date.now()): void {
    const line = cleanProcessLine(text);
    if (line === '') return;
    this.#progress.activityUpdatedAt = now;
    const announced = ANNOUNCED.exec(line);
    if (announced) this.#announce(announced[1]!, bytes(announced[2]!, announced[3]!), now);
    const finished = FINISHED.exec(line);
    if (finished) this.#finish(finished[1]!, now);
    const received = RECEIVED.exec(line);
    const download = received && this.#plan.get(this.packageOnLine(line) ?? '');
    if (download) {
      const total = bytes(received[3]!, received[4]!);
      this.#receive(download, Math.min(bytes(received[1]!, received[2]!), total), total, now);
    }
    this.#recompute(now);
    if (download) this.#progress.activePackage = download.label;
    const counted = COUNTED.exec(line);
    if (counted) this.#count(counted[1]!.toLowerCase(), Number(counted[2]), now);
  }

  /** A package that is fetched ahead of uv. A total of 0 leaves it to uv again. */
  observeTransfer(name: string, received: number, total: number, now = Date.now()): void {
    this.#progress.activityUpdatedAt = now;
    const download = this.#plan.open(name);
    if (total <= 0) Object.assign(download, { begun: false, finished: false, received: 0 });
    else {
      if (!download.begun) this.#begin(download, now);
      this.#receive(download, Math.min(received, total), total, now);
      download.finished = received >= total;
    }
    this.#recompute(now);
  }

  snapshot(now = Date.now()): SetupProgress {
    const { activePackage } = this.#progress;
    const host = activePackage && this.#hosts.get(normalName(activePackage));
    const awaited = this.#plan.awaited.length > 0;
    const since = (time: number | undefined) => (awaited && time !== undefined ? now - time : 0);
    const [idleMs, silentMs] = [since(this.#advancedAt), since(this.#receivedAt)];
    return {
      ...this.#progress,
      ...this.#rate.current(now),
      ...(host && { downloadHost: host }),
      ...(idleMs >= STALL_MS && { stalled: true as const, stalledSeconds: Math.floor(idleMs / 1000) }),
      ...(silentMs >= 1000 && { silentSeconds: Math.floor(silentMs / 1000) }),
    };
  }

  /** The package that a line speaks of, as a word of its own: one about torchvision says nothing of torch. */
  packageOnLine(line: string): string | undefined {
    const named = line.split(/\s+/).map((word) => normalName(word.split(/[=@(]/)[0]!));
    return named.filter((name) => this.#plan.get(name)).toSorted((a, b) => b.length - a.length)[0];
  }

  /** Counts go on over all steps, since each of them adds packages to the same runtime. */
  #count(what: string, packages: number, now: number): void {
    if (what === 'resolved') {
      this.#progress.resolvedPackages = Math.max(this.#progress.resolvedPackages ?? 0, packages);
      return;
    }
    const name = what === 'prepared' ? 'preparedPackages' : 'installedPackages';
    this.#progress[name] = this.#countedBefore[name] + packages;
    this.#plan.finishStep();
    this.#recompute(now);
    this.#progress.downloadsComplete ??= true;
  }

  #announce(name: string, total: number, now: number): void {
    const download = this.#plan.open(name);
    const again = this.#announcedByChild.has(normalName(name)) && !download.finished;
    this.#announcedByChild.add(normalName(name));
    if (!again) this.#begin(download, now);
    Object.assign(download, { total, finished: false });
  }

  /** The silence before the first of several downloads was none. */
  #begin(download: Download, now: number): void {
    if (this.#plan.awaited.length === 0) this.#receivedAt = now;
    this.#advancedAt = now;
    download.begun = true;
  }

  #finish(name: string, now: number): void {
    const download = this.#plan.get(name);
    if (!download) return;
    if (!download.finished) this.#advancedAt = this.#receivedAt = now;
    Object.assign(download, { begun: true, finished: true, received: download.total });
  }

  #receive(download: Download, received: number, total: number, now: number): void {
    if (received > download.received) this.#advancedAt = this.#receivedAt = now;
    Object.assign(download, { begun: true, received, total });
  }

  #recompute(now: number): void {
    const { complete, awaited, sums } = this.#plan;
    delete this.#progress.activePackage;
    if (awaited[0]) this.#progress.activePackage = awaited[0].label;
    if (complete !== undefined) this.#progress.downloadsComplete = complete;
    this.#progress.completedDownloads = sums.completed;
    if (sums.total === 0) return;
    this.#rate.observe(sums.received, sums.total, now);
    Object.assign(this.#progress, { totalBytes: sums.total, downloadedBytes: sums.received, estimatedBytes: true });
  }
}

export const downloadStallExceeded = (
  { stalled, stalledSeconds = 0 }: SetupProgress,
  limitMs: number = DOWNLOAD_ABORT_MS,
): boolean => stalled === true && stalledSeconds * 1000 >= limitMs;
