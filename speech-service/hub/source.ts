import { isLoopback } from '#shared/utils/loopback.ts';
import type { MirrorState } from '#shared/wire/outside.ts';
import { Refusal } from '../refusal.ts';
import type { MirrorChoice } from '../state/choices.ts';
import type { Preferences } from '../state/preferences.ts';
import type { Environment } from '../outside/environment.ts';
import { type Asking, askJson } from '../outside/http-client.ts';
import { say } from '../texts.ts';

/** Where the makers of models publish them. */
export const HUB = 'https://huggingface.co';

export interface Origin {
  url: string;
  /** A mirror belongs to somebody else, and never gets the user's token. */
  mirror: boolean;
}

const withoutSlash = (address: string) => address.trim().replace(/\/+$/, '');
const isWeb = (address: string) => /^https?:$/.test(URL.canParse(address) ? new URL(address).protocol : '');

/** Another hub in its place, as its own programs have it. One that anybody on the way could change is a mirror. */
function readEndpoint(): { hub: Origin; usual: Origin } {
  const url = withoutSlash(process.env['HF_ENDPOINT'] ?? '');
  const hub = { url: HUB, mirror: false };
  if (!isWeb(url)) return { hub, usual: hub };
  const other = { url, mirror: !url.startsWith('https:') && !isLoopback(url) };
  return { hub: other.mirror ? hub : other, usual: other };
}

/** The only address of the hub that it documents and that asks nobody for a model. */
const WHOAMI = '/api/whoami-v2';
const SILENCE_MS = 5000;

/** Where models come from: the hub itself, or the mirror that the user chose. */
export class HubSource {
  readonly #preferences: Preferences;
  readonly #environment: Environment;
  /** The hub itself: it alone hears the user's token, and vouches for files. */
  readonly hub: Origin;
  readonly #usual: Origin;
  #tested: MirrorState['auto'];

  constructor(preferences: Preferences, environment: Environment) {
    this.#preferences = preferences;
    this.#environment = environment;
    ({ hub: this.hub, usual: this.#usual } = readEndpoint());
  }

  get origin(): Origin {
    const { url } = this.#choice;
    return !url ? this.#usual : url === this.hub.url ? this.hub : { url, mirror: true };
  }

  /** A proxy that was chosen is used for every hub, also for one on this machine. */
  via = (): Pick<Asking, 'proxyFor'> => ({
    proxyFor: (address) => this.#environment[isLoopback(address) ? 'chosenProxyFor' : 'proxyFor'](address),
  });

  whoami = (token: string) =>
    askJson(this.hub.url + WHOAMI, {
      ...this.via(),
      headers: { authorization: `Bearer ${token}` },
      silenceMs: SILENCE_MS,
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
    if (address && !isWeb(address))
      throw new Refusal(422, say('A mirror needs an address that begins with http:// or https://'));
    // It would stand in the settings for all to read.
    if (address && (new URL(address).username || new URL(address).password))
      throw new Refusal(422, say('The address of a mirror cannot hold a user name or a password'));
    await this.#preferences.change({ hub_mirror: { mode, url: address } });
    return this.describe();
  }

  async test() {
    const { url: endpoint } = this.#usual;
    this.#tested = { endpoint, ...(await this.#reach(endpoint)) };
    return this.describe();
  }

  /** Whether the place that downloads come from answers. */
  async reach(): Promise<{ reachable: boolean; mirror: boolean }> {
    const { url, mirror } = this.origin;
    const { reachable } = await this.#reach(url);
    return { reachable, mirror };
  }

  /** Whoever says that nobody is signed in, or knows no such question, is there. */
  async #reach(url: string) {
    try {
      const { status, latencyMs } = await askJson(url + WHOAMI, { ...this.via(), silenceMs: SILENCE_MS });
      return { reachable: status < 500, latency_ms: latencyMs };
    } catch {
      return { reachable: false };
    }
  }

  get #choice(): MirrorChoice {
    return this.#preferences.choices.hub_mirror ?? { mode: 'auto', url: '' };
  }
}
