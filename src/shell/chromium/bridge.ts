/*
 * Carries calls from pages to the functions registered for a channel, and their results back. An
 * incoming letter is unpacked by `#read`, which fetches its binary parts from the shared parcels
 * by id; `write` does the reverse for results. A call through `invoke` goes to the channel's one
 * handler and comes back as an answer or a failure, while `send` reaches any number of listeners
 * and returns nothing.
 */
import { reasonOf } from '#shared/utils/known-failure.ts';
import { pack, unpack } from '#shared/utils/packed-values.ts';
import type { Caller, Off, ShellBridge } from '../port.ts';
import type { Letter, ToPage } from '#shared/utils/bridge-messages.ts';
import type { Parcels } from './parcels.ts';

type Handler = Parameters<ShellBridge['handle']>[1];

/** The host's end of the calls that pages make. */
export class Bridge implements ShellBridge {
  readonly #parcels: Parcels;
  readonly #handlers = new Map<string, Handler>();
  readonly #listeners = new Map<string, Set<{ call: Handler }>>();

  constructor(parcels: Parcels) {
    this.#parcels = parcels;
  }

  handle(channel: string, handler: Handler): Off {
    if (this.#handlers.has(channel)) throw new Error(`Two handlers for the bridge channel ${channel}`);
    this.#handlers.set(channel, handler);
    return () => void this.#handlers.delete(channel);
  }

  on(channel: string, call: Handler): Off {
    // A new object for each registration: the same function may be added twice, and each `Off`
    // then removes only its own entry.
    const entry = { call };
    const all = this.#listeners.get(channel) ?? new Set();
    this.#listeners.set(channel, all.add(entry));
    return () => void all.delete(entry);
  }

  async invoke(caller: Caller, call: number, channel: string, letter: Letter): Promise<ToPage> {
    try {
      const handler = this.#handlers.get(channel);
      if (!handler) throw new Error(`Nothing answers ${channel}`);
      const result = await handler(caller, ...this.#read(letter));
      // Packing happens inside the try as well, so a result that can't be packed also reaches the
      // page as a failure.
      return { kind: 'answer', call, ...this.write(result) };
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      return { kind: 'failure', call, message, reason: reasonOf(error) };
    }
  }

  /** Nobody waits for an answer, so what goes wrong is only logged. */
  send(caller: Caller, channel: string, letter: Letter): void {
    try {
      const args = this.#read(letter);
      for (const { call } of this.#listeners.get(channel) ?? []) call(caller, ...args);
    } catch (error) {
      console.warn(`[bridge] ${channel} refused`, error);
    }
  }

  write(value: unknown): Letter {
    const { json, bytes } = pack(value);
    return { values: json, parcels: bytes.map((part) => this.#parcels.put(part)) };
  }

  #read({ values, parcels }: Letter): unknown[] {
    const bytes = parcels.map((id) => {
      const part = this.#parcels.take(id);
      // One missing part stops the whole call before its handler runs.
      if (!part) throw new Error('The data of this call never arrived');
      return part;
    });
    return unpack({ json: values, bytes }) as unknown[];
  }
}
