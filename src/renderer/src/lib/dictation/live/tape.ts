import { END_OF_DICTATION as END } from '#shared/wire/talks.ts';

/** Of the frames sent before an utterance settled so many may belong to the next one, if nobody says when it ended. */
const OVERLAP_FRAMES = 25;
/** Of settled sound so much stays: the backend may yet tell that it has missed something in it. */
const REMEMBERED_FRAMES = 6000;
const FRAMES_PER_SECOND = 50;
/** A word may begin more softly than what counts as speech. */
const MARGIN_S = 0.3;

type Piece = ArrayBuffer | typeof END;

const soundIn = (pieces: readonly Piece[]) => pieces.filter((one) => one !== END);

/** What was said, for as long as it may have to be heard again. Moments are in seconds of the present connection. */
export class Tape {
  /** The backend could make no words of this, and has given up. */
  readonly missed: ArrayBuffer[] = [];
  readonly #pieces: Piece[] = [];
  /** Where begins what hasn't become settled words. */
  #settled = 0;
  /** Where this connection began; below zero once that was let go. */
  #began = 0;
  /** The next that this connection gets. */
  #next = 0;

  add(piece: Piece): void {
    this.#pieces.push(piece);
  }

  /** Nothing more is said. */
  get isOver(): boolean {
    return this.#pieces.at(-1) === END;
  }

  get isSent(): boolean {
    return this.#next === this.#pieces.length;
  }

  next(): Piece {
    return this.#pieces[this.#next++]!;
  }

  /** There is another connection, which knows nothing of what hasn't settled. */
  rewind(): void {
    this.#began = this.#next = this.#settled;
  }

  /** The words of what was said until then are there. */
  settle(end?: number): void {
    const place = end === undefined ? this.#next - OVERLAP_FRAMES : this.#began + Math.ceil(end * FRAMES_PER_SECOND);
    this.#settled = Math.max(this.#settled, Math.min(place, this.#next));
    const old = this.#pieces.splice(0, Math.max(0, this.#settled - REMEMBERED_FRAMES)).length;
    this.#settled -= old;
    this.#began -= old;
    this.#next -= old;
  }

  miss(start: number, end: number): void {
    const place = (seconds: number) => Math.max(0, this.#began + Math.round(seconds * FRAMES_PER_SECOND));
    this.missed.push(...soundIn(this.#pieces.slice(place(start - MARGIN_S), place(end + MARGIN_S))));
  }

  missRest(): void {
    this.missed.push(...this.#unsettled);
  }

  /** All that has no words yet. What was missed may not have settled either. */
  get wordless(): ArrayBuffer[] {
    return [...new Set([...this.missed, ...this.#unsettled])];
  }

  get #unsettled(): ArrayBuffer[] {
    return soundIn(this.#pieces.slice(this.#settled));
  }
}
