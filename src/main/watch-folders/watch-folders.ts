import type { BackendTarget } from '#main/backend/ask-backend.ts';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { DesktopBridgeClient } from '#main/desktop-bridge/client.ts';
import { isLiveWindow } from '#main/life/live-windows.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { WatchEntry, WatchSelection } from '#shared/wire/desktop.ts';
import type { Caller, Off, ShellDialogs } from '#shell/port.ts';

interface Surroundings {
  dialogs: Pick<ShellDialogs, 'open'>;
  backend: BackendTarget;
  /** Starts the desktop bridge, of which each watch has its own. */
  command: readonly [string, ...string[]];
}

const uploadFailure = (options?: ErrorOptions) =>
  new KnownFailure('Watch upload failed', { kind: 'watch_upload' }, options);

/** Lets the page queue what lands in one folder. After the choice it knows that folder by a token alone. */
export class WatchFolders {
  readonly #around: Surroundings;
  #active: { client: DesktopBridgeClient; token: string; off: Off } | undefined;
  #picking = false;
  /** A choice that ends after a stop counts no more. */
  #revision = 0;

  constructor(around: Surroundings) {
    this.#around = around;
  }

  readonly handlers: BridgeHandlers['watch'] = {
    pick: (caller) => this.#pick(caller),
    scan: (_caller, token) => this.#clientOf(token).request<WatchEntry[]>({ method: 'watch_scan', token }),
    enqueue: async (_caller, { token, entry, langs, voiceId, preserveBg }) => {
      const client = this.#clientOf(token);
      const { baseUrl, requestHeaders } = this.#around.backend;
      const upload = client.request<{ status: number }>({
        method: 'watch_enqueue',
        backend_url: plainOrigin(baseUrl),
        authorization: requestHeaders['Authorization'] ?? null,
        token,
        name: entry.name,
        expected_size: entry.size,
        expected_mtime: entry.mtime,
        langs,
        voice_id: voiceId || null,
        preserve_bg: preserveBg,
      });
      const { status } = await upload.catch((error: unknown) => {
        // What became of the program means nothing to whoever waits for a film.
        throw client.closed ? uploadFailure({ cause: error }) : error;
      });
      if (status < 200 || status > 299) throw uploadFailure();
    },
    stop: (_caller, token) => {
      if (this.#active?.token === token) this.stop();
    },
  };

  stop(): void {
    this.#revision++;
    this.#active?.client.close();
    this.#active?.off();
    this.#active = undefined;
  }

  async #pick({ window }: Caller): Promise<WatchSelection | null> {
    if (this.#picking || this.#active) return null;
    this.#picking = true;
    const revision = this.#revision;
    const off = this.#stopWithPage(window);
    const late = () => revision !== this.#revision || !isLiveWindow(window);
    let client: DesktopBridgeClient | undefined;
    try {
      const path = await this.#around.dialogs.open(window, { pick: 'directory' });
      if (path === null || late()) return null;
      client = new DesktopBridgeClient({ command: this.#around.command });
      const selection = await client.request<WatchSelection>({ method: 'watch_register', path });
      if (late()) return null;
      this.#active = { client, token: selection.token, off };
      return selection;
    } catch (error) {
      // Such as that the desktop has no dialogs, and what to do about it.
      if (error instanceof KnownFailure) throw error;
      throw new KnownFailure('Watch folder could not start', { kind: 'watch_start' }, { cause: error });
    } finally {
      this.#picking = false;
      if (!this.#active) {
        client?.close();
        off();
      }
    }
  }

  /** The page that asked is the only one that knows the token. */
  #stopWithPage(window: Caller['window']): Off {
    const { page } = window;
    const stop = () => this.stop();
    const offs = [
      // Not when it sets out: it may be refused, and the page then stays.
      page.onNavigated(stop),
      page.onGone(stop),
      window.onClosed(stop),
    ];
    return () => {
      for (const off of offs) off();
    };
  }

  #clientOf(token: string): DesktopBridgeClient {
    if (this.#active?.token !== token) throw new Error('Watch folder is not authorized');
    return this.#active.client;
  }
}

/** The upload goes to a path of its own: an address with more to it is no backend's. */
function plainOrigin(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const plain =
    url && ['http:', 'https:'].includes(url.protocol) && url.pathname === '/' && url.href === `${url.origin}/`;
  if (!plain) throw new Error('Backend unavailable');
  return url.origin;
}
