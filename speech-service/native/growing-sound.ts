/** A sound that is still being made, of which only the end is kept. Its seconds count from the very beginning. */
export class GrowingSound {
  readonly sampleRate: number;
  #samples = new Float32Array();
  /** So many samples came before. */
  #before = 0;

  constructor(sampleRate: number) {
    this.sampleRate = sampleRate;
  }

  get seconds() {
    return (this.#before + this.#samples.length) / this.sampleRate;
  }

  add(more: Float32Array) {
    const samples = new Float32Array(this.#samples.length + more.length);
    samples.set(this.#samples);
    samples.set(more, this.#samples.length);
    this.#samples = samples;
  }

  read(from: number, to = this.seconds): Float32Array<ArrayBuffer> {
    return this.#samples.slice(this.#placeOf(from), this.#placeOf(to));
  }

  forgetUntil(second: number) {
    const place = this.#placeOf(second);
    this.#samples = this.#samples.slice(place);
    this.#before += place;
  }

  #placeOf(second: number) {
    return Math.max(0, Math.round(second * this.sampleRate) - this.#before);
  }
}
