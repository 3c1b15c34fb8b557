import { createTurns } from '#shared/utils/in-turn.ts';
import { isLoopback } from '#shared/utils/loopback.ts';
import { setupProxyForUrl, wholeProxyAddress } from '#shared/utils/proxy-for-url.ts';
import { maskProxy, secretIn, unmaskProxy } from '#shared/utils/proxy-password.ts';
import { PROVIDER_KEYS, PROVIDER_OPTIONS } from '#shared/wire/translation-providers.ts';
import { Refusal } from '../refusal.ts';
import type { Journal } from '../state/journal.ts';
import type { Preferences } from '../state/preferences.ts';
import { phrase, say, sayPhrase } from '../texts.ts';
import type { ProxyFor } from './http-client.ts';
import type { Secrets } from './secrets.ts';

/** Programs look for one or the other. Here they are names of one setting. */
const PROXIES = ['HTTPS_PROXY', 'https_proxy', 'HTTP_PROXY', 'http_proxy', 'ALL_PROXY', 'all_proxy'];

/** The name that it is kept under. */
const PROXY = 'HTTPS_PROXY';

export const PROXY_LOCKED = phrase(
  'The password of the saved proxy cannot be read, as the keyring is locked or has lost its key. Unlock the keyring, or save the proxy again.',
);

/** Stands for one whose address was sealed, too, by an earlier version. */
const UNKNOWN_PROXY = maskProxy('secret@unknown');

const ORDINARY = [
  PROXY,
  ...PROVIDER_OPTIONS,
  'KESTRANE_SHARE_PORT',
  'KESTRANE_GENERATE_TIMEOUT_S',
  'KESTRANE_CPU_GENERATE_TIMEOUT_S',
];

const SETTABLE = new Set([...PROXIES, ...PROVIDER_KEYS, ...ORDINARY]);

/** What the service's own settings begin with: there the environment it was started in has the last word. */
const OWN = 'KESTRANE_';

const secretName = (name: string) => `env.${name}`;

/**
 * Settings that work like variables of the environment. Only keys lie with the secrets, and a proxy that has a password:
 * the others hold whatever becomes of the keyring.
 */
export class Environment {
  readonly #secrets: Secrets;
  readonly #preferences: Preferences;
  readonly #journal: Journal;
  readonly #inTurn = createTurns();

  constructor(secrets: Secrets, preferences: Preferences, journal: Journal) {
    this.#secrets = secrets;
    this.#preferences = preferences;
    this.#journal = journal;
  }

  /** An empty value that was saved counts, too: it switches off what the service was started with. */
  get(name: string): string | undefined {
    const started = process.env[name]?.trim() || undefined;
    const saved = this.#ordinary(name) ?? this.#secrets.get(secretName(name));
    return (name.startsWith(OWN) ? (started ?? saved) : (saved ?? started)) || undefined;
  }

  /** Tells whether the environment of the service keeps the new value from working. */
  async set(name: string, value: string): Promise<{ shadowed: boolean }> {
    if (!SETTABLE.has(name)) throw new Refusal(422, say('“{{name}}” is not a setting of the speech backend', { name }));
    if (PROVIDER_KEYS.includes(name)) await this.#secrets.set(secretName(name), value);
    else await this.#inTurn(() => (PROXIES.includes(name) ? this.#setProxy(value) : this.#keep(name, value)));
    return { shadowed: this.isShadowed(name) };
  }

  /** It comes once under each of its names. */
  async #setProxy(value: string) {
    const chosen = this.#chosenProxy;
    const address = requireProxy(value, chosen ? (chosen.whole ?? '') : this.#startedProxy);
    if (address !== chosen?.whole) await this.#keep(PROXY, address);
  }

