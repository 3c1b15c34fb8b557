import type { BackendWork } from '#shared/wire/health.ts';

/** What goes on, so that the application never ends the service in the middle of it. */
export class Activity {
  /** When the service was last asked for anything. */
  lastUse = Date.now();
  readonly #running = new Map<symbol, BackendWork>();

  get names(): BackendWork[] {
    return [...this.#running.values()];
  }

  async during<T>(name: BackendWork, work: () => Promise<T>): Promise<T> {
    const entry = Symbol(name);
    this.#running.set(entry, name);
    try {
      return await work();
    } finally {
      this.#running.delete(entry);
      this.lastUse = Date.now();
    }
  }
}
