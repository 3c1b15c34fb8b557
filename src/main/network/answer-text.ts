import type { IncomingMessage } from 'node:http';

/** The whole body of an answer; throws `tooLong` for one with more bytes. */
export async function answerText(answer: IncomingMessage, maxBytes: number, tooLong: string): Promise<string> {
  const pieces: Buffer[] = [];
  let size = 0;
  // Leaving the loop closes the connection.
  for await (const piece of answer as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > maxBytes) throw new Error(tooLong);
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString('utf8');
}
