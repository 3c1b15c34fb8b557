import type { Off, Preventable } from './port.ts';

/** Listeners of one event, called in the order in which they came. */
export class Listeners<Payload extends unknown[]> {
  readonly #listeners = new Set<{ call: (...payload: Payload) => void }>();

  add(call: (...payload: Payload) => void): Off {
    const entry = { call };
    this.#listeners.add(entry);
    return () => this.#listeners.delete(entry);
  }

  get size(): number {
    return this.#listeners.size;
  }

  emit(...payload: Payload): void {
    // A listener added meanwhile hears of the next event, not of this one.
    const present = [...this.#listeners];
    for (const { call } of present) call(...payload);
  }
}

/** True when a listener held the event back. */
export function heldBack<Event extends object>(
  listeners: Listeners<[Event & Preventable]>,
  event: Event = {} as Event,
): boolean {
  let prevented = false;
  listeners.emit({ ...event, preventDefault: () => void (prevented = true) });
  return prevented;
}
