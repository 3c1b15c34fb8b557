import { isLoopback } from '#shared/utils/loopback.ts';
import { setupProxyForUrl, wholeProxyAddress } from '#shared/utils/proxy-for-url.ts';
import { maskProxy, unmaskProxy } from '#shared/utils/proxy-password.ts';
import { Refusal } from '../refusal.ts';
import type { ProxyFor } from './outlet.ts';
import type { Secrets } from './secrets.ts';

/** Programs look for one or the other. Here they are names of one setting. */
const PROXIES = ['HTTPS_PROXY', 'https_proxy', 'HTTP_PROXY', 'http_proxy', 'ALL_PROXY', 'all_proxy'];

/** The name that it is kept under. */
const PROXY = 'HTTPS_PROXY';

const SETTABLE = new Set([
  ...PROXIES,
  'GOOGLE_TRANSLATE_API_KEY',
  'DEEPL_API_KEY',
  'DEEPL_BASE_URL',
  'MICROSOFT_API_KEY',
  'MICROSOFT_REGION',
  'MICROSOFT_BASE_URL',
  'AWS_PROFILE',
  'AWS_REGION',
  'KESTRANE_SHARE_PORT',
  'KESTRANE_GENERATE_TIMEOUT_S',
  'KESTRANE_CPU_GENERATE_TIMEOUT_S',
]);

/** What the service's own settings begin with: there the environment it was started in has the last word. */
const OWN = 'KESTRANE_';

/** Settings that work like variables of the environment. Keys and passwords are among them, so all lie with the secrets. */
export class Environment {
  readonly #secrets: Secrets;

  constructor(secrets: Secrets) {
    this.#secrets = secrets;
  }

  /** An empty value that was saved counts, too: it switches off what the service was started with. */
  get(name: string): string | undefined {
    const started = process.env[name]?.trim() || undefined;
    const saved = this.#saved(name);
    return (name.startsWith(OWN) ? (started ?? saved) : (saved ?? started)) || undefined;
  }

  /** Tells whether the environment of the service keeps the new value from working. */
  async set(name: string, value: string): Promise<{ shadowed: boolean }> {
    if (!SETTABLE.has(name)) throw new Refusal(422, `"${name}" is no setting of this service`);
    if (PROXIES.includes(name)) await this.#setProxy(value);
    else await this.#secrets.set(`env.${name}`, value);
    return { shadowed: this.isShadowed(name) };
  }

  /** It comes once under each of its names. */
  async #setProxy(value: string) {
    const address = requireProxy(value, this.#proxy);
    if (address !== this.#chosenProxy) await this.#secrets.set(`env.${PROXY}`, address);
  }

  /** Whether the service was started with a value that goes before any saved one. */
  isShadowed = (name: string): boolean => name.startsWith(OWN) && Boolean(process.env[name]?.trim());

  get #proxy(): string {
    return this.#chosenProxy ?? PROXIES.map((name) => process.env[name]).find(Boolean) ?? '';
  }

  /** The one that was saved here. Empty, it switches off those that the service was started with. */
  get #chosenProxy(): string | undefined {
    return this.#saved(PROXY);
  }

  /** For programs that find the way to an address by themselves. */
  get proxyVariables(): Record<string, string> {
    const started = (name: string) => process.env[name] || process.env[name.toUpperCase()] || '';
    const proxy = (name: string) => [name, this.#chosenProxy ?? started(name)];
    return {
      ...Object.fromEntries(['http_proxy', 'https_proxy', 'all_proxy'].map(proxy)),
      no_proxy: started('no_proxy'),
    };
  }

  proxyFor: ProxyFor = (address) =>
    isLoopback(address) ? undefined : setupProxyForUrl(address, this.proxyVariables) || undefined;

  /** Without the ones that this computer uses for everything: they would not find their way back to it. */
  chosenProxyFor: ProxyFor = () => (this.#chosenProxy ? wholeProxyAddress(this.#chosenProxy) : undefined);

  #saved = (name: string) => this.#secrets.get(`env.${name}`);

  /** The proxy as it may be shown. */
  get shownProxy(): string {
    return maskProxy(this.#proxy);
  }
}

/** An address that was shown with dots for its password comes back with them. */
function requireProxy(address: string, before: string) {
  const whole = unmaskProxy(address.trim(), before);
  if (whole === undefined) throw new Refusal(422, 'The password of the proxy is missing. Type it again.');
  try {
    if (whole) wholeProxyAddress(whole);
  } catch (error) {
    throw new Refusal(422, (error as Error).message);
  }
  return whole;
}
