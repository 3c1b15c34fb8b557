/*
 * Holds three yes-or-no decisions in memory, backed by a JSON file, and tells subscribers after
 * every `set`. Reading and writing both pass through `settled`, so syncing is never on while the
 * account is off. A file that gives nothing or can't be read counts as everything off.
 */
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, usually } from '#shared/utils/stored.ts';
import type { AccountState } from '#shared/wire/account.ts';
import type { Off } from '#shell/port.ts';

/** What the person has decided about the cloud. */
export type CloudSwitches = Pick<AccountState, 'accountEnabled' | 'syncEnabled' | 'prompted'>;

export const OFF: Readonly<CloudSwitches> = { accountEnabled: false, syncEnabled: false, prompted: false };

/** Only a plain yes counts. */
const cloudSwitches = growing({
  accountEnabled: usually(v.boolean(), false),
  syncEnabled: usually(v.boolean(), false),
  prompted: usually(v.boolean(), false),
});

/** Nothing is synced without an account. */
const settled = ({ accountEnabled, syncEnabled, prompted }: CloudSwitches): CloudSwitches => ({
  accountEnabled,
  syncEnabled: accountEnabled && syncEnabled,
  prompted,
});

type Listener = (now: CloudSwitches, before: CloudSwitches) => void;

export class CloudSwitchStore {
  readonly #file: JsonFile<CloudSwitches | undefined>;
  readonly #listeners = new Set<Listener>();
  #value: CloudSwitches;

  constructor(path: string) {
    this.#file = hostFile(path, cloudSwitches, { indent: 0 });
    this.#value = this.#read();
  }

  get(): CloudSwitches {
    return { ...this.#value };
  }

  /** Counts at once; throws when it could not be kept for the next start. */
  set(patch: Partial<CloudSwitches>): CloudSwitches {
    const before = this.#value;
    // Turning the account off with `{ accountEnabled: false }` stores `syncEnabled: false` too, so
    // turning it on again later doesn't bring syncing back.
    this.#value = settled({ ...before, ...patch });
    try {
      this.#file.writeNow(this.#value);
    } finally {
      // The new value already counts even when the write throws, so listeners hear of it before
      // the caller gets the error. They are told also when nothing changed.
      for (const tell of this.#listeners) tell(this.get(), before);
    }
    return this.get();
  }

  subscribe(listener: Listener): Off {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  #read(): CloudSwitches {
    try {
      return settled(this.#file.read() ?? OFF);
    } catch {
      return { ...OFF };
    }
  }
}
