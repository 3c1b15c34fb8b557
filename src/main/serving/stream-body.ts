import { Readable } from 'node:stream';

/** A Node stream as the body of an answer. Node's stream types and those of the web don't know each other. */
export const streamBody = (stream: Readable) =>
  Readable.toWeb(stream) as unknown as ConstructorParameters<typeof Response>[0];
