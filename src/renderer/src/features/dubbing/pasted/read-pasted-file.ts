import { i18n } from '#page/i18n/index.ts';
import { readTextBytes } from '#shared/utils/guess-encoding.ts';

/** The words of a whole film take less than one megabyte. */
const MOST_BYTES = 16 * 1024 * 1024;

/** The file's text; `undefined` when it has none, or can't be read. */
export async function readPastedFile(file: File): Promise<string | undefined> {
  if (file.size > MOST_BYTES) return undefined;
  try {
    return readTextBytes(new Uint8Array(await file.arrayBuffer()), i18n.language);
  } catch {
    return undefined;
  }
}
