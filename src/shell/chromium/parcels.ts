import { randomUUID } from 'node:crypto';

/** Below this path the bridge moves the bytes of its messages. */
export const PARCELS_PATH = '/__bridge/';

/** Bytes of bridge messages that wait to be fetched by the other side; a forgotten parcel is dropped after a while. */
export class Parcels {
  readonly #waiting = new Map<string, { bytes: Uint8Array<ArrayBuffer>; timer: NodeJS.Timeout }>();

  put(bytes: Uint8Array<ArrayBuffer>, id: string = randomUUID()): string {
    this.#drop(id);
    const timer = setTimeout(() => this.#waiting.delete(id), 120_000).unref();
    this.#waiting.set(id, { bytes, timer });
    return id;
  }

  take(id: string): Uint8Array<ArrayBuffer> | undefined {
    const bytes = this.#waiting.get(id)?.bytes;
    this.#drop(id);
    return bytes;
  }

  #drop(id: string): void {
    clearTimeout(this.#waiting.get(id)?.timer);
    this.#waiting.delete(id);
  }
}
