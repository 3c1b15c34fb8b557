import { createCipheriv, createHash } from 'node:crypto';
import { setImmediate as breathe } from 'node:timers/promises';

/** Files that are fetched as one: a model, the package of an engine, a runtime. */
export interface Parcel {
  id: string;
  megabytes: number;
  /** What the service reads from it later. */
  about?: Record<string, unknown>;
  /** Only for accounts that have asked for it. */
  gated?: true;
  /** The line to it breaks off again and again, or falls silent for a while. */
  line?: 'drops' | 'pauses';
}

export interface HubFile {
  path: string;
  size: number;
  read: (start: number, end: number) => Iterable<Buffer>;
}

export const ABOUT = 'model.json';
const PIECE = 2 ** 18;
/** The counter of the cipher below goes up by one for so many bytes. */
const STRIDE = 16;

export function filesOf({ id, megabytes, about }: Parcel): HubFile[] {
  const described = Buffer.from(`${JSON.stringify({ id, ...about }, undefined, 2)}\n`);
  return [
    { path: ABOUT, size: described.length, read: (start, end) => [described.subarray(start, end)] },
    { path: 'weights.bin', size: megabytes * 2 ** 20, read: (start, end) => weights(id, start, end) },
  ];
}

/** Bytes that no line can squeeze: the same each time, from any place on, and kept nowhere. */
function* weights(id: string, start: number, end: number) {
  const counter = Buffer.alloc(STRIDE);
  counter.writeBigUInt64BE(BigInt(Math.floor(start / STRIDE)), 8);
  const stream = createCipheriv('aes-256-ctr', createHash('sha256').update(id).digest(), counter);
  stream.update(Buffer.alloc(start % STRIDE));
  for (let at = start; at < end; at += PIECE) yield stream.update(Buffer.alloc(Math.min(PIECE, end - at)));
}

const digests = new Map<string, Promise<string>>();

export function digestOfFile({ id }: Parcel, file: HubFile): Promise<string> {
  const key = `${id}/${file.path}/${file.size}`;
  const known = digests.get(key) ?? measure(file);
  digests.set(key, known);
  return known;
}

async function measure({ size, read }: HubFile) {
  const hash = createHash('sha256');
  for (const piece of read(0, size)) {
    hash.update(piece);
    await breathe();
  }
  return hash.digest('hex');
}
