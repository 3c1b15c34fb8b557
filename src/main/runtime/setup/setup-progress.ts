import { cleanProcessLine } from '#main/diagnostics/process-line.ts';
import { normalName } from '#main/runtime/download/package-name.ts';
import type { SetupProgress } from '#shared/wire/backend.ts';
import { TransferRate } from './transfer-rate.ts';

const STALL_MS = 45_000;
/** A download that has been silent for this long is ended and begun again. */
const DOWNLOAD_ABORT_MS = 120_000;

const UNITS: Readonly<Record<string, number>> = {
  B: 1,
  KB: 1e3,
  KiB: 1024,
  MB: 1e6,
  MiB: 1024 ** 2,
  GB: 1e9,
  GiB: 1024 ** 3,
};
const SIZE = String.raw`(\d+(?:\.\d+)?)\s*([KMG]i?B|B)`;
const COUNTED = /^(Resolved|Prepared|Installed)\s+(\d+)\s+packages?\b/i;
const ANNOUNCED = new RegExp(String.raw`^Downloading\s+(\S+)\s+\(${SIZE}\)`, 'i');
const FINISHED = /^Downloaded\s+(\S+)/i;
const RECEIVED = new RegExp(String.raw`${SIZE}\s*/\s*${SIZE}`, 'i');

const bytes = (number: string, unit: string) => Number(number) * (UNITS[unit] ?? 1);

interface Download {
  /** The first spelling that was seen. */
  label: string;
  total: number;
  received: number;
  finished: boolean;
}

/**
 * How far an installation is. uv counts no bytes for a program that listens to it, so three sources are joined: its lines,
 * the packages that are fetched ahead of it, and the growth of what it has not finished.
 */
export class SetupProgressTracker {
  readonly #downloads = new Map<string, Download>();
  #hosts: ReadonlyMap<string, string> = new Map();
  #progress: SetupProgress = { completedDownloads: 0 };
  #rate = new TransferRate();
  /** When a download last made progress; unset while a program that has just begun may be busy with something else. */
  #advancedAt: number | undefined;
  /** When data last came. A program that begins anew changes nothing about that. */
  #receivedAt: number | undefined;
  #inFlightBytes = 0;
  #announcedByChild = new Set<string>();

  /** A new installation. Where packages come from stays known. */
  reset(): void {
    this.#downloads.clear();
    this.#progress = { completedDownloads: 0 };
    this.#rate = new TransferRate();
    this.#inFlightBytes = 0;
    this.#receivedAt = undefined;
    this.restartStallClock();
  }

  restartStallClock(): void {
    this.#advancedAt = undefined;
    this.#announcedByChild = new Set();
  }

  setDownloadHosts(hosts: ReadonlyMap<string, string>): void {
    this.#hosts = new Map([...hosts].map(([name, host]) => [normalName(name), host]));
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
    const counted = COUNTED.exec(line);
    if (counted) this.#count(counted[1]!.toLowerCase(), Number(counted[2]));
    const announced = ANNOUNCED.exec(line);
    if (announced) this.#announce(announced[1]!, bytes(announced[2]!, announced[3]!), now);
    const finished = FINISHED.exec(line);
    if (finished) this.#finish(finished[1]!, now);
    const received = RECEIVED.exec(line);
    const download = received && this.#downloads.get(this.packageOnLine(line) ?? '');
    if (download) {
      const total = bytes(received[3]!, received[4]!);
      this.#receive(download, Math.min(bytes(received[1]!, received[2]!), total), total, now);
      this.#progress.activePackage = download.label;
    }
    this.#recompute(now);
  }

