import { join } from 'node:path';
import { atMost } from '#node/at-most.ts';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { isSealed, openSecret, sealSecret } from '#shared/utils/kept-secret.ts';
import { isOtherServer } from '#shared/utils/other-server.ts';
import { anyRecord, readAs, readSound, soundValues } from '#shared/utils/stored.ts';
import type { Journal } from '../state/journal.ts';
import { type ApplicationAddress, askApplication } from './application.ts';

/** Nobody waits longer for a keyring, which may be asking for a password. */
const WAIT_MS = 2000;
/** So long the application itself waits for it. */
const KEYRING_MS = 200_000;
/** Whoever refuses it once isn't asked for each field of a form that is saved then. */
const REFUSAL_MS = 3000;

const lentKey = v.object({ key: v.string() });
const texts = soundValues(v.string());

interface Keyring {
  /** Has the key. */
  lender?: ApplicationAddress | undefined;
  /** Called once the secrets can be used, which may be long after the start. */
  opened?: () => void;
}

/**
 * Readable by this account alone, and sealed where the application lends a key. What is in here never leaves in an
 * answer or a log. A secret that can't be opened counts as not entered, and stays for the day when its key is back.
 */
export class Secrets {
  readonly #file: JsonFile<Readonly<Record<string, unknown>>>;
  readonly #journal: Journal;
  readonly #keyring: Keyring;
  readonly #inTurn = createTurns();
  /** What the sealed ones say. */
  readonly #opened = new Map<string, string>();
  #key: string | undefined;
  #keyInTime: Promise<void> | undefined;

  constructor(dataDir: string, journal: Journal, keyring: Keyring = {}) {
    this.#file = new JsonFile(join(dataDir, 'secrets.json'), {}, anyRecord, {
      holds: null,
      mode: 0o600,
    });
    this.#journal = journal;
    this.#keyring = keyring;
  }

  get lastSetAside() {
    return this.#file.lastSetAside;
  }

  /** What isn't read here stays in the file. */
  get #kept(): Readonly<Record<string, string>> {
    return readSound(texts, this.#file.value);
  }

  get = (name: string): string | undefined => {
    const kept = this.#kept[name];
    return kept !== undefined && isSealed(kept) ? this.#opened.get(kept) : kept;
  };

  /** Also one that can't be opened. */
  has = (name: string): boolean => name in this.#kept;

  get all(): string[] {
    return Object.keys(this.#kept).flatMap((name) => this.get(name) ?? []);
  }

  /** Settles when they can be used, as far as that is soon. Where there are none, no keyring is asked. */
  async open() {
    try {
      this.#file.dropOldAsides();
    } catch (error) {
      this.#journal.write(`An old copy of the secrets could not be removed: ${(error as Error).message}`);
    }
    if (Object.keys(this.#kept).length > 0) await this.#waitForKey();
  }

  async set(name: string, value: string) {
    await this.#waitForKey();
    await this.#inTurn(async () => {
      const kept = await this.#keep(value);
      await this.#file.change((before) => ({ ...before, [name]: kept }));
    });
  }

  /** A key is for the server that it was typed for: once another takes its place, it has to be typed again. */
  async forgetElsewhere(name: string, before: string, now: string) {
    if (isOtherServer(before, now)) await this.forget(name);
  }

  forget = (name: string) =>
    this.#inTurn(() =>
      this.#file.change((before) => {
        if (!(name in before)) return before;
        const { [name]: _, ...others } = before;
        return others;
      }),
    );

  /** All wait together: whoever comes once the time is over goes on at once, though the keyring may still be asking. */
  #waitForKey = () => (this.#keyInTime ??= atMost(WAIT_MS, this.#askForKey()));

  async #askForKey() {
    await this.#takeKey().catch((error: Error) => this.#journal.write(`Secrets could not be sealed: ${error.message}`));
    // Whoever enters a secret later has the keyring asked again.
    if (this.#key === undefined) setTimeout(() => (this.#keyInTime = undefined), REFUSAL_MS).unref();
  }

  async #takeKey() {
    const { lender, opened } = this.#keyring;
    if (!lender) return;
    const { value } = await askApplication(lender, '/', { silenceMs: KEYRING_MS });
    const key = readAs(lentKey, value)?.key;
    if (key === undefined) return;
    this.#key = key;
    await this.#inTurn(() => this.#openAndSeal()).finally(opened);
  }

  /** Also what was entered while there was no key, or before there were any. */
  async #openAndSeal() {
    const sealed: Record<string, string> = {};
    const lost: string[] = [];
    for (const [name, kept] of Object.entries(this.#kept)) {
      const text = await openSecret(kept, this.#key);
      if (text === undefined) lost.push(name);
      else if (isSealed(kept)) this.#opened.set(kept, text);
      else sealed[name] = await this.#keep(text);
    }
    if (lost.length > 0) this.#journal.write(`Sealed with another key, to be entered again: ${lost.join(', ')}`);
    if (Object.keys(sealed).length > 0) await this.#file.change((before) => ({ ...before, ...sealed }));
  }

  async #keep(value: string): Promise<string> {
    if (this.#key === undefined) return value;
    const sealed = await sealSecret(value, this.#key);
    this.#opened.set(sealed, value);
    return sealed;
  }
}

/** Enough to know it again, too little to use it. */
export const mask = (secret: string) =>
  secret.length < 12 ? '••••••••' : `${secret.slice(0, 3)}••••••••${secret.slice(-4)}`;
