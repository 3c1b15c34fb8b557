import { AccountRequestError } from './account-api.ts';

const FIRST_CHECK_DELAY_MS = 5000;
const MIN_INTERVAL_S = 60;
const MAX_INTERVAL_S = 21_600;
const PLATFORMS: Readonly<Record<string, string>> = { darwin: 'macos', win32: 'windows', linux: 'linux' };

const clampInterval = (seconds: number): number =>
  Math.min(MAX_INTERVAL_S, Math.max(MIN_INTERVAL_S, Math.round(seconds)));

export interface AppCheckOptions {
  /** Somebody is signed in, and wants to be. */
  active: () => boolean;
  /** Gives the seconds until the next check, when the cloud names them. */
  send: (platform: string) => Promise<number | null>;
  platform?: NodeJS.Platform;
}

/** Tells the cloud now and then which version a signed-in person uses. Nothing depends on its answers. */
export class AppCheck {
  readonly #options: AppCheckOptions;
  readonly #platform: string | undefined;
  #intervalS = 300;
  #timer: NodeJS.Timeout | undefined;
  /** What began under an older number has been cancelled. */
  #epoch = 0;
  #running = false;
  #stopped = false;

  constructor(options: AppCheckOptions) {
    this.#options = options;
    this.#platform = PLATFORMS[options.platform ?? process.platform];
  }

  /** Starts or ends the checks, as the account now asks for. */
  reconcile(): void {
    if (this.#stopped || !this.#platform) return;
    const active = this.#options.active();
    if (!active) this.#cancel();
    else if (!this.#running) {
      this.#running = true;
      this.#schedule(FIRST_CHECK_DELAY_MS);
    }
  }

  stop(): void {
    this.#stopped = true;
    this.#cancel();
  }

  #cancel(): void {
    this.#epoch++;
    this.#running = false;
    clearTimeout(this.#timer);
  }

  #schedule(ms: number): void {
    this.#timer = setTimeout(() => void this.#check(), ms).unref();
  }

  async #check(): Promise<void> {
    const epoch = this.#epoch;
    if (!this.#options.active()) return this.#cancel();
    let next: number | undefined;
    try {
      const seconds = await this.#options.send(this.#platform!);
      if (seconds !== null) this.#intervalS = clampInterval(seconds);
    } catch (error) {
      // This cloud doesn't want to know.
      if (error instanceof AccountRequestError && error.status === 404) next = MAX_INTERVAL_S;
    }
    if (epoch !== this.#epoch) return;
    if (!this.#options.active()) return this.#cancel();
    this.#schedule((next ?? this.#intervalS) * 1000);
  }
}
