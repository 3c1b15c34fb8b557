import { getAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { attachPlaybackTap } from '#page/lib/audio/playback-tap.ts';

/** The echo canceller's tap on one player. Attaching takes a moment, in which the player may have paused again. */
export class PlayerTap {
  #generation = 0;
  #release: (() => void) | undefined;

  async attach(element: HTMLMediaElement | null) {
    if (!element || this.#release || !getAecEnabled()) return;
    const generation = ++this.#generation;
    try {
      const release = await attachPlaybackTap(element);
      if (generation === this.#generation) this.#release = release;
      else release();
    } catch {
      // The media plays on; dictation then hears it through the microphone.
    }
  }

  detach() {
    this.#generation++;
    this.#release?.();
    this.#release = undefined;
  }
}
