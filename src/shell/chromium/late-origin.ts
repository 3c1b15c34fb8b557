import type { Socket } from 'node:net';
import { lateModule } from '../late-modules.ts';
import { openOrigin, type Origin } from './origin.ts';
import type { OriginServer } from './origin-server.ts';

const originServer = lateModule(() => import('./origin-server.ts'));

/** The page's own origin. The browser takes long enough to come up for its server to be read meanwhile. */
export class LateOrigin {
  readonly #create: (Server: typeof OriginServer, origin: Origin) => OriginServer;
  #origin: Promise<Origin> | undefined;
  #server: Promise<OriginServer> | undefined;

  constructor(create: (Server: typeof OriginServer, origin: Origin) => OriginServer) {
    this.#create = create;
  }

  open(): Promise<Origin> {
    return (this.#origin ??= openOrigin((socket) => void this.#connect(socket)));
  }

  serve(): Promise<OriginServer> {
    this.#server ??= this.#readServer().catch((error: unknown) => {
      this.#server = undefined;
      throw error;
    });
    return this.#server;
  }

  async #readServer(): Promise<OriginServer> {
    const [{ OriginServer }, origin] = await Promise.all([originServer(), this.open()]);
    return this.#create(OriginServer, origin);
  }

  async #connect(socket: Socket): Promise<void> {
    // Any program of this machine can reach the port, and be gone before there is a server.
    socket.on('error', () => {});
    try {
      (await this.serve()).accept(socket);
    } catch {
      socket.destroy();
    }
  }
}
