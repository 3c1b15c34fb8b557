import { maskProxy, unmaskProxy } from '#shared/utils/proxy-password.ts';
import { Refusal } from '../refusal.ts';
import type { Secrets } from './secrets.ts';

/** Both spellings, since programs look for one or the other. */
const PROXIES = ['HTTPS_PROXY', 'https_proxy', 'HTTP_PROXY', 'http_proxy', 'ALL_PROXY', 'all_proxy'];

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
    const known = PROXIES.includes(name) ? withPassword(value, this.proxy) : value;
    await this.#secrets.set(`env.${name}`, known);
    return { shadowed: this.isShadowed(name) };
  }

  /** Whether the service was started with a value that goes before any saved one. */
  isShadowed = (name: string): boolean => name.startsWith(OWN) && Boolean(process.env[name]?.trim());

  get proxy(): string | undefined {
    return PROXIES.map((name) => this.get(name)).find(Boolean);
  }

  /** Without the one that this computer uses for everything: it would not find its way back here. */
  get chosenProxy(): string | undefined {
    return PROXIES.map(this.#saved).find(Boolean);
  }

  #saved = (name: string) => this.#secrets.get(`env.${name}`);

  /** The proxy as it may be shown. */
  get shownProxy(): string {
    return maskProxy(this.proxy ?? '');
  }
}

/** An address that was shown with dots for its password comes back with them. */
function withPassword(address: string, before = '') {
  const whole = unmaskProxy(address.trim(), before);
  if (whole === undefined) throw new Refusal(422, 'The password of the proxy is missing. Type it again.');
  return whole;
}
