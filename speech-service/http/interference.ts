import type { ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import type { Rule } from '../control/conditions.ts';
import { json, Reply } from './reply.ts';

/** What a rule answers in place of the service, if anything. */
export function ruled(rule: Rule | undefined, response: ServerResponse) {
  if (rule?.html !== undefined) {
    // A page from something in between does not carry the service's mark.
    response.removeHeader(BACKEND_MARKER);
    const page = new TextEncoder().encode(rule.html);
    return new Reply({ kind: 'bytes', bytes: page }, rule.status ?? 504, { 'content-type': 'text/html' });
  }
  return rule?.status === undefined ? undefined : json(rule.body ?? {}, rule.status);
}

/** Slows a body down or breaks the connection in the middle of it. */
export function shape(body: Readable, rule: Rule | undefined, response: ServerResponse): Readable {
  if (rule?.cutAfter === undefined && !rule?.bytesPerSecond) return body;
  let sent = 0;
  const { cutAfter = Infinity, bytesPerSecond = Infinity } = rule;
  const step = Math.max(1, Math.min(16_384, Math.ceil(bytesPerSecond / 20)));
  async function* pieces(source: AsyncIterable<Buffer>) {
    for await (const chunk of source)
      for (let at = 0; at < chunk.length; at += step) {
        const piece = chunk.subarray(at, Math.min(at + step, at + cutAfter - sent));
        sent += piece.length;
        yield piece;
        if (sent >= cutAfter) {
          await wait(50);
          response.destroy();
          return;
        }
        if (bytesPerSecond < Infinity) await wait((piece.length / bytesPerSecond) * 1000);
      }
  }
  return Readable.from(pieces(body));
}
