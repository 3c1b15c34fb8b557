import type { BackendActivity } from '#shared/wire/health.ts';
import type { BackendStage } from '#shared/wire/backend.ts';

const POLL_MS = 15_000;
const DEFAULT_IDLE_S = 600;
/** Somebody waits for the backend to come. */
const ON_ITS_WAY: readonly BackendStage[] = ['attaching', 'starting', 'installing'];
/** A backend that lives, and may be too busy to tell what it does. */
const ALIVE: readonly BackendStage[] = ['ready', 'unresponsive'];

export function idleShutdownMs(setting = process.env['ONDRELLE_IDLE_SHUTDOWN_S']): number {
  const seconds = Number(setting);
  return (Number.isFinite(seconds) && seconds > 0 ? seconds : DEFAULT_IDLE_S) * 1000;
}

export interface IdleShutdownOptions {
  idleMs: number;
  windowOpen: () => boolean;
  stage: () => BackendStage;
  activity: () => Promise<BackendActivity | undefined>;
  /** Runs once. */
  onIdle: () => void;
  now?: () => number;
}

/** Ends an application without a window once nothing has used it for a while. */
export class IdleShutdown {
  readonly #options: IdleShutdownOptions;
  readonly #now: () => number;
  #lastUse: number;
  #timer: NodeJS.Timeout | undefined;
  #fired = false;

  constructor(options: IdleShutdownOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
    this.#lastUse = this.#now();
  }

  start(): void {
    this.#timer ??= setInterval(() => void this.tick(), POLL_MS).unref();
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  touch(): void {
    this.#lastUse = this.#now();
  }

  /** Decides once; true when the time has come. */
  async tick(): Promise<boolean> {
    if (this.#fired) return true;
    const { idleMs, windowOpen, stage, activity, onIdle } = this.#options;
    const used = () => {
      this.touch();
      return false;
    };
    if (windowOpen() || ON_ITS_WAY.includes(stage())) return used();
    const known = await activity();
    if (windowOpen()) return used();
    if (known ? known.inflight > 0 || known.busy.length > 0 : ALIVE.includes(stage())) return used();
    const idle = Math.min(this.#now() - this.#lastUse, (known?.idle_seconds ?? Number.POSITIVE_INFINITY) * 1000);
    if (idle < idleMs) return false;
    this.#fired = true;
    this.stop();
    onIdle();
    return true;
  }
}
