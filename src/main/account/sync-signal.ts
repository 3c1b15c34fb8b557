import { askBackend } from '#main/backend/ask-backend.ts';
import type { BackendLink } from '#main/backend/backend-link.ts';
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
    const link = this.#link();
    if (link.connection.remote) return;
    askBackend(link, wanted ? syncRoutes.start : syncRoutes.stop, { timeoutMs: PATIENCE_MS }).catch(() => {});
  }
}
