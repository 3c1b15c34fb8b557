import type { IncomingMessage } from 'node:http';
import { tooLarge } from '../refusal.ts';

/** The pieces of a body, as long as it doesn't grow too large. What is still to come then stays with the caller. */
export async function* limited(request: IncomingMessage, largest: number): AsyncGenerator<Buffer> {
  let size = 0;
  for await (const piece of request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > largest) throw tooLarge();
    yield piece;
  }
}
