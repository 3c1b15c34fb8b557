/**
 * Gathers the pieces of a line over as many chunks as it takes, and hands on each line that isn't
 * blank once its line break arrives.
 */
const MAX_LINE = 8_000_000;
const LINE_BREAK = 10;

/** Cuts what a client writes into its lines. One that is too long is refused once and passed over. */
export class RequestLines {
  readonly #take: (line: string) => void;
  readonly #refuse: () => void;
  #pieces: Buffer[] = [];
  #size = 0;

  constructor(take: (line: string) => void, refuse: () => void) {
    this.#take = take;
    this.#refuse = refuse;
  }

  add(chunk: Buffer): void {
    let start = 0;
    for (let end; (end = chunk.indexOf(LINE_BREAK, start)) !== -1; start = end + 1) {
      this.#append(chunk.subarray(start, end));
      // Decoded only when whole, so a character split between two chunks survives.
      const line = Buffer.concat(this.#pieces).toString('utf8');
      this.#pieces = [];
      this.#size = 0;
      if (line.trim() !== '') this.#take(line);
    }
    this.#append(chunk.subarray(start));
  }

  #append(piece: Buffer): void {
    // `#size` goes on growing past the limit, so `fitted` is true just once for a long line.
    const fitted = this.#size <= MAX_LINE;
    this.#size += piece.length;
    if (this.#size <= MAX_LINE) this.#pieces.push(piece);
    else if (fitted) {
      this.#pieces = [];
      this.#refuse();
    }
  }
}
