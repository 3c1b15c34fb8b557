import * as sessionRoutes from '#shared/wire/routes/sessions.ts';
import { askBackend, bearer } from './ask-backend.ts';
import type { BackendConnection, RemoteProbe } from '#shared/wire/backend.ts';
import {
  isAddressOf,
  probeRemoteBackend,
  publicProbe,
  type FoundRemote,
  type RemoteBackendFile,
} from './remote-backend.ts';
import type { BackendSupervisor } from './supervisor.ts';

const SESSION_END_MS = 1500;

/** Switches between the local backend and one on another computer. */
export class RemoteConnection {
  readonly #supervisor: BackendSupervisor;
  readonly #saved: RemoteBackendFile;
  /** The last good test: the page forgets the key after it, so that using the same address needs no key again. */
  #tested: FoundRemote | null = null;

  constructor(supervisor: BackendSupervisor, saved: RemoteBackendFile) {
    this.#supervisor = supervisor;
    this.#saved = saved;
  }

  async testRemote(url: string, apiKey: string): Promise<RemoteProbe> {
    const found = await probeRemoteBackend(url, apiKey);
    this.#tested = found.ok ? found : null;
    return publicProbe(found);
  }

  async useRemote(url: string, apiKey: string): Promise<RemoteProbe> {
    const tested = !apiKey.trim() && this.#tested && isAddressOf(this.#tested.target, url) && this.#tested;
    const found = tested ? { ...tested, detail: '' } : await probeRemoteBackend(url, apiKey);
    if (!found.ok) return found;
    await this.#switchTo(found.target, found.session);
    return publicProbe(found);
  }

  async useLocal(): Promise<BackendConnection> {
    const { link } = this.#supervisor;
    const session = link.remoteUrl === null ? null : link.activeSession();
    const { baseUrl } = link;
    await this.#switchTo(null, null);
    if (session) {
      // Not worth waiting for: a session that is not ended lapses by itself.
      askBackend({ baseUrl, requestHeaders: bearer(session) }, sessionRoutes.close, {
        timeoutMs: SESSION_END_MS,
      }).catch(() => {});
    }
    return link.connection;
  }

  /** Saved first: a full disk leaves the connection as it is. */
  async #switchTo(url: string | null, session: FoundRemote['session']): Promise<void> {
    const supervisor = this.#supervisor;
    await this.#saved.write({ url });
    this.#tested = null;
    await supervisor.hold(async (backend) => {
      await backend.stop();
      supervisor.link.remoteUrl = url;
      supervisor.link.remoteSession = session;
    });
  }
}
