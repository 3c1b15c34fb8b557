import { formatSetupBytes } from '#shared/utils/setup-bytes.ts';
import { downloadSilent } from '#shared/utils/setup-stall.ts';
import type { SetupProgress } from '#shared/wire/backend.ts';

const SUMMARY_MS = 30_000;

/**
 * What the log says of the downloads, so that a report shows which one was slow and from where. The progress is read from
 * the same log: no line may begin as uv's own do.
 */
export class SetupDownloadReporter {
  readonly #named = new Set<string>();
  #summedUpAt: number | undefined;
  #stalled = false;

  lines(progress: SetupProgress, now = Date.now()): string[] {
    const { downloadHost: host, silentSeconds, downloadsComplete, totalBytes } = progress;
    const stalled = downloadSilent(progress);
    const pending = downloadsComplete === false;
    const from = host ? ` from ${host}` : '';
    const lines: string[] = [];
    if (host && !this.#named.has(host)) {
      this.#named.add(host);
      lines.push(`Download source: ${host}`);
    }
    if (stalled && !this.#stalled) {
      lines.push(`Download stalled: no data from ${host ?? 'the download server'} for ${silentSeconds} s`);
    } else if (!stalled && this.#stalled && pending) lines.push(`Download resumed${from}`);
    this.#stalled = stalled;

    if (!pending || totalBytes === undefined) this.#summedUpAt = undefined;
    else if (this.#summedUpAt === undefined) this.#summedUpAt = now;
    else if (now - this.#summedUpAt >= SUMMARY_MS) {
      this.#summedUpAt = now;
      const { downloadedBytes = 0, bytesPerSecond } = progress;
      const rate = bytesPerSecond === undefined || stalled ? '' : ` at ${formatSetupBytes(bytesPerSecond)}/s`;
      lines.push(
        `Download progress: ${formatSetupBytes(downloadedBytes)} of ~${formatSetupBytes(totalBytes)}${rate}${from}`,
      );
    }
    return lines;
  }
}
