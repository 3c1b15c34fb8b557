import type { SetupProgress } from '#shared/wire/backend.ts';

const WINDOW_MS = 15_000;

/** How fast data came in over the last seconds, and how long the rest takes at that pace. */
export class TransferRate {
  #samples: { at: number; bytes: number }[] = [];
  #rate: Pick<SetupProgress, 'bytesPerSecond' | 'etaSeconds'> = {};

  observe(bytes: number, total: number, now: number): void {
    if (this.#samples.at(-1)?.bytes !== bytes) this.#samples.push({ at: now, bytes });
    while (this.#samples.length > 2 && now - this.#samples[0]!.at > WINDOW_MS) this.#samples.shift();
    const [oldest, newest] = [this.#samples[0]!, this.#samples.at(-1)!];
    if (newest.at <= oldest.at || newest.bytes <= oldest.bytes) return;
    const bytesPerSecond = ((newest.bytes - oldest.bytes) * 1000) / (newest.at - oldest.at);
    this.#rate = { bytesPerSecond, etaSeconds: Math.max(0, Math.ceil((total - bytes) / bytesPerSecond)) };
  }

  /** A pace that is no longer true is not told. */
  current(now: number): Pick<SetupProgress, 'bytesPerSecond' | 'etaSeconds' | 'transferUpdatedAt'> {
    const updatedAt = this.#samples.at(-1)?.at;
    if (updatedAt === undefined) return {};
    return { transferUpdatedAt: updatedAt, ...(now - updatedAt < WINDOW_MS && this.#rate) };
  }
}
