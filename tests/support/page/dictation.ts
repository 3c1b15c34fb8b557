/*
 * Puts a double in place of `WebSocket` and answers the two requests about dictation, so a test
 * can play the speech backend. `answerDictation` comes first; each socket the page then opens
 * lists itself in `opened`, keeps what it is sent in `heard`, and passes on messages through
 * `tell`.
 */
import { expect, vi } from 'vitest';
import { answerRequests } from './requests.ts';

/** Stands in for the speech backend's end of the live socket. */
export class Stenographer extends EventTarget {
  static readonly OPEN = 1;
  static opened: Stenographer[] = [];
  static refuses = false;
  readonly url: string;
  readonly heard: (ArrayBuffer | string)[] = [];
  bufferedAmount = 0;
  closed = false;
  onopen?: () => void;
  onmessage?: ((event: { data: string }) => void) | null;
  onerror?: (() => void) | null;
  onclose?: (() => void) | null;

  constructor(url: URL) {
    super();
    this.url = url.href;
    Stenographer.opened.push(this);
    // Waits for a timer because the page can set its handlers only after the constructor returns.
    // `refuses` is read when the timer fires.
    setTimeout(() => (Stenographer.refuses ? this.onerror?.() : this.onopen?.()));
  }
  send(sound: ArrayBuffer | string) {
    this.heard.push(sound);
  }
  /**
   * Only notes the call; `onclose` runs through `cut` alone.
   */
  close() {
    this.closed = true;
  }
  tell(message: object) {
    this.onmessage?.({ data: JSON.stringify(message) });
  }
  cut() {
    this.onclose?.();
  }
}

export const newestStenographer = (): Stenographer => Stenographer.opened.at(-1)!;

/** A backend that takes dictation; `prefs` differ from one that is ready. */
export function answerDictation(prefs: object = {}): void {
  Object.assign(Stenographer, { opened: [], refuses: false });
  vi.stubGlobal('WebSocket', Stenographer);
  answerRequests({
    'GET /dictation/prefs': { body: { enabled: true, model_id: 'small', mode: 'toggle', ...prefs } },
    'GET /dictation/models': { body: { engine_available: true, models: [{ id: 'small', installed: true }] } },
  });
}

export const soundHeard = ({ heard }: Stenographer): ArrayBuffer[] =>
  heard.filter((one): one is ArrayBuffer => one instanceof ArrayBuffer);

/**
 * Resolves at more than `frames`: for 3, at the fourth. Text messages don't count.
 */
export const untilHeard = (frames: number): Promise<void> =>
  expect.poll(() => soundHeard(newestStenographer()).length).toBeGreaterThan(frames);
