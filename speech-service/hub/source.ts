import { isLoopback } from '#shared/utils/loopback.ts';
import type { MirrorState } from '#shared/wire/outside.ts';
import { Refusal } from '../refusal.ts';
import type { MirrorChoice } from '../state/choices.ts';
import type { Preferences } from '../state/preferences.ts';
import type { Environment } from '../outside/environment.ts';
import { type Asking, askJson } from '../outside/http-client.ts';

export interface Origin {
  url: string;
  /** A mirror belongs to somebody else, and never gets the user's token. */
  mirror: boolean;
}

const withoutSlash = (address: string) => address.trim().replace(/\/+$/, '');

/** Where models come from: the hub itself, or the mirror that the user chose. */
export class HubSource {
  readonly #preferences: Preferences;
  readonly #environment: Environment;
  readonly #official: () => Promise<string>;
  #tested: MirrorState['auto'];

  constructor(preferences: Preferences, environment: Environment, official: () => Promise<string>) {
    this.#preferences = preferences;
    this.#environment = environment;
    this.#official = official;
  }

  async origin(): Promise<Origin> {
    const { url } = this.#choice;
    const official = await this.#official();
    return url && url !== official ? { url, mirror: true } : { url: official, mirror: false };
  }

  /** The hub stands for one far away, so the user's proxy is used although it is on this machine. */
  via = (): Pick<Asking, 'proxyFor'> => ({
    proxyFor: (address) => this.#environment[isLoopback(address) ? 'chosenProxyFor' : 'proxyFor'](address),
  });

  whoami = async (token: string) =>
    askJson(`${await this.#official()}/api/whoami`, {
      ...this.via(),
      headers: { authorization: `Bearer ${token}` },
      silenceMs: 5000,
    });

  describe(): MirrorState {
    const { mode, url } = this.#choice;
    return {
      mode,
      configured: url,
      presets: [{ label: 'Hugging Face (official)', url: '' }],
      auto: this.#tested,
      restart_required: false,
    };
  }

  async choose({ mode, url }: MirrorChoice) {
    const address = mode === 'auto' ? '' : withoutSlash(url);
    if (address && !/^https?:$/.test(URL.canParse(address) ? new URL(address).protocol : ''))
      throw new Refusal(422, 'A mirror needs an address that begins with http:// or https://');
    // It would stand in the settings for all to read.
    if (address && (new URL(address).username || new URL(address).password))
      throw new Refusal(422, 'The address of a mirror cannot hold a user name or a password');
    await this.#preferences.change({ hub_mirror: { mode, url: address } });
    return this.describe();
  }

  async test() {
    const endpoint = await this.#official();
    try {
      const { status, latencyMs } = await askJson(`${endpoint}/api/status`, { ...this.via(), silenceMs: 5000 });
      this.#tested = { reachable: status === 200, endpoint, latency_ms: latencyMs };
    } catch {
      this.#tested = { reachable: false, endpoint };
    }
    return this.describe();
  }

  /** Whether the place that downloads come from answers. A mirror may have nothing but the models. */
  async reach(): Promise<{ reachable: boolean; mirror: boolean }> {
    const { url, mirror } = await this.origin();
    try {
      const { status } = await askJson(`${url}/api/status`, { ...this.via(), silenceMs: 5000 });
      return { reachable: status === 200 || (mirror && status === 404), mirror };
    } catch {
      return { reachable: false, mirror };
    }
  }

  get #choice(): MirrorChoice {
    return this.#preferences.choices.hub_mirror ?? { mode: 'auto', url: '' };
  }
}
