const FRAME_BYTES = 640;
/** Without a pause the backend would take the sentence of one dictation for the end of another's. */
const PAUSE_FRAMES = 50;

interface Left {
  sound: ArrayBuffer[];
  /** The model has listened to it, and could make no words of it. */
  inVain: boolean;
}

/** Sound that is still to become words. It outlasts its dictation, until it has them or nobody wants them. */
export class Unheard {
  #left: Left[] = [];

  get isEmpty(): boolean {
    return this.#left.length === 0;
  }

  add(sound: Iterable<ArrayBuffer>, inVain: boolean): void {
    const left = { sound: [...sound], inVain };
    if (left.sound.length > 0) this.#left.push(left);
  }

  /** Whoever takes it answers for it. */
  take(): ArrayBuffer[] {
    const pause = () => Array.from({ length: PAUSE_FRAMES }, () => new ArrayBuffer(FRAME_BYTES));
    return this.#left.splice(0).flatMap(({ sound }, at) => (at > 0 ? [...pause(), ...sound] : sound));
  }

  /** Somebody speaks anew, as they are asked to where the model could make no words of it. */
  giveUpVain(): void {
    this.#left = this.#left.filter(({ inVain }) => !inVain);
  }
}
