import { randomUUID } from 'node:crypto';
import { orAfter } from '#node/time-limit.ts';
import type { AgentCall } from '#shared/wire/agents.ts';
import type { NewCallRequest } from '#shared/wire/calls.ts';

/** Agents give a request up after two minutes: nobody is to agree to a call that none of them waits for. */
const PATIENCE_MS = 100_000;

/** Asks the person before an agent phones anybody in their name. */
export class CallAgreement {
  /** Gives whether there is anybody to ask. Without a call the question goes. */
  readonly #show: (call: AgentCall | null) => boolean;
  #asked: { call: AgentCall; answer: (agreed: boolean) => void } | undefined;

  constructor(show: (call: AgentCall | null) => boolean) {
    this.#show = show;
  }

  get call(): AgentCall | null {
    return this.#asked?.call ?? null;
  }

  /** No answer means no. */
  ask = async (order: NewCallRequest, gone: AbortSignal): Promise<boolean> => {
    // A second question would take the answer to the first.
    if (this.#asked || gone.aborted) return false;
    const call = { ...order, id: randomUUID() };
    const agreed = await new Promise<boolean>((answer) => {
      this.#asked = { call, answer };
      const over = orAfter(PATIENCE_MS, gone);
      over.addEventListener('abort', () => answer(false));
      if (!this.#show(call)) answer(false);
    });
    this.#asked = undefined;
    this.#show(null);
    return agreed;
  };

  answer(id: string, agreed: boolean) {
    if (this.#asked?.call.id === id) this.#asked.answer(agreed);
  }
}
