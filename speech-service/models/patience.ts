import { setTimeout as wait } from 'node:timers/promises';
import { DownloadFailure, explain, isLocal } from './download-failure.ts';

interface Limits {
  tries: number;
  /** How long nothing may come at all. */
  seconds: number;
  /** How long one server may be silent. */
  silenceMs: number;
}

/** After a press on a button one soon learns that nobody answers. */
const FIRST: Limits = { tries: 4, seconds: 20, silenceMs: 10_000 };
/** A download that runs outlasts half a minute without a line. */
const RUNNING: Limits = { tries: 8, seconds: 60, silenceMs: 20_000 };
const FIRST_PAUSE_MS = 250;

/** How patient a download is with its servers: more so once something has come. */
export class Patience {
  #limits = FIRST;

  get silenceMs() {
    return this.#limits.silenceMs;
  }

  /** A line that breaks is taken up again; only one that brings nothing any more is given up. */
  async try<T>(signal: AbortSignal, work: (progress: () => void) => Promise<T>): Promise<T> {
    let failures = 0;
    let since = performance.now();
    const progress = () => {
      this.#limits = RUNNING;
      failures = 0;
      since = performance.now();
    };
    for (;;) {
      try {
        return await work(progress);
      } catch (error) {
        signal.throwIfAborted();
        const { tries, seconds } = this.#limits;
        const over = ++failures >= tries || performance.now() - since > seconds * 1000;
        if (error instanceof DownloadFailure || isLocal(error) || over) throw explain(error);
        await wait(FIRST_PAUSE_MS * 2 ** (failures - 1), undefined, { signal });
      }
    }
  }
}
