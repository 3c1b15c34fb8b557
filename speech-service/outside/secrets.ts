import { join } from 'node:path';
import { isOtherServer } from '#shared/utils/other-server.ts';
import { JsonFile, recordOf } from '../state/json-file.ts';

/** Readable by this account alone. What is in here never leaves in an answer or a log. */
export class Secrets {
  readonly #file: JsonFile<Record<string, string>>;

  constructor(dataDir: string) {
    this.#file = new JsonFile<Record<string, string>>(join(dataDir, 'secrets.json'), {}, recordOf(), 0o600);
  }

  get lastSetAside() {
    return this.#file.lastSetAside;
  }

  get = (name: string): string | undefined => this.#file.value[name];

  get all(): string[] {
    return Object.values(this.#file.value);
  }

  set = (name: string, value: string) => this.#file.change((before) => ({ ...before, [name]: value }));

  /** A key is for the server that it was typed for: once another takes its place, it has to be typed again. */
  async forgetElsewhere(name: string, before: string, now: string) {
    if (this.get(name) !== undefined && isOtherServer(before, now)) await this.forget(name);
  }

  forget = (name: string) =>
    this.#file.change((before) => {
      const { [name]: _, ...others } = before;
      return others;
    });
}

/** Enough to know it again, too little to use it. */
export const mask = (secret: string) =>
  secret.length < 12 ? '••••••••' : `${secret.slice(0, 3)}••••••••${secret.slice(-4)}`;
