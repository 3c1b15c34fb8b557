import { backendPath, type BackendLink } from '#main/backend/backend-link.ts';
import { requestText } from '#main/network/http-client.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as syncRoutes from '#shared/wire/routes/cloud-sync.ts';

const PATIENCE_MS = 5000;

/** Tells the local speech backend whenever syncing becomes possible, or stops being so. */
export class SyncSignal {
  readonly #wanted: () => boolean;
  readonly #link: () => BackendLink;
  /** A backend that starts asks by itself. */
  #told: boolean;

  constructor(wanted: () => boolean, link: () => BackendLink) {
    this.#wanted = wanted;
    this.#link = link;
    this.#told = wanted();
  }

  reconcile(): void {
    const wanted = this.#wanted();
    if (wanted === this.#told) return;
    this.#told = wanted;
    const { connection, baseUrl, requestHeaders } = this.#link();
    if (connection.remote) return;
    requestText(backendPath(baseUrl, addressOf(wanted ? syncRoutes.start : syncRoutes.stop)), {
      method: 'POST',
      headers: requestHeaders,
      redirects: 'refuse',
      timeoutMs: PATIENCE_MS,
      maxBytes: 0,
    }).catch(() => {});
  }
}