  async #keep(name: string, value: string) {
    const shown = name === PROXY ? maskProxy(value) : value;
    if (shown !== value) await this.#secrets.set(secretName(name), value);
    await this.#preferences.change(({ environment }) => ({ environment: { ...environment, [name]: shown } }));
    if (shown === value) await this.#secrets.forget(secretName(name));
  }

  /** Earlier versions kept all of them with the secrets, and a proxy under each of its names. */
  moveFromSecrets = () =>
    this.#inTurn(() => this.#moveFromSecrets()).catch((error: Error) => {
      // They are read where they lie, and the next start tries again.
      this.#journal.write(`Settings could not be moved out of the secrets: ${error.message}`);
    });

  async #moveFromSecrets() {
    for (const name of ORDINARY) {
      const kept = this.#secrets.get(secretName(name));
      if (kept !== undefined && this.#ordinary(name) === undefined) await this.#keep(name, kept);
    }
    if (this.#ordinary(PROXY) === undefined) return;
    for (const name of PROXIES) if (name !== PROXY) await this.#secrets.forget(secretName(name));
  }

  /** Whether the service was started with a value that goes before any saved one. */
  isShadowed = (name: string): boolean => name.startsWith(OWN) && Boolean(process.env[name]?.trim());

  #ordinary = (name: string): string | undefined => this.#preferences.choices.environment?.[name];

  get #startedProxy(): string {
    return PROXIES.map((name) => process.env[name]).find(Boolean) ?? '';
  }

  /**
   * The one that was saved here. Empty, it switches off those that the service was started with. It isn't `whole` while
   * its password can't be read.
   */
  get #chosenProxy(): { shown: string; whole: string | undefined } | undefined {
    const secret = this.#secrets.get(secretName(PROXY));
    const sealed = this.#secrets.has(secretName(PROXY)) ? maskProxy(secret ?? UNKNOWN_PROXY) : undefined;
    const shown = this.#ordinary(PROXY) ?? sealed;
    if (shown === undefined) return undefined;
    const whole = secretIn(shown) ? secret : shown;
    // A password is for the server that it was typed for, also when only one of the two could be written.
    return { shown, whole: whole !== undefined && maskProxy(whole) === shown ? whole : undefined };
  }

  get isProxyLocked(): boolean {
    const chosen = this.#chosenProxy;
    return chosen !== undefined && chosen.whole === undefined;
  }

  /** Going past a proxy would tell the network what it was chosen to hide. */
  #requireChosenProxy() {
    if (this.isProxyLocked) throw new Refusal(409, sayPhrase(PROXY_LOCKED));
    return this.#chosenProxy?.whole;
  }

  /** For programs that find the way to an address by themselves. */
  get proxyVariables(): Record<string, string> {
    return this.#variablesWith(this.#requireChosenProxy());
  }

  #variablesWith(chosen: string | undefined): Record<string, string> {
    const started = (name: string) => process.env[name] || process.env[name.toUpperCase()] || '';
    const proxy = (name: string) => [name, chosen ?? started(name)];
    return {
      ...Object.fromEntries(['http_proxy', 'https_proxy', 'all_proxy'].map(proxy)),
      no_proxy: started('no_proxy'),
    };
  }

  proxyFor: ProxyFor = (address) => {
    // Servers that need no proxy are reached whether or not it can be read.
    const needed = !isLoopback(address) && setupProxyForUrl(address, this.#variablesWith(this.#chosenProxy?.shown));
    return needed ? setupProxyForUrl(address, this.proxyVariables) : undefined;
  };

  /** Without the ones that this computer uses for everything: they would not find their way back to it. */
  chosenProxyFor: ProxyFor = () => {
    const chosen = this.#requireChosenProxy();
    return chosen ? wholeProxyAddress(chosen) : undefined;
  };

  /** The proxy as it may be shown. */
  get shownProxy(): string {
    return this.#chosenProxy?.shown ?? maskProxy(this.#startedProxy);
  }
}

/** An address that was shown with dots for its password comes back with them. */
function requireProxy(address: string, before: string) {
  const whole = unmaskProxy(address.trim(), before);
  if (whole === undefined) throw new Refusal(422, say('The password of the proxy is missing. Type it again.'));
  try {
    if (whole) wholeProxyAddress(whole);
  } catch (error) {
    throw new Refusal(422, (error as Error).message);
  }
  return whole;
}
