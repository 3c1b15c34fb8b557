import type { DueDownload } from '#main/runtime/download/callbacks.ts';
import { normalName } from '#main/runtime/download/package-name.ts';

export interface Download {
  /** The first spelling that was seen. */
  label: string;
  total: number;
  received: number;
  begun: boolean;
  finished: boolean;
}

/**
 * All that an installation downloads, in the steps that are over, the one that runs and those to come. A later step may
 * bring another version of a package, so each has its own.
 */
export class DownloadPlan {
  readonly #over: Download[] = [];
  readonly #running = new Map<string, Download>();
  #later: readonly DueDownload[] = [];

  begin(due: readonly DueDownload[], later: readonly DueDownload[]): void {
    this.finishStep();
    this.#over.push(...this.#running.values());
    this.#running.clear();
    this.#later = later;
    this.add(due);
  }

  add(due: readonly DueDownload[]): void {
    for (const { name, bytes } of due) {
      const download = this.open(name);
      if (!download.begun) download.total = bytes;
    }
  }

  /** What the step had to download is here, also what came without a word, or was here already. */
  finishStep(): void {
    for (const download of this.#running.values())
      Object.assign(download, { finished: true, received: download.total });
  }

  get(name: string): Download | undefined {
    return this.#running.get(normalName(name));
  }

  open(name: string): Download {
    const download = this.get(name) ?? { label: name.trim(), total: 0, received: 0, begun: false, finished: false };
    this.#running.set(normalName(name), download);
    return download;
  }

  /** Those that data is expected of now, the largest first. */
  get awaited(): Download[] {
    const awaited = [...this.#running.values()].filter(({ begun, finished }) => begun && !finished);
    return awaited.toSorted((a, b) => b.total - a.total);
  }

  /** Undefined while nothing is known of any download. */
  get complete(): boolean | undefined {
    if (this.#later.length > 0) return false;
    const known = [...this.#over, ...this.#running.values()];
    return known.length === 0 ? undefined : known.every(({ finished }) => finished);
  }

  get sums(): { completed: number; total: number; received: number } {
    const sums = { completed: 0, total: this.#later.reduce((sum, { bytes }) => sum + bytes, 0), received: 0 };
    for (const { finished, total, received } of [...this.#over, ...this.#running.values()]) {
      sums.completed += Number(finished);
      sums.total += total;
      sums.received += received;
    }
    return sums;
  }
}
