/** Sound that somebody adds to and somebody else waits for. */
export class SoundFeed implements AsyncIterable<Int16Array> {
  readonly #pieces: Int16Array[] = [];
  #ended = false;
  #wake = () => {};

  add(piece: Int16Array) {
    this.#pieces.push(piece);
    this.#wake();
  }

  end() {
    this.#ended = true;
    this.#wake();
  }

  async *[Symbol.asyncIterator](): AsyncGenerator<Int16Array> {
    for (;;) {
      // What was added before `end` still comes out, because the end is looked at only when no
      // piece is left.
      while (this.#pieces.length > 0) yield this.#pieces.shift()!;
      if (this.#ended) return;
      // There is one `#wake`, so only one reader can wait at a time.
      await new Promise<void>((resolve) => (this.#wake = resolve));
    }
  }
}
