/*
 * Turns any text into a file name: forbidden characters become underscores, a short extension is
 * set aside, and only the stem is cut to the bytes left, then replaced or prefixed if it says
 * nothing or names a device.
 */
import { withoutMarks } from './held-together.ts';

const encoder = new TextEncoder();
const bytes = (text: string) => encoder.encode(text).length;
// oxlint-disable-next-line no-control-regex
const FORBIDDEN = /[<>:"/\\|?*\u0000-\u001f\u007f]/g;
const DEVICE = /^(?:CON|PRN|AUX|NUL|(?:COM|LPT)[1-9])$/;

function fit(stem: string, budget: number, fallback: string): string {
  let kept = '';
  let used = 0;
  // Goes by code points, so the cut never splits a surrogate pair.
  for (const character of stem) {
    used += bytes(character);
    if (used > budget) break;
    kept += character;
  }
  return kept.replace(/^[ .]+|[ .]+$/g, '') || fallback;
}

/** A file name that every file system accepts, at most `budget` bytes long in UTF-8. */
export function portableFilename(value: string, fallback = 'file', budget = 200): string {
  const name = withoutMarks(value)
    .replace(FORBIDDEN, '_')
    .replace(/[ .]+$/, '');
  const dot = name.lastIndexOf('.');
  const length = name.length - dot - 1;
  // With its only dot in front, ".env" is all stem, and fit makes it "env".
  const extension = dot > 0 && length >= 1 && length <= 16 ? name.slice(dot) : '';
  const room = Math.max(2, budget - bytes(extension));
  let stem = fit(name.slice(0, name.length - extension.length), room, fallback);
  if (/^[_ ]+$/.test(stem)) stem = fallback;
  // Windows takes "con.tar" for the device as well.
  const device = (stem.split('.', 1)[0] ?? '').trimEnd().toUpperCase();
  // The underscore takes a byte too, so the stem is measured again.
  if (DEVICE.test(device)) stem = fit(`_${stem}`, room, fallback);
  return stem + extension;
}
