import { inflateSync } from 'node:zlib';

/** Text of a page takes a hundredth of it, a font a tenth. */
const MOST_BYTES = 32 * 2 ** 20;
/** Nothing packed in this way was ever more times as long. */
const MOST_TIMES = 1032;
/** What a stream says about itself stands right before it. */
const DESCRIPTION = 400;

/** Whether a PDF file unpacks to far more than a text can be: such a file takes minutes and all memory, and holds nothing. */
export function isInflated(content: Buffer): boolean {
  for (let at = content.indexOf('stream'); at >= 0; at = content.indexOf('stream', at + 1)) {
    const before = content.toString('latin1', Math.max(0, at - DESCRIPTION), at);
    const about = before.slice(before.lastIndexOf(' obj') + 1);
    const times = about.match(/\/(?:FlateDecode|Fl)(?!\w)/g)?.length ?? 0;
    if (times === 0 || /\/Subtype\s*\/Image(?!\w)/.test(about)) continue;
    const start = content.indexOf('\n', at) + 1;
    const end = content.indexOf('endstream', start);
    if (
      end > start &&
      (end - start) * MOST_TIMES ** times > MOST_BYTES &&
      unpacksFar(content.subarray(start, end), times)
    )
      return true;
    at = Math.max(at, end);
  }
  return false;
}

function unpacksFar(packed: Buffer, times: number): boolean {
  try {
    let bytes = packed;
    for (let time = 0; time < times; time++) bytes = inflateSync(bytes, { maxOutputLength: MOST_BYTES });
    return false;
  } catch (error) {
    // What is damaged or locked is for the reader to judge.
    return (error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE';
  }
}
