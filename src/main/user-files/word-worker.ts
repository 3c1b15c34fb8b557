/** Reads one Word document in a thread of its own, so that a damaged one can neither freeze nor exhaust the host. */
import { parentPort, workerData } from 'node:worker_threads';
import WordExtractor from 'word-extractor';

const MAX_CHARS = 1_000_000;

/** The text, or null when there is none to use. */
async function readBody(data: Uint8Array): Promise<string | null> {
  const document = await new WordExtractor().extract(Buffer.from(data.buffer, data.byteOffset, data.byteLength));
  // Typographic quotes and dashes are part of the text.
  const text = document.getBody({ filterUnicode: false });
  return text.trim() !== '' && text.length <= MAX_CHARS ? text : null;
}

parentPort?.postMessage(await readBody(workerData as Uint8Array).catch(() => null));
