/** Fast Fourier transforms of one size, a power of four. */
export class Fourier {
  readonly size: number;
  readonly #cos: Float64Array;
  readonly #sin: Float64Array;
  /** Each place with its digits to the base of four turned round. */
  readonly #order: Uint32Array;

  constructor(size: number) {
    this.size = size;
    this.#cos = Float64Array.from({ length: size }, (_, i) => Math.cos((2 * Math.PI * i) / size));
    // The minus sign makes this the forward transform; `transform` looks its factors up here
    // instead of working them out.
    this.#sin = Float64Array.from({ length: size }, (_, i) => -Math.sin((2 * Math.PI * i) / size));
    this.#order = Uint32Array.from({ length: size }, (_, i) => {
      let turned = 0;
      // With a size of 16, place 6 has the digits 1 and 2; turned round they are 2 and 1, which is
      // 9.
      for (let digits = i, left = size; left > 1; left /= 4, digits >>= 2) turned = turned * 4 + (digits & 3);
      return turned;
    });
  }

  /** In place. The way back is the same with both parts exchanged, and `size` times as large. */
  transform(real: Float64Array, imaginary: Float64Array) {
    const { size } = this;
    const cos = this.#cos;
    const sin = this.#sin;
    const order = this.#order;
    for (let i = 0; i < size; i++) {
      const j = order[i]!;
      // Turning the digits round twice leads back to the same place, so places swap in pairs. Each
      // pair is swapped once, from its lower place; a second swap would undo the first.
      if (j <= i) continue;
      const re = real[i]!;
      const im = imaginary[i]!;
      real[i] = real[j]!;
      imaginary[i] = imaginary[j]!;
      real[j] = re;
      imaginary[j] = im;
    }
    // Each pass joins four neighbouring transforms of length `quarter` into one four times as
    // long. The largest index, `3 * k * step`, stays below three quarters of `size`, so inside the
    // tables.
    for (let quarter = 1; quarter < size; quarter *= 4) {
      const step = size / quarter / 4;
      for (let k = 0; k < quarter; k++) {
        const c1 = cos[k * step]!;
        const s1 = sin[k * step]!;
        const c2 = cos[2 * k * step]!;
        const s2 = sin[2 * k * step]!;
        const c3 = cos[3 * k * step]!;
        const s3 = sin[3 * k * step]!;
        for (let a = k; a < size; a += quarter * 4) {
          const b = a + quarter;
          const c = b + quarter;
          const d = c + quarter;
          const bx = real[b]! * c1 - imaginary[b]! * s1;
          const by = real[b]! * s1 + imaginary[b]! * c1;
          const cx = real[c]! * c2 - imaginary[c]! * s2;
          const cy = real[c]! * s2 + imaginary[c]! * c2;
          const dx = real[d]! * c3 - imaginary[d]! * s3;
          const dy = real[d]! * s3 + imaginary[d]! * c3;
          const evenX = real[a]! + cx;
          const evenY = imaginary[a]! + cy;
          const oddX = real[a]! - cx;
          const oddY = imaginary[a]! - cy;
          // A quarter turn needs no multiplication, only the real and imaginary parts exchanged
          // and a sign changed. All inputs were read above, because these lines write over the
          // same four places.
          real[a] = evenX + bx + dx;
          imaginary[a] = evenY + by + dy;
          real[b] = oddX + by - dy;
          imaginary[b] = oddY - bx + dx;
          real[c] = evenX - bx - dx;
          imaginary[c] = evenY - by - dy;
          real[d] = oddX - by + dy;
          imaginary[d] = oddY + bx - dx;
        }
      }
    }
  }
}
