/*
 * Turns successive backend statuses into setup events, which the caller has to send. The funnel
 * compares each stage with the one before, so one instance must see the statuses in order. From
 * installing to ready it yields setup_started, then setup_completed, and backend_first_ready if
 * that may be sent and was never recorded.
 */
import type { BackendStage, BackendStatus } from '#shared/wire/backend.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';

const FIRST_READY_KEY = 'ondrelle.setup.backend-first-ready.v1';

export interface SetupEvent {
  name: 'setup_started' | 'setup_failed' | 'setup_completed' | 'backend_first_ready';
  props: Record<string, string>;
}

/** Shows where installations fail: makes events of what becomes of the backend until the first setup is done. */
export class SetupFunnel {
  #stage: BackendStage | undefined;
  #installing = false;
  readonly #reported = new Set<string>();

  observe(status: BackendStatus, setupCompleted: boolean, canSend: boolean): SetupEvent[] {
    const { stage, setupPhase = 'checking', failure } = status;
    const before = this.#stage;
    // Stored before the early return, so the comparison is right on the next call whatever this
    // one returns.
    this.#stage = stage;
    if (setupCompleted) return [];
    const events: SetupEvent[] = [];
    if (stage === 'installing' && before !== 'installing') {
      // Each attempt starts afresh: a code that already failed the last one is reported again,
      // while repeated statuses within one attempt report it once.
      this.#reported.clear();
      this.#installing = true;
      events.push({ name: 'setup_started', props: { stage: setupPhase } });
    }
    if (failure && !this.#reported.has(failure.code)) {
      this.#reported.add(failure.code);
      events.push({ name: 'setup_failed', props: { stage, error_class: failure.code } });
    }
    // A failed or abandoned attempt no longer counts, so a later ready without a new installing
    // stage doesn't pass for a completed setup.
    if (stage === 'setup_required' || failure) this.#installing = false;
    if (stage !== 'ready') return events;
    if (this.#installing) events.push({ name: 'setup_completed', props: {} });
    this.#installing = false;
    // The mark is written only when the event can go out. Otherwise a ready stage seen before
    // consent would use up the single report.
    if (canSend && readStored(FIRST_READY_KEY) === null) {
      writeStored(FIRST_READY_KEY, '1');
      events.push({ name: 'backend_first_ready', props: {} });
    }
    return events;
  }
}
