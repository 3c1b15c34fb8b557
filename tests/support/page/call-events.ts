/*
 * Replaces the global `EventSource` with a class that connects to nothing, so that a test plays
 * the server's part. `listenToCalls` has to run before the page opens its stream; `newestEvents`
 * then gives the instance to drive. The methods that change `readyState` and dispatch do so in
 * that order, so a listener already sees the new state.
 */
import { vi } from 'vitest';
import type { CallEvent, CallRecord } from '#shared/wire/calls.ts';

/** Stands in for the browser's reader of a call's events. */
export class CallEvents extends EventTarget {
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static readonly CLOSED = 2;
  static opened: CallEvents[] = [];
  readonly url: string;
  readyState = CallEvents.CONNECTING;

  constructor(url: string) {
    super();
    this.url = url;
    CallEvents.opened.push(this);
  }
  close() {
    this.readyState = CallEvents.CLOSED;
  }
  open() {
    this.readyState = CallEvents.OPEN;
    this.dispatchEvent(new Event('open'));
  }
  tell(event: Partial<CallEvent>) {
    // The event's `type` becomes the name under which listeners get it; without one it arrives as
    // `message`.
    this.dispatchEvent(new MessageEvent(event.type ?? 'message', { data: JSON.stringify(event) }));
  }
  /** The connection breaks, and the browser opens it again by itself. */
  cut() {
    this.readyState = CallEvents.CONNECTING;
    this.dispatchEvent(new Event('error'));
  }
  /** The backend refuses: the browser gives up. */
  refuse() {
    // Both failures dispatch `error`; only `readyState` tells this one from `cut`.
    this.readyState = CallEvents.CLOSED;
    this.dispatchEvent(new Event('error'));
  }
}

export function listenToCalls(): void {
  CallEvents.opened = [];
  vi.stubGlobal('EventSource', CallEvents);
}

export const newestEvents = (): CallEvents => CallEvents.opened.at(-1)!;

/**
 * By default a call that was created 20 seconds ago and has run for 10; times are in seconds, not
 * milliseconds.
 */
export const callRecord = (fields: Partial<CallRecord> = {}): CallRecord => ({
  id: 'call',
  status: 'in_progress',
  direction: 'outbound',
  to_masked: '+44 •• •••• •142',
  brief: 'Book a table for two on Friday at 7 pm.',
  profile_id: 'Mara',
  max_minutes: 5,
  created_at: Date.now() / 1000 - 20,
  started_at: Date.now() / 1000 - 10,
  ended_at: null,
  duration_s: null,
  outcome: null,
  summary: null,
  takeover: false,
  transcript: [],
  ...fields,
});
