/*
 * Writes a `Reply` to a Node response according to its kind of content. JSON, bytes and files have
 * a known length and go through `write`, which sets `content-length`; events and pieces are
 * streamed without one. Bytes and files also honour a `Range` header. Once the head is written the
 * status can't change, so a later failure rejects out of the pipeline instead of becoming another
 * answer.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';
import { notFound } from '../refusal.ts';
import { say } from '../texts.ts';
import { type Reply } from './reply.ts';

/** Writes an answer. `shape` may slow a body down or cut it. */
export async function send(
  request: IncomingMessage,
  response: ServerResponse,
  reply: Reply,
  shape: (body: Readable) => Readable = (body) => body,
) {
  const { content, status } = reply;
  const headers: OutgoingHttpHeaders = { 'cache-control': 'no-store', ...reply.headers };
  if (content.kind === 'json') {
    const body = Buffer.from(JSON.stringify(content.value ?? {}));
    headers['content-type'] ??= 'application/json';
    return write(status, body.length, () => Readable.from([body]));
  }
  if (content.kind === 'events' || content.kind === 'pieces') {
    const coming = content.kind === 'events' ? eventLines(content.events) : content.pieces;
    response.writeHead(status, headers);
    return pipeline(shape(Readable.from(coming)), response);
  }
  const size = content.kind === 'file' ? await sizeOf(content.path) : content.bytes.length;
  headers['accept-ranges'] = 'bytes';
  const range = status === 200 ? readRange(request.headers.range, size) : undefined;
  if (range === 'unsatisfiable') {
    headers['content-range'] = `bytes */${size}`;
    return write(416, 0, () => Readable.from([]));
  }
  // `end` is inclusive, so `bytes=0-99` gives a length of 100. Empty content has an `end` of -1
  // and a length of 0, and no read stream is opened for it.
  const { start, end } = range ?? { start: 0, end: size - 1 };
  if (range) headers['content-range'] = `bytes ${start}-${end}/${size}`;
  const length = end - start + 1;
  return write(range ? 206 : status, length, () => {
    if (length === 0) return Readable.from([]);
    return content.kind === 'file'
      ? createReadStream(content.path, { start, end })
      : Readable.from([content.bytes.subarray(start, end + 1)]);
  });

  // Takes the body as a function so that a HEAD request or an empty body sends the headers without
  // opening a file.
  async function write(code: number, bodyLength: number, body: () => Readable) {
    response.writeHead(code, { ...headers, 'content-length': bodyLength });
    if (request.method === 'HEAD' || bodyLength === 0) return void response.end();
    await pipeline(shape(body()), response);
  }
}

const QUIET_MS = 15_000;

/** A remark in long silences keeps what is in between from taking the connection for dead. */
async function* eventLines(events: AsyncIterable<object>) {
  const coming = events[Symbol.asyncIterator]();
  try {
    // `next` stays the same promise through the quiet rounds. Calling `next()` again after a
    // remark would ask for a further event and lose the one awaited before.
    for (let next = coming.next(); ;) {
      const timer = new AbortController();
      const quiet = wait(QUIET_MS, 'quiet' as const, { signal: timer.signal, ref: false }).catch(
        () => 'quiet' as const,
      );
      const event = await Promise.race([next, quiet]);
      timer.abort();
      if (event === 'quiet') yield Buffer.from(': still at work\n\n');
      else if (event.done) return;
      else {
        yield Buffer.from(`data: ${JSON.stringify(event.value)}\n\n`);
        next = coming.next();
      }
    }
  } finally {
    // Not awaited, because an async generator that is still waiting for its next event settles
    // `return` only after that.
    void coming.return?.();
  }
}

async function sizeOf(path: string) {
  const found = await stat(path).catch(() => undefined);
  if (!found?.isFile()) throw notFound(say('File not found'));
  return found.size;
}

/** One range as players ask for it. Several ranges, or another unit, are answered with the whole. */
function readRange(header: string | undefined, size: number) {
  // With a size of 1000, `bytes=900-` and `bytes=-100` both come to 900 to 999, and `bytes=0-4999`
  // is clipped to 0 to 999.
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(header?.trim() ?? '') ?? [];
  if (!first && !last) return undefined;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  // A reversed range such as `bytes=5-2` is ignored, whereas a start at or past the size is
  // answered with 416.
  if (first && last && Number(last) < start) return undefined;
  return start >= size || start > end ? 'unsatisfiable' : { start, end };
}
