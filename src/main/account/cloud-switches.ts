import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import type { AccountState } from '#shared/wire/account.ts';
import type { Off } from '#shell/port.ts';

/** What the person has decided about the cloud. */
export type CloudSwitches = Pick<AccountState, 'accountEnabled' | 'syncEnabled' | 'prompted'>;

export const OFF: Readonly<CloudSwitches> = { accountEnabled: false, syncEnabled: false, prompted: false };

/** Only a plain yes counts, and nothing is synced without an account. */
export function normalizeCloudSwitches(stored: unknown): CloudSwitches {
  const { accountEnabled, syncEnabled, prompted } = (stored ?? OFF) as Partial<Record<keyof CloudSwitches, unknown>>;
  const enabled = accountEnabled === true;
  return { accountEnabled: enabled, syncEnabled: enabled && syncEnabled === true, prompted: prompted === true };
}

type Listener = (now: CloudSwitches, before: CloudSwitches) => void;

export class CloudSwitchStore {
  readonly #file: JsonFile;
  readonly #listeners = new Set<Listener>();
  #value: CloudSwitches;

  constructor(path: string) {
    this.#file = hostFile(path, 0);
    this.#value = this.#read();
  }

  get(): CloudSwitches {
    return { ...this.#value };
  }

  /** Counts at once; throws when it could not be kept for the next start. */
  set(patch: Partial<CloudSwitches>): CloudSwitches {
    const before = this.#value;
    this.#value = normalizeCloudSwitches({ ...before, ...patch });
    try {
      this.#file.writeNow(this.#value);
    } finally {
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
      return normalizeCloudSwitches(this.#file.read());
    } catch {
      return { ...OFF };
    }
  }
}
