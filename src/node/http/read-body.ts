import type { IncomingMessage } from 'node:http';

const piecesOf = (message: IncomingMessage) =>
  message.iterator({ destroyOnReturn: false }) as AsyncIterableIterator<Buffer>;

/** The pieces of a body, as long as it doesn't grow too large. What is still to come then stays with the caller. */
export async function* limited(
  message: IncomingMessage,
  largest: number,
  tooLarge: () => Error,
): AsyncGenerator<Buffer> {
  let size = 0;
  for await (const piece of piecesOf(message)) {
    size += piece.length;
    if (size > largest) throw tooLarge();
    yield piece;
  }
}

/** The whole body; nothing once it grows larger. */
export async function readBody(message: IncomingMessage, largest: number): Promise<Buffer | undefined> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of piecesOf(message)) {
    size += piece.length;
    if (size > largest) return undefined;
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}

/** The same as a text. */
export async function readText(message: IncomingMessage, largest: number, tooLarge: () => Error): Promise<string> {
  const body = await readBody(message, largest);
  if (!body) throw tooLarge();
  return body.toString('utf8');
}
