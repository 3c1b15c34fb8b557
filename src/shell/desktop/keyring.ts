import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { run } from '#node/programs/run.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { isSealingKey, makeSealingKey, seal, unseal } from '#shared/utils/sealed-text.ts';
import type { ShellKey, ShellKeyring } from '../port.ts';

/** Long enough to type a password. A keyring without anybody to ask for one would never answer. */
const PATIENCE_MS = 60_000;

/** Where there is none, the program would start one, and a keyring in it that nobody knows. */
function hasSessionBus(): boolean {
  const { DBUS_SESSION_BUS_ADDRESS, XDG_RUNTIME_DIR } = process.env;
  return Boolean(DBUS_SESSION_BUS_ADDRESS || (XDG_RUNTIME_DIR && existsSync(join(XDG_RUNTIME_DIR, 'bus'))));
}

const askKeyring = (args: readonly string[], input?: string) =>
  run('secret-tool', args, { input, timeoutMs: PATIENCE_MS });

/** What the keyring says of a key; nothing when it has none. */
async function askForKey(what: 'lookup' | 'clear', attributes: readonly string[]): Promise<string> {
  if (process.platform !== 'linux' || !hasSessionBus()) throw new Error('There is no keyring');
  const { code, output, errors } = await askKeyring([what, ...attributes]);
  // It is silent when the keyring answers and only has no such key.
  if (code !== 0 && (code !== 1 || errors !== '')) throw new Error(errors.trim() || 'There is no keyring');
  return output.trim();
}

/** One key in the desktop's keyring. Linux desktops have a program to reach theirs; elsewhere there is none yet. */
class KeyringKey implements ShellKey {
  readonly #label: string;
  readonly #attributes: readonly string[];
  readonly #inTurn = createTurns();
  #key: string | undefined;

  constructor(label: string, attributes: readonly string[]) {
    this.#label = label;
    this.#attributes = attributes;
  }

  find = (): Promise<string | undefined> => this.#inTurn(() => this.#find());

  findOrMake = (): Promise<string> => this.#inTurn(async () => (await this.#find()) ?? (await this.#make()));

  forget = (): Promise<void> =>
    this.#inTurn(async () => {
      this.#key = undefined;
      await askForKey('clear', this.#attributes);
    });

  async #find(): Promise<string | undefined> {
    if (this.#key !== undefined) return this.#key;
    const found = await askForKey('lookup', this.#attributes);
    if (isSealingKey(found)) this.#key = found;
    return this.#key;
  }

  async #make(): Promise<string> {
    // It is as silent when somebody has not unlocked it. Another key would then take the place of the one in there.
    const found = await askKeyring(['search', ...this.#attributes]);
    if (found.code !== 0 || (found.output !== '' && !/^secret = /m.test(found.output)))
      throw new Error('The keyring is locked');
    const key = makeSealingKey();
    const { code, errors } = await askKeyring(['store', `--label=${this.#label}`, ...this.#attributes], key);
    if (code !== 0) throw new Error(errors.trim() || 'The keyring took no key');
    // Another instance may have done the same at this moment, and only the last one's is kept.
    const kept = await this.#find();
    if (kept === undefined) throw new Error('The keyring took no key');
    return kept;
  }
}

class SecretToolKeyring implements ShellKeyring {
  readonly #key: KeyringKey;

  constructor(key: KeyringKey) {
    this.#key = key;
  }

  available = (): Promise<boolean> =>
    this.#key.find().then(
      () => true,
      () => false,
    );

  seal = async (text: string): Promise<string> => await seal(text, await this.#key.findOrMake());

  async unseal(sealed: string): Promise<string> {
    const key = await this.#key.find();
    if (key === undefined) throw new Error('The keyring has no key for this');
    return await unseal(sealed, key);
  }

  forget = (): Promise<void> => this.#key.forget();
}

/**
 * What keeps the secrets of an application with this folder. The keyring finds by some of the attributes, too: no key
 * may have all those of another, or it would be forgotten with that one.
 */
export const keyringOf = (name: string, folder: string) => ({
  keyring: new SecretToolKeyring(new KeyringKey(name, ['application', name, 'folder', folder])),
  backendKey: new KeyringKey(`${name}: speech`, ['application', name, 'backend-of', folder]),
});
