/*
 * Turns a multipart request into named values: texts stay in memory, while each file is streamed
 * to a path of its own in the scratch folder and stands as an `Upload`. Parsing and saving run
 * side by side, tied by one abort signal, so that a failure in either stops both.
 */
import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import Busboy from '@fastify/busboy';
import { limited } from '#node/http/read-body.ts';
import { Refusal, tooLarge } from '../refusal.ts';
import type { ScratchFolder } from '../state/scratch.ts';
import { say } from '../texts.ts';
import { Upload } from './upload.ts';

const LONGEST_TEXT = 16 * 2 ** 20;
const MOST_PARTS = 1000;
/**
 * Bounds each file and also the whole body, so the files of one form share these 4 GiB.
 */
export const LARGEST_FILE = 4 * 2 ** 30;

/** Reads a form. Its files go to disk as they arrive, however large they are. */
export async function readForm(request: IncomingMessage, folder: ScratchFolder): Promise<Record<string, unknown>> {
  const type = request.headers['content-type'] ?? '';
  const values: Record<string, unknown> = {};
  const files: Promise<void>[] = [];
  const broken = new AbortController();
  try {
    const form = new Busboy({
      headers: { ...request.headers, 'content-type': type },
      limits: { fieldSize: LONGEST_TEXT, fileSize: LARGEST_FILE, parts: MOST_PARTS },
    });
    form.on('field', (name, value, _, truncated) => {
      if (truncated) broken.abort(tooLarge());
      const earlier = values[name];
      // So named, a value is one of several.
      values[name] = name.endsWith('[]') ? [...(Array.isArray(earlier) ? (earlier as unknown[]) : []), value] : value;
    });
    form.on('file', (name, content, fileName) => {
      content.on('limit', () => broken.abort(tooLarge()));
      const save = async () => {
        const path = join(await folder.path(), randomUUID());
        await pipeline(content, createWriteStream(path, { mode: 0o600 }), { signal: broken.signal });
        // Set only once the file is written completely, so no value points to half a file.
        values[name] = new Upload(fileName || 'file', path, content.bytesRead);
      };
      const saved = save();
      // Its failure ends the form, which would wait for it forever.
      saved.catch((error: unknown) => broken.abort(error));
      files.push(saved);
    });
    await pipeline(limited(request, LARGEST_FILE, tooLarge), form, { signal: broken.signal });
  } catch (error) {
    // An aborted pipeline rejects with a mere abort error; the signal's reason holds what really
    // went wrong.
    const cause: unknown = broken.signal.reason ?? error;
    // Stops saves that still run when the parser failed first. Without it the wait below might not
    // end.
    broken.abort();
    await Promise.allSettled(files);
    // System errors, such as a full disk, carry `syscall` and aren't blamed on the caller as a bad
    // form.
    if (cause instanceof Refusal || (cause instanceof Error && 'syscall' in cause)) throw cause;
    throw new Refusal(422, [{ type: 'form_invalid', loc: ['body'], msg: say('The body is not a form') }]);
  }
  // The parser can be done before the last file is on disk, and its value would be missing.
  await Promise.all(files);
  return values;
}
