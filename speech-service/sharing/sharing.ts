import { existsSync } from 'node:fs';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createTurns } from '#shared/utils/in-turn.ts';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import type { ShareCheck, ShareState } from '#shared/wire/sharing.ts';
import type { Environment } from '../outside/environment.ts';
import { Refusal } from '../refusal.ts';
import { plainWords, say } from '../texts.ts';
import type { Guests } from './guest-server.ts';
import { Pass } from './pass.ts';

const EVERYWHERE = '0.0.0.0';
const USUAL_PORT = 3904;
/** So many ports are tried when the one that was asked for belongs to another program. */
const PORTS = 16;
const ANSWERS_WITHIN_MS = 2000;

interface Open {
  port: number;
  pass: Pass;
  close: () => void;
}

export interface GuestServer {
  server: Server;
  reviewRights: () => void;
  close: () => void;
}

interface SharingOptions {
  /** Of the page's files. */
  pageFolder: string | undefined;
  environment: Environment;
  addresses: () => string[];
  /** Sharing has begun or ended, here or through a private network. */
  changed: () => void;
}

/** The studio in the browsers of other devices, while the owner of this computer wants that. */
export class Sharing {
  readonly #options: SharingOptions;
  readonly #inTurn = createTurns();
  #open: Open | undefined;
  /** This one and that for the private network. */
  readonly #servers = new Set<GuestServer>();
  /** The server knows the routes and puts the real thing here. */
  serve: (pageFolder: string, guests: Guests) => GuestServer = () => {
    throw new Error('The backend is still starting');
  };

  constructor(options: SharingOptions) {
    this.#options = options;
  }

  get changed() {
    return this.#options.changed;
  }

  get portBase() {
    return Number(this.#options.environment.get('KESTRANE_SHARE_PORT')) || USUAL_PORT;
  }

  get state(): ShareState {
    const open = this.#open;
    return {
      enabled: open !== undefined,
      share_port: open?.port ?? null,
      pin: open?.pass.pin ?? null,
      lan_addresses: open ? this.#options.addresses() : [],
    };
  }

  enable = () =>
    this.#inTurn(async () => {
      if (!this.#open) {
        this.#open = await this.listen(EVERYWHERE, this.portBase, []);
        this.changed();
      }
      return this.state;
    });

  disable = () =>
    this.#inTurn(async () => {
      if (!this.#open) return;
      this.#open.close();
      this.#open = undefined;
      this.changed();
    });

  /** For whoever changes what guests may do: it counts at once, also for what they are doing. */
  reviewRights() {
    for (const guests of this.#servers) guests.reviewRights();
  }

  /** Whether the studio really answers at each address. */
  async check(): Promise<ShareCheck> {
    const open = this.#open;
    if (!open) return { enabled: false, bind_host: EVERYWHERE, share_port: this.portBase, addresses: [] };
    const addresses = this.#options.addresses().map(async (address) => ({
      address,
      listening: await answers(address, open.port),
    }));
    return { enabled: true, bind_host: EVERYWHERE, share_port: open.port, addresses: await Promise.all(addresses) };
  }

  /** Opens a way in of its own. `firstPort` 0 takes any. */
  async listen(host: string, firstPort: number, names: readonly string[]): Promise<Open> {
    const { pageFolder } = this.#options;
    if (!pageFolder || !existsSync(join(pageFolder, 'index.html')))
      throw new Refusal(409, say('This speech backend was started without the studio, so it has nothing to share'));
    const pass = new Pass();
    const guests = this.serve(pageFolder, { pass, names });
    const { server } = guests;
    const close = () => {
      this.#servers.delete(guests);
      guests.close();
    };
    for (let port = firstPort; ; port++) {
      const fault = await listening(server, host, port);
      if (!fault) {
        this.#servers.add(guests);
        return { port: (server.address() as AddressInfo).port, pass, close };
      }
      if (port - firstPort < PORTS && port < 65535 && ['EADDRINUSE', 'EACCES'].includes(fault.code ?? '')) continue;
      throw new Refusal(
        409,
        say('Port {{port}} can’t be used: {{reason}}', { port: firstPort, reason: plainWords(fault) }),
      );
    }
  }
}

const listening = (server: Server, host: string, port: number) =>
  new Promise<NodeJS.ErrnoException | undefined>((resolve) => {
    const fail = (error: Error) => resolve(error);
    server.once('error', fail).listen(port, host, () => {
      server.off('error', fail);
      resolve(undefined);
    });
  });

async function answers(address: string, port: number) {
  try {
    const { headers } = await fetch(`http://${address}:${port}/`, {
      method: 'HEAD',
      signal: AbortSignal.timeout(ANSWERS_WITHIN_MS),
    });
    return headers.has(BACKEND_MARKER);
  } catch {
    return false;
  }
}
