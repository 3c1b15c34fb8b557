/*
 * Reads, mixes and writes OKLCH colours. Mixing and reading hex both go through Oklab, where a
 * colour is a point with straight axes instead of an angle.
 */
import { rounded } from '../format/plain-figure.ts';

/** Lightness from 0 to 1, chroma, hue in degrees. */
export type Oklch = readonly [lightness: number, chroma: number, hue: number];
type Oklab = readonly [lightness: number, a: number, b: number];

export const WHITE: Oklch = [1, 0, 0];
export const BLACK: Oklch = [0, 0, 0];

function toOklab([lightness, chroma, hue]: Oklch): Oklab {
  const turn = (hue * Math.PI) / 180;
  return [lightness, chroma * Math.cos(turn), chroma * Math.sin(turn)];
}

function fromOklab([lightness, a, b]: Oklab): Oklch {
  // `atan2` gives -180 to 180 degrees, which is turned into 0 to 360: -90 becomes 270.
  return [lightness, Math.hypot(a, b), ((Math.atan2(b, a) * 180) / Math.PI + 360) % 360];
}

/** `from`, taken `percent` of the way to `to`. */
export function mix(from: Oklch, to: Oklch, percent: number): Oklch {
  // Mixed as points, not as angles: halfway between hues 350 and 10 lies 0, not 180. Towards white
  // or black the hue stays and the chroma shrinks.
  const [l1, a1, b1] = toOklab(from);
  const [l2, a2, b2] = toOklab(to);
  const share = percent / 100;
  return fromOklab([l1 + (l2 - l1) * share, a1 + (a2 - a1) * share, b1 + (b2 - b1) * share]);
}

/** Reads "#rrggbb". */
export function fromHex(hex: string): Oklch {
  // `at` skips the "#": red stands at 1, green at 3, blue at 5.
  const linear = (at: number) => {
    const value = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    // Undoes the sRGB curve, since the matrices below need linear light: "80" is 0.502 and becomes
    // about 0.216.
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  };
  const [r, g, b] = [linear(1), linear(3), linear(5)];
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  return fromOklab([
    0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  ]);
}

export function toCss([lightness, chroma, hue]: Oklch): string {
  return `oklch(${rounded(lightness, 6)} ${rounded(chroma, 6)} ${rounded(hue, 6)})`;
}
