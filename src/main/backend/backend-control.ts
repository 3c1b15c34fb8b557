/** The backend in one pair of hands. */
export interface HeldBackend {
  readonly start: () => Promise<void>;
  readonly stop: () => Promise<void>;
}

/** Decides who may start and stop the backend: everybody, or for a while only the one who holds it. */
export class BackendControl {
  readonly #backend: HeldBackend;
  #hold: { ended: Promise<void>; startAfterwards: boolean } | undefined;

  constructor(backend: HeldBackend) {
    this.#backend = backend;
  }

  /** While somebody holds the backend, it starts when they let go. */
  async start(): Promise<void> {
    if (!this.#hold) return await this.#backend.start();
    this.#hold.startAfterwards = true;
    await this.#hold.ended;
  }

  /** A backend that the work leaves stopped is started afterwards. */
  async hold<Result>(work: (backend: HeldBackend) => Promise<Result>): Promise<Result> {
    while (this.#hold) await this.#hold.ended;
    let letGo = () => {};
    const hold = { ended: new Promise<void>((resolve) => (letGo = resolve)), startAfterwards: false };
    this.#hold = hold;
    try {
      return await work({
        start: () => {
          hold.startAfterwards = false;
          return this.#backend.start();
        },
        stop: () => {
          hold.startAfterwards = true;
          return this.#backend.stop();
        },
      });
    } finally {
      this.#hold = undefined;
      if (hold.startAfterwards) await this.#backend.start();
      letGo();
    }
  }
}
