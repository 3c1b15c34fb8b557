import { DEFAULT_BACKEND_PORT } from '#shared/config/app-config.ts';
import type { BackendConnection } from '#shared/wire/backend.ts';
import { canonical, samePath } from '#main/files/paths.ts';
import { APP_ORIGIN } from '#shared/utils/app-origin.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { askBackend, bearer, type BackendTarget } from './ask-backend.ts';
import { probeHealth, type Probe } from './health-probe.ts';
import { heldByAnotherUser } from './port-holder.ts';

const CREDENTIAL_CHECK_MS = 5000;
const NOTICE_MS = 1000;

export interface RemoteSession {
  token: string;
  /** Seconds since the epoch. */
  expiresAt: number;
}

/** The port for the local backend: the user's choice, when it is one. */
export function configuredPort(setting: string | undefined): number {
  const port = setting?.trim() ? Number(setting) : Number.NaN;
  return Number.isInteger(port) && port >= 1 && port <= 65535 ? port : DEFAULT_BACKEND_PORT;
}

/** Where the backend answers, and what the host shows it. Every request of the host's own goes through here. */
export class BackendLink implements BackendTarget {
  /** Of the local backend, also while a remote one is in use. */
  port: number;
  remoteUrl: string | null;
  remoteSession: RemoteSession | null = null;
  /** What the local backend said of it when it was last well. */
  unattendedWork = false;
  readonly #probeMs: number;
  readonly #dataFolder: (() => string) | undefined;
  /** Whose holder was found to be this user's, for as long as it answers. */
  #ownPort: number | undefined;

  /** `dataFolder`: a built-in service that keeps another one belongs to another instance of the application. */
  constructor(port: number, remoteUrl: string | null, probeMs: number, dataFolder?: () => string) {
    this.port = port;
    this.remoteUrl = remoteUrl;
    this.#probeMs = probeMs;
    this.#dataFolder = dataFolder;
  }

  get baseUrl(): string {
    return this.remoteUrl ?? localUrl(this.port);
  }

  activeSession(): RemoteSession | null {
    if (this.remoteSession && this.remoteSession.expiresAt <= Date.now() / 1000) this.remoteSession = null;
    return this.remoteSession;
  }

  get requestHeaders(): Record<string, string> {
    const session = this.activeSession();
    return {
      'X-Ondrelle-Desktop-Origin': APP_ORIGIN,
      ...(session && bearer(session)),
    };
  }

  get connection(): BackendConnection {
    return { remote: this.remoteUrl !== null, url: this.baseUrl, authenticated: this.activeSession() !== null };
  }

  /**
   * Another person's backend on this computer counts as any other program: it would take this user's recordings. So does
   * that of another instance: the work would end up in its library.
   */
  async probe(port = this.port): Promise<Probe> {
    const remote = this.remoteUrl !== null;
    const asked = { baseUrl: this.remoteUrl ?? localUrl(port), requestHeaders: this.requestHeaders };
    const found = await probeHealth(asked, { remote, timeoutMs: this.#probeMs });
    if (remote) return found;
    const knownAsOwn = this.#ownPort === port;
    this.#ownPort = undefined;
    if (!found.marked) return found;
    if (!knownAsOwn && (await heldByAnotherUser(port))) return { outcome: 'refused', marked: false };
    if (found.outcome !== 'ok') return found;
    try {
      if (!knownAsOwn && (await this.#servesAnother(asked))) return { outcome: 'refused', marked: false };
    } catch {
      return { outcome: 'timeout', marked: true };
    }
    this.#ownPort = port;
    this.unattendedWork = found.unattendedWork ?? false;
    return found;
  }

  async #servesAnother(asked: BackendTarget): Promise<boolean> {
    const expected = this.#dataFolder?.();
    if (expected === undefined) return false;
    const { built_in: builtIn, data_dir: folder } = (
      await askBackend(asked, systemRoutes.info, { timeoutMs: this.#probeMs })
    ).fields;
    if (builtIn !== true || typeof folder !== 'string' || samePath(folder, expected)) return false;
    const real = await canonical(folder);
    return real === null || real !== (await canonical(expected));
  }

  /** `/health` needs no session, so only a request that does tells whether a remote backend accepts this application. */
  async credentials(): Promise<'valid' | 'rejected' | 'inconclusive'> {
    if (this.remoteUrl === null) return 'valid';
    try {
      const { status, ok } = await askBackend(this, systemRoutes.info, {
        timeoutMs: CREDENTIAL_CHECK_MS,
        redirects: 'follow',
      });
      if (status === 401 || status === 403) return 'rejected';
      return ok ? 'valid' : 'inconclusive';
    } catch {
      return 'inconclusive';
    }
  }

  /** Tells the backend that the end that follows is meant. */
  async announceShutdown(): Promise<void> {
    await askBackend(this, systemRoutes.announceShutdown, { timeoutMs: NOTICE_MS }).catch(() => {});
  }
}

const localUrl = (port: number) => `http://127.0.0.1:${port}`;
