import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { ShellKeyring } from '../port.ts';
import { run } from './run.ts';

const CIPHER = 'aes-256-gcm';
const IV_BYTES = 12;
const TAG_BYTES = 16;
/** Long enough to type a password. A keyring without anybody to ask for one would never answer. */
const PATIENCE_MS = 60_000;

const askKeyring = (args: readonly string[], input?: string) => run('secret-tool', args, input, PATIENCE_MS);

/**
 * One key in the desktop's keyring seals everything that this application keeps in `folder`. Linux desktops have a
 * program to reach theirs; elsewhere nothing is sealed yet.
 */
export class SecretToolKeyring implements ShellKeyring {
  readonly #name: string;
  readonly #attributes: readonly string[];
  #key: Promise<Buffer | undefined> | undefined;

  constructor(name: string, folder: string) {
    this.#name = name;
    this.#attributes = ['application', name, 'folder', folder];
  }

  async available(): Promise<boolean> {
    if (process.platform !== 'linux') return false;
    const { code, errors } = await askKeyring(['lookup', ...this.#attributes]);
    // It is silent when the keyring answers and only has no such key.
    return code === 0 || (code === 1 && errors === '');
  }

  async seal(text: string): Promise<Uint8Array> {
    const key = (await this.#keptKey()) ?? (await this.#makeKey());
    const iv = randomBytes(IV_BYTES);
    const cipher = createCipheriv(CIPHER, key, iv);
    return Buffer.concat([iv, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()]);
  }

  async unseal(bytes: Uint8Array): Promise<string> {
    const key = await this.#keptKey();
    if (!key) throw new Error('The keyring has no key for this');
    const sealed = Buffer.from(bytes);
    const decipher = createDecipheriv(CIPHER, key, sealed.subarray(0, IV_BYTES));
    decipher.setAuthTag(sealed.subarray(-TAG_BYTES));
    return Buffer.concat([decipher.update(sealed.subarray(IV_BYTES, -TAG_BYTES)), decipher.final()]).toString('utf8');
  }

  async forget(): Promise<void> {
    this.#key = undefined;
    await askKeyring(['clear', ...this.#attributes]);
  }

  #keptKey(): Promise<Buffer | undefined> {
    this.#key ??= askKeyring(['lookup', ...this.#attributes]).then(({ output }) => {
      const key = Buffer.from(output, 'base64');
      return key.length === 32 ? key : undefined;
    });
    return this.#key;
  }

  async #makeKey(): Promise<Buffer> {
    const key = randomBytes(32);
    const args = ['store', `--label=${this.#name}`, ...this.#attributes];
    const { code, errors } = await askKeyring(args, key.toString('base64'));
    if (code !== 0) throw new Error(errors.trim() || 'The keyring took no key');
    this.#key = Promise.resolve(key);
    return key;
  }
}
