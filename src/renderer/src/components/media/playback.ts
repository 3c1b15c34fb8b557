import { getAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { claimPlayback } from '#page/lib/audio/playback-owner.ts';
import { attachPlaybackTap } from '#page/lib/audio/playback-tap.ts';

/** One player's part in what the whole page shares: the right to sound, and the echo canceller's tap. */
export class Playback {
  #element: HTMLMediaElement | null = null;
  #release: (() => void) | undefined;
  #detach: (() => void) | undefined;
  /** Attaching takes a moment, in which the player may have paused or got another element. */
  #attempt = 0;

  use(element: HTMLMediaElement | null) {
    this.#detachTap();
    this.#element = element;
  }

  started(pause: () => void, source: string, group: string | undefined) {
    void this.#attachTap();
    this.#release ??= claimPlayback(pause, source, group);
  }

  stopped() {
    this.#detachTap();
    this.#release?.();
    this.#release = undefined;
  }

  /** The echo canceller was switched on or off. */
  follow(aecEnabled: boolean) {
    if (!aecEnabled) this.#detachTap();
    else if (this.#element?.paused === false) void this.#attachTap();
  }

  async #attachTap() {
    if (!this.#element || this.#detach || !getAecEnabled()) return;
    const attempt = ++this.#attempt;
    try {
      const detach = await attachPlaybackTap(this.#element);
      if (attempt === this.#attempt) this.#detach = detach;
      else detach();
    } catch {
      // The media plays on; dictation then hears it through the microphone.
    }
  }

  #detachTap() {
    this.#attempt++;
    this.#detach?.();
    this.#detach = undefined;
  }
}
