/** Named like every refusal for want of room, so that whoever asked knows that a later try may work. */
class AgentBusyError extends Error {
  override name = 'AgentRateLimitError';
}

export interface AgentTurn {
  /** Stopped, but still running: whoever comes next waits for its end. */
  leaving: () => void;
  end: () => void;
}

/** The one place for an agent at work, whatever it is for. */
export class AgentSlot {
  #holder: { leaving: boolean; ended: Promise<void> } | undefined;

  /** Taken at once when it is free. Rejects while somebody else is at work. */
  async take(): Promise<AgentTurn> {
    while (this.#holder?.leaving) await this.#holder.ended;
    if (this.#holder) throw new AgentBusyError('An agent is already running');
    let end = () => {};
    const holder = { leaving: false, ended: new Promise<void>((resolve) => (end = resolve)) };
    this.#holder = holder;
    return {
      leaving: () => void (holder.leaving = true),
      end: () => {
        if (this.#holder === holder) this.#holder = undefined;
        end();
      },
    };
  }
}
