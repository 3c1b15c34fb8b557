import { join } from 'node:path';
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing } from '#shared/utils/stored.ts';
import type { BackendStage } from '#shared/wire/backend.ts';

/** Tells other programs of this user where the speech backend is. */
export interface DiscoveryRecord {
  schema: 1;
  stage: BackendStage;
  url: string;
  /** Of the host. */
  pid: number;
  version: string;
  /** Started without a window, for a terminal. */
  headless: boolean;
  window: boolean;
  remote: boolean;
}

/** Whose record it is, also of one that another version has written. Nothing else of it is read here. */
const owned = growing({ pid: v.number() });

export class DiscoveryFile {
  readonly #file: JsonFile<v.InferOutput<typeof owned> | undefined>;
  #published = '';
  #lastWrite: Promise<void> = Promise.resolve();

  constructor(userData: string) {
    this.#file = hostFile(join(userData, 'backend.json'), owned);
  }

  /** Writes what is new. The next call makes up for a write that fails. */
  publish(record: DiscoveryRecord): void {
    const text = JSON.stringify(record);
    if (text === this.#published) return;
    this.#published = text;
    this.#lastWrite = this.#file.write(record).catch((error: NodeJS.ErrnoException) => {
      if (this.#published === text) this.#published = '';
      console.warn(`[headless] Could not publish the backend address (${error.code ?? 'unknown'})`);
    });
  }

  /** The record of another process stays. */
  async remove(pid: number): Promise<void> {
    await this.#lastWrite;
    if (this.#owner() === pid) await this.#file.remove();
  }

  #owner(): number | undefined {
    try {
      return this.#file.read()?.pid;
    } catch {
      return undefined;
    }
  }
}
