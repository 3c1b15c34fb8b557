import { unlessAborted } from '#shared/utils/unless-aborted.ts';
import { fileMissingReason } from '#shared/utils/engine-reasons.ts';
import { Refusal } from '../refusal.ts';
import type { Journal } from '../state/journal.ts';
import { createRankedTurns } from '../state/waiting-line.ts';
import { spendOn } from '../state/work-times.ts';
import { phrase, sayPhrase } from '../texts.ts';
import { EngineEnd, EngineProcess } from './engine-process.ts';
import type { Order, Weights } from './program.ts';

const IDLE_MS = 10 * 60_000;
/** An engine that is no longer wanted may still finish within this time, which saves loading the model again. */
const PATIENCE_MS = 500;
/** Nothing that is asked takes so long, unless it hangs. */
const LIMIT_MS = 10 * 60_000;
/** After so many failures in a row nobody need wait for another one, for a while. */
const MOST_FAILURES = 3;
const REST_MS = 10 * 60_000;

/** Why a model can't be used now, for the service and for people. */
export interface Hindrance {
  kind: 'damaged' | 'breakdown' | 'platform';
  text: string;
}

const damaged: Hindrance = { kind: 'damaged', text: fileMissingReason('Settings → Models') };
const breakdown: Hindrance = {
  kind: 'breakdown',
  text: phrase('This engine broke down while it was working. Try again, or choose another one'),
};

/** The request was lost with its process. Another one may go well. */
export class EngineFailure extends Refusal {}

/** A model that stays loaded while it is used. Each request finds a process that works, or fails alone. */
export class KeptModel {
  readonly #program: string;
  readonly #weights: Weights;
  readonly #journal: Journal;
  readonly #inTurn = createRankedTurns();
  #process: EngineProcess | undefined;
  /** Ended because it wasn't wanted any more. */
  readonly #dismissed = new WeakSet<EngineProcess>();
  #working = false;
  /** Whether somebody may need it at any moment, however long nobody has. */
  #isAwaited = () => false;
  #idle: NodeJS.Timeout | undefined;
  #failures = { inARow: 0, at: 0, reason: breakdown };

  constructor(program: string, weights: Weights, journal: Journal) {
    this.#program = program;
    this.#weights = weights;
    this.#journal = journal;
  }

  get isLoaded() {
    return this.#process !== undefined;
  }

  get isIdle() {
    return this.isLoaded && !this.#working;
  }

  /** Why it isn't worth asking now. */
  get whyNot(): Hindrance | undefined {
    const { inARow, at, reason } = this.#failures;
    return inARow >= MOST_FAILURES && Date.now() - at < REST_MS ? reason : undefined;
  }

  load(signal: AbortSignal, isAwaited = this.#isAwaited) {
    this.#isAwaited = isAwaited;
    return this.#whenFree(signal, (loaded) => loaded.loaded);
  }

  ask(order: Order, signal: AbortSignal): Promise<unknown> {
    return this.#whenFree(signal, async (loaded) => {
      const answer = await loaded.ask(order);
      this.#failures.inARow = 0;
      return answer;
    });
  }

  /** For what means nothing to another process than the one that runs. */
  async tell(order: Order) {
    await this.#inTurn(async () => this.#process?.ask(order)).catch(() => {});
  }

  /** An aborted `signal` ends the wait at once, and the process unless it is done in a moment. */
  #whenFree<T>(signal: AbortSignal, work: (loaded: EngineProcess) => Promise<T>): Promise<T> {
    const endWait = spendOn('waiting');
    const done = this.#inTurn(() => {
      endWait();
      return this.#run(signal, work);
    });
    return unlessAborted(done, signal);
  }

  async #run<T>(signal: AbortSignal, work: (loaded: EngineProcess) => Promise<T>): Promise<T> {
    signal.throwIfAborted();
    if (this.whyNot) throw new Refusal(503, sayPhrase(this.whyNot.text));
    const current = (this.#process ??= this.#start());
    const end = () => current.end();
    let limit = setTimeout(end, LIMIT_MS);
    const hurry = () => {
      clearTimeout(limit);
      limit = setTimeout(end, PATIENCE_MS);
    };
    signal.addEventListener('abort', hurry, { once: true });
    clearTimeout(this.#idle);
    this.#working = true;
    let isLoading = true;
    const endLoading = spendOn('loading');
    try {
      await current.loaded.finally(endLoading);
      isLoading = false;
      return await work(current);
    } catch (error) {
      signal.throwIfAborted();
      this.#journal.write(`The engine of ${this.#weights.id} broke down: ${(error as Error).message}`);
      if (this.#dismissed.has(current)) throw new EngineFailure(503, sayPhrase(breakdown.text));
      throw this.#count(isLoading && error instanceof EngineEnd ? error.by : undefined);
    } finally {
      clearTimeout(limit);
      signal.removeEventListener('abort', hurry);
      this.#working = false;
      this.#endWhenIdle();
    }
  }

  #endWhenIdle() {
    this.#idle = setTimeout(() => (this.#isAwaited() ? this.#endWhenIdle() : this.end()), IDLE_MS).unref();
  }

  /** `lostBy`: how it ended before it was loaded. */
  #count(lostBy: EngineEnd['by'] | undefined): Refusal {
    const inARow = this.#failures.inARow + 1;
    // An engine that gives up can't read the files, now or the next time. One that crashes may have had bad luck.
    const isDamaged = lostBy === 'itself' || (lostBy === 'crash' && inARow >= MOST_FAILURES);
    const reason = isDamaged ? damaged : breakdown;
    this.#failures = { inARow: isDamaged ? MOST_FAILURES : inARow, at: Date.now(), reason };
    const text = sayPhrase(reason.text);
    return isDamaged ? new Refusal(503, text) : new EngineFailure(503, text);
  }

  #start() {
    const started = new EngineProcess(this.#program, this.#weights, () => {
      if (this.#process === started) this.#process = undefined;
    });
    return started;
  }

  end() {
    clearTimeout(this.#idle);
    if (this.#process) this.#dismissed.add(this.#process);
    this.#process?.end();
    this.#process = undefined;
  }
}
