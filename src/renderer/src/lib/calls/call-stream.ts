import { EVENT_TYPES, parseCallEvent, type CallEvent } from './call-event.ts';
import { callEventsUrl } from './calls-api.ts';

/**
 * `connecting` for the first time, `reconnecting` after a break; `closed` once it has failed so often that a person
 * should know, while it is still being tried, or for good after the call's end.
 */
export type CallStreamState = 'idle' | 'connecting' | 'open' | 'reconnecting' | 'closed';

const MAX_RETRIES = 8;
const reconnectDelay = (attempt: number) => Math.min(10_000, 1000 * 2 ** (attempt - 1));

interface CallFollower {
  onState: (state: CallStreamState) => void;
  onEvent: (event: CallEvent) => void;
  /** Events may have been missed: the call's record has to be read. */
  onResync: () => void;
}

/** Follows a call's events until its end, however often the stream breaks. Returns the way to stop. */
export function followCall(callId: string, { onState, onEvent, onResync }: CallFollower): () => void {
  let source: EventSource | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let attempts = 0;
  let finished = false;

  function stop() {
    finished = true;
    clearTimeout(timer);
    source?.close();
  }

  const tellBroken = () => onState(attempts > MAX_RETRIES ? 'closed' : 'reconnecting');

  function open() {
    const opened = new EventSource(callEventsUrl(callId));
    source = opened;
    const current = () => !finished && source === opened;
    const hear = (message: MessageEvent<string>) => {
      const event = current() && parseCallEvent(message.data, message.type);
      if (!event) return;
      onEvent(event);
      if (event.type !== 'ended') return;
      stop();
      onState('closed');
    };
    for (const name of ['message', ...EVENT_TYPES]) opened.addEventListener(name, hear);
    opened.addEventListener('open', () => {
      if (!current()) return;
      attempts = 0;
      onState('open');
      // Also the first time: something may have been said since the record was read.
      onResync();
    });
    opened.addEventListener('error', () => {
      if (!current()) return;
      // After a break the browser opens it again by itself, but not after a refusal.
      if (opened.readyState !== EventSource.CLOSED) return tellBroken();
      opened.close();
      attempts += 1;
      tellBroken();
      if (attempts > MAX_RETRIES) onResync();
      timer = setTimeout(open, reconnectDelay(attempts));
    });
  }

  onState('connecting');
  open();
  return stop;
}
