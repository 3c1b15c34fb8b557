/*
 * Gets the text of a Word document by handing its bytes to a worker thread and waiting for one
 * message. Message, error, exit and timeout compete, and the first settles the promise; the thread
 * is ended whatever the outcome.
 */
import { Worker } from 'node:worker_threads';
import type { DocumentInput } from '#bridge/table.ts';

const MAX_BYTES = 16_777_216;
const PARSE_TIMEOUT_MS = 15_000;
const HEAP_MB = 128;

/** The text of a Word document, old form or new. `worker`: the built file that reads it. */
export async function extractWordScript(
  { name, data }: DocumentInput,
  worker: string,
  timeoutMs = PARSE_TIMEOUT_MS,
): Promise<string> {
  const bytes = asBytes(data);
  // Exactly 16,777,216 bytes still pass; one more is refused before a thread starts.
  if (!/\.docx?$/i.test(name) || bytes.length === 0 || bytes.length > MAX_BYTES)
    throw new Error('Invalid document input');

  const thread = new Worker(worker, { workerData: bytes, resourceLimits: { maxOldGenerationSizeMb: HEAP_MB } });
  let timer: NodeJS.Timeout | undefined;
  try {
    return await new Promise<string>((resolve, reject) => {
      const fail = (reason: string) => reject(new Error(reason));
      timer = setTimeout(() => fail('Document parsing timed out'), timeoutMs);
      thread.once('message', (text: unknown) =>
        typeof text === 'string' ? resolve(text) : fail('Could not read document'),
      );
      thread.once('error', () => fail('Could not read document'));
      // An exit after the text has arrived changes nothing, since a promise settles once.
      thread.once('exit', () => fail('Document parser stopped'));
    });
  } finally {
    clearTimeout(timer);
    await thread.terminate();
  }
}

/**
 * A Uint8Array comes back as the same object, not as a copy.
 */
export const asBytes = (data: DocumentInput['data']): Uint8Array =>
  data instanceof Uint8Array ? data : new Uint8Array(data);
