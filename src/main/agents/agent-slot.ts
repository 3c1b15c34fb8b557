import { KnownFailure } from '#shared/utils/known-failure.ts';

/** Named like every refusal for want of room, so that whoever asked knows that a later try may work. */
class AgentBusyError extends KnownFailure {
  override name = 'AgentRateLimitError';
}

export interface AgentTurn {
  /** The one before has gone: the turn begins. */
  readonly free: Promise<unknown>;
  /** Stopped, but perhaps still running: whoever comes next waits for its end. */
  leaving: () => void;
  end: () => void;
}

/** The one place for an agent at work, whatever it is for. */
export class AgentSlot {
  #last: { leaving: boolean; gone: Promise<unknown> } = { leaving: true, gone: Promise.resolve() };

  /** Nobody is at work any more. */
  get free(): Promise<unknown> {
    return this.#last.gone;
  }

  /** Throws while somebody is at work, or waits to begin. */
  take(): AgentTurn {
    const before = this.#last;
    if (!before.leaving) throw new AgentBusyError('An agent is already running', { kind: 'agent_busy' });
    let resolve = () => {};
    const ended = new Promise<void>((settle) => (resolve = settle));
    const turn = { leaving: false, gone: Promise.all([before.gone, ended]) };
    this.#last = turn;
    const leaving = () => void (turn.leaving = true);
    return {
      free: before.gone,
      leaving,
      end() {
        leaving();
        resolve();
      },
    };
  }
}
