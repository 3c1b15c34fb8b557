import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import type { JsonFile } from '#node/files/json-file.ts';
import { growing, wholeOrNull } from '#shared/utils/stored.ts';
import type { ShellKeyring } from '#shell/port.ts';

const accountId = v.pipe(v.string(), v.regex(/^[A-Za-z0-9]{16}$/));
export const isAccountId = (value: unknown): value is string => v.is(accountId, value);

const session = v.object({
  refreshToken: v.pipe(v.string(), v.nonEmpty()),
  accountId: wholeOrNull(accountId),
});
type Session = v.InferOutput<typeof session>;

/** The first version sealed the token alone. */
const sealed = growing({ v: v.number(), token: v.string() });

/**
 * Keeps the sign-in: in memory, and on the disk as far as the desktop's keyring can seal it. The keyring may ask the
 * person something, so it is left alone until there is something to open or to seal.
 */
export class RefreshTokenStore {
  readonly #file: JsonFile<v.InferOutput<typeof sealed> | undefined>;
  readonly #keyring: ShellKeyring;
  #session: Session | null = null;
  #loaded: Promise<void> | undefined;
  #usable: Promise<boolean> | undefined;
  #writeFailed = false;
  /** Raised by every sign-in and sign-out: what is still being read is older. */
  #changes = 0;
  /** What reaches the disk does so in the order in which it was asked for. */
  #writes: Promise<void> = Promise.resolve();

  constructor(path: string, keyring: ShellKeyring) {
    this.#file = hostFile(path, sealed);
    this.#keyring = keyring;
  }

  /** The token as far as it is known by now. */
  get token(): string | null {
    return this.#session?.refreshToken ?? null;
  }
  get accountId(): string | null {
    return this.#session?.accountId ?? null;
  }

  /** Whether the sign-in survives a restart. */
  async persistent(): Promise<boolean> {
    await this.#writes;
    return (await this.#sealing()) && !this.#writeFailed;
  }

  async load(): Promise<string | null> {
    await (this.#loaded ??= this.#read());
    return this.token;
  }

  /** False when this session belongs to another account, or to none. */
  bindAccount(accountId: unknown): boolean {
    if (!this.#session || !isAccountId(accountId)) return false;
    if (this.#session.accountId !== null) return this.#session.accountId === accountId;
    this.#session.accountId = accountId;
    void this.#keep();
    return true;
  }

  /** Resolves when the token is on the disk, or can't get there. It counts at once. */
  async save(refreshToken: string, newSession: boolean): Promise<void> {
    this.#changes++;
    this.#session = { refreshToken, accountId: newSession ? null : this.accountId };
    await this.#keep();
  }

  async clear(): Promise<void> {
    this.#changes++;
    this.#session = null;
    const sealed = this.#usable;
    this.#writes = this.#writes.then(async () => {
      // Without the file, a key that stays opens nothing.
      if (await sealed) await this.#keyring.forget().catch(() => {});
    });
    // Doesn't wait for the keyring, which may be asking for a password.
    await this.#file.remove();
  }

  /** Everything asked for so far is on the disk. */
  settled(): Promise<void> {
    return this.#writes;
  }

  #sealing(): Promise<boolean> {
    return (this.#usable ??= this.#keyring.available().catch(() => false));
  }

  async #read(): Promise<void> {
    const before = this.#changes;
    try {
      const stored = this.#file.read();
      if (stored === undefined || !(await this.#sealing())) return;
      const text = await this.#keyring.unseal(stored.token);
      if (this.#changes === before) this.#session = readSession(stored.v, text);
    } catch (error) {
      console.error(`[account] The kept sign-in can't be read: ${(error as Error).name}`);
    }
  }

  #keep(): Promise<void> {
    this.#writes = this.#writes.then(async () => {
      if (!this.#session || !(await this.#sealing())) return;
      try {
        const token = await this.#keyring.seal(JSON.stringify(this.#session));
        // Signed out meanwhile.
        if (!this.token) return;
        await this.#file.write({ v: 2, token });
        this.#writeFailed = false;
      } catch (error) {
        this.#writeFailed = true;
        console.error(`[account] The sign-in lasts only until the end: ${(error as Error).message}`);
      }
    });
    return this.#writes;
  }
}

function readSession(version: number, text: string): Session | null {
  if (version === 1) return text ? { refreshToken: text, accountId: null } : null;
  const { success, output } = v.safeParse(session, version === 2 ? JSON.parse(text) : undefined);
  return success ? output : null;
}
