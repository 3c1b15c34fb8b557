import type { Readable, Writable } from 'node:stream';

const BUFFERED_BYTES = 1 << 20;

/** Counts bytes: Node's own conversion counts chunks, and a large upload then piles up in the host's memory. */
export function readBody(source: Readable): ReadableStream<Uint8Array> {
  let open = true;
  return new ReadableStream<Uint8Array>(
    {
      start(controller) {
        const settle = (how: () => void) => () => {
          if (open) how();
          open = false;
        };
        source.on('data', (chunk: Uint8Array) => {
          if (!open) return;
          controller.enqueue(chunk);
          if ((controller.desiredSize ?? 0) <= 0) source.pause();
        });
        source.on(
          'end',
          settle(() => controller.close()),
        );
        source.on(
          'close',
          settle(() => controller.error(new Error('The request was broken off'))),
        );
        source.pause();
      },
      pull() {
        source.resume();
      },
      cancel() {
        open = false;
        source.resume();
      },
    },
    new ByteLengthQueuingStrategy({ highWaterMark: BUFFERED_BYTES }),
  );
}

export async function readWhole(source: Readable): Promise<Uint8Array<ArrayBuffer>> {
  const chunks: Uint8Array[] = [];
  for await (const chunk of readBody(source)) chunks.push(chunk);
  return new Uint8Array(Buffer.concat(chunks));
}

/** HTTP/2 in Node becomes slow, and then breaks, when it is given many megabytes at once. */
const LARGEST_WRITE = 1 << 18;

/** Rejects when the body breaks off, so that its reader can be told: a short body may never end like a whole one. */
export async function writeBody(body: ReadableStream<Uint8Array>, target: Writable): Promise<void> {
  const reader = body.getReader();
  let goOn = () => {};
  target.on('close', () => {
    reader.cancel().catch(() => {});
    goOn();
  });
  for (;;) {
    const { done, value } = await reader.read();
    if (target.destroyed) return;
    if (done) return void target.end();
    for (let at = 0; at < value.length; at += LARGEST_WRITE) {
      target.write(value.subarray(at, at + LARGEST_WRITE), () => goOn());
      // Waiting for an empty buffer, as a pipe does, would leave the connection idle after every chunk.
      while (target.writableLength > BUFFERED_BYTES) {
        await new Promise<void>((resolve) => (goOn = resolve));
        if (target.destroyed) return;
      }
    }
  }
}
