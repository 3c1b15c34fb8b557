/** Apart from the heavy work, whose modules only the worker threads load. */

export const OUTPUT_RATE = 24_000;
/** Of sound on a phone. */
export const LINE_RATE = 8000;
/** In thousands of bits a second. */
export const MP3_RATES = [32, 48, 64, 96, 128, 160, 192, 256, 320] as const;
export type Mp3Rate = (typeof MP3_RATES)[number];