  /** A package that is fetched ahead of uv. A total of 0 leaves it to uv again. */
  observeTransfer(name: string, received: number, total: number, now = Date.now()): void {
    this.#progress.activityUpdatedAt = now;
    const key = normalName(name);
    if (total <= 0) this.#downloads.delete(key);
    else {
      if (!this.#downloads.has(key)) this.#advancedAt = now;
      const download = this.#download(name);
      this.#receive(download, Math.min(received, total), total, now);
      download.finished = received >= total;
    }
    this.#refreshDownloadState();
    this.#recompute(now);
  }

  snapshot(now = Date.now()): SetupProgress {
    const { activePackage, downloadsComplete } = this.#progress;
    const host = activePackage && this.#hosts.get(normalName(activePackage));
    const pending = this.#downloads.size > 0 && downloadsComplete === false;
    const idleMs = pending && this.#advancedAt !== undefined ? now - this.#advancedAt : 0;
    return {
      ...this.#progress,
      ...this.#rate.current(now),
      ...(host && { downloadHost: host }),
      ...(idleMs >= STALL_MS && { stalled: true as const, stalledSeconds: Math.floor(idleMs / 1000) }),
    };
  }

  /** Seconds without any data, over all the attempts that were ended for it. */
  silentSeconds(now = Date.now()): number {
    const awaited = this.#progress.downloadsComplete === false && this.#receivedAt !== undefined;
    return awaited ? Math.floor((now - this.#receivedAt!) / 1000) : 0;
  }

  /** The package that a line speaks of, as a word of its own: one about torchvision says nothing of torch. */
  packageOnLine(line: string): string | undefined {
    const named = line.split(/\s+/).map((word) => normalName(word.split(/[=@(]/)[0]!));
    return named.filter((name) => this.#downloads.has(name)).toSorted((a, b) => b.length - a.length)[0];
  }

  #download(name: string): Download {
    const key = normalName(name);
    const download = this.#downloads.get(key) ?? { label: name.trim(), total: 0, received: 0, finished: false };
    this.#downloads.set(key, download);
    return download;
  }

  #count(what: string, packages: number): void {
    if (what === 'resolved') return void (this.#progress.resolvedPackages = packages);
    this.#progress[what === 'prepared' ? 'preparedPackages' : 'installedPackages'] = packages;
    this.#progress.downloadsComplete = true;
    delete this.#progress.activePackage;
  }

  #announce(name: string, total: number, now: number): void {
    const download = this.#download(name);
    if (download.finished || !this.#announcedByChild.has(normalName(name))) this.#advancedAt = now;
    this.#announcedByChild.add(normalName(name));
    this.#receivedAt ??= now;
    download.total = total;
    download.finished = false;
    this.#refreshDownloadState();
  }

  #finish(name: string, now: number): void {
    const download = this.#downloads.get(normalName(name));
    if (!download) return;
    if (!download.finished) this.#advancedAt = this.#receivedAt = now;
    download.finished = true;
    download.received = download.total;
    this.#refreshDownloadState();
  }

  #receive(download: Download, received: number, total: number, now: number): void {
    if (received > download.received) this.#advancedAt = this.#receivedAt = now;
    Object.assign(download, { received, total });
  }

  #refreshDownloadState(): void {
    const pending = [...this.#downloads.values()].filter(({ finished }) => !finished);
    const largest = pending.toSorted((a, b) => b.total - a.total)[0];
    delete this.#progress.activePackage;
    delete this.#progress.downloadsComplete;
    if (largest) this.#progress.activePackage = largest.label;
    if (this.#downloads.size > 0) this.#progress.downloadsComplete = !largest;
  }

  #recompute(now: number): void {
    const downloads = [...this.#downloads.values()];
    const totalBytes = downloads.reduce((sum, { total }) => sum + total, 0);
    const downloadedBytes = downloads.reduce((sum, { received }) => sum + received, 0);
    this.#progress.completedDownloads = downloads.filter(({ finished }) => finished).length;
    if (totalBytes === 0) return;
    this.#rate.observe(downloadedBytes, totalBytes, now);
    Object.assign(this.#progress, { totalBytes, downloadedBytes, estimatedBytes: true });
  }
}

export const downloadStallExceeded = (
  { stalled, stalledSeconds = 0 }: SetupProgress,
  limitMs: number = DOWNLOAD_ABORT_MS,
): boolean => stalled === true && stalledSeconds * 1000 >= limitMs;
