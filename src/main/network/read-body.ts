import type { IncomingMessage } from 'node:http';

/** The whole body; nothing once it grows longer. What is still to come then stays with the caller. */
export async function readBody(message: IncomingMessage, maxBytes: number): Promise<Buffer | undefined> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of message.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > maxBytes) return undefined;
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}

/** The same for the text of an answer; throws `tooLong` for one with more bytes. */
export async function answerText(answer: IncomingMessage, maxBytes: number, tooLong: string): Promise<string> {
  const body = await readBody(answer, maxBytes);
  if (body) return body.toString('utf8');
  answer.destroy();
  throw new Error(tooLong);
}
