import { isLast, type LegState } from './line.ts';

const stepOf = (state: LegState) => (isLast(state) ? 2 : state.name === 'answered' ? 1 : 0);

/** How it goes with a leg, and who follows that. */
export class LegStates {
  /** Replaced with every change: who begins to watch while news is told has heard it already. */
  #watchers: readonly ((state: LegState) => void)[] = [];
  now: LegState | undefined;

  get over() {
    return this.now !== undefined && isLast(this.now);
  }

  watch(hear: (state: LegState) => void) {
    this.#watchers = [...this.#watchers, hear];
    if (this.now) hear(this.now);
    return () => void (this.#watchers = this.#watchers.filter((other) => other !== hear));
  }

  /** Word of an earlier step may come late, and is no news then. */
  become(state: LegState) {
    if (this.now && stepOf(state) <= stepOf(this.now)) return;
    this.now = state;
    for (const hear of this.#watchers) hear(state);
  }
}
