import type { IncomingMessage } from 'node:http';
import { tooLarge } from '../refusal.ts';

/** The pieces of a body, as long as it doesn't grow too large. What is still to come then stays with the caller. */
export async function* limited(
  message: IncomingMessage,
  largest: number,
  tooLong: () => Error = tooLarge,
): AsyncGenerator<Buffer> {
  let size = 0;
  for await (const piece of message.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > largest) throw tooLong();
    yield piece;
  }
}

/** The whole of it as a text. */
export async function limitedText(...body: Parameters<typeof limited>): Promise<string> {
  const pieces: Buffer[] = [];
  for await (const piece of limited(...body)) pieces.push(piece);
  return Buffer.concat(pieces).toString('utf8');
}
