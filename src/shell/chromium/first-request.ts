import { setTimeout as sleep } from 'node:timers/promises';

/** Only a browser that is in trouble, or very busy, takes longer to make its window ready. */
const PATIENCE_MS = 1000;

/**
 * The window that a browser opens by itself asks for a page at once. Its request is kept until the window is ready for
 * the application's page, and then led there: the window is spared a document that only waits.
 */
export class FirstRequest {
  #open = true;
  #address: string | undefined;
  #tell = () => {};
  readonly #told = new Promise<void>((resolve) => (this.#tell = resolve));

  /** Undefined when nobody knows it in time. */
  async address(): Promise<string | undefined> {
    await Promise.race([this.#told, sleep(PATIENCE_MS, undefined, { ref: false })]);
    this.#open = false;
    return this.#address;
  }

  /** False when the window has to be sent there: it has its answer, or asks no more. */
  lead(address: string): boolean {
    if (!this.#open) return false;
    this.#open = false;
    this.#address = address;
    this.#tell();
    return true;
  }
}
