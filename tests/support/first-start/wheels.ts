import { createCipheriv, createHash } from 'node:crypto';

/** A package as the lock names it. Its bytes are made when asked for, and always the same. */
export interface Wheel {
  name: string;
  version: string;
  /** On the index, without the host. */
  path: string;
  size: number;
  sha256: string;
}

const BLOCK = 1 << 20;
const MIB = 1 << 20;

/** The bytes from `start` up to `end`, which is not among them. */
export function* wheelBytes({ path }: Pick<Wheel, 'path'>, start: number, end: number): Generator<Buffer> {
  const key = createHash('sha256').update(path).digest();
  const counter = Buffer.alloc(16);
  counter.writeUInt32BE(Math.floor(start / 16), 12);
  const stream = createCipheriv('aes-256-ctr', key, counter);
  stream.update(Buffer.alloc(start % 16));
  for (let at = start; at < end; at += BLOCK) yield stream.update(Buffer.alloc(Math.min(BLOCK, end - at)));
}

/** `scale` 1 is enough to watch; tests take a small part of it. */
export function makeWheels(scale: number): Wheel[] {
  const wheel = (name: string, version: string, mib: number, folder = '/packages/ab/cd', tag = 'py3-none-any') => {
    const path = `${folder}/${name.replaceAll('-', '_')}-${version}-${tag}.whl`;
    const size = Math.max(1000, Math.round(mib * MIB * scale));
    const hash = createHash('sha256');
    for (const bytes of wheelBytes({ path }, 0, size)) hash.update(bytes);
    return { name, version, path, size, sha256: hash.digest('hex') };
  };
  const machine = `manylinux_2_28_${process.arch === 'arm64' ? 'aarch64' : 'x86_64'}`;
  const torch = (name: string, version: string, mib: number) => [
    wheel(name, `${version}+cu128`, mib, '/whl/cu128', `cp311-cp311-${machine}`),
    wheel(name, `${version}+cpu`, mib / 4, '/whl/cpu', `cp311-cp311-${machine}`),
  ];
  return [
    wheel('fastapi', '0.121.0', 0.1),
    wheel('uvicorn', '0.38.0', 0.1),
    wheel('faster-whisper', '1.2.1', 1.1),
    wheel('sentencepiece', '0.2.1', 1.3, undefined, `cp311-cp311-${machine}`),
    wheel('scipy', '1.16.3', 80, undefined, `cp311-cp311-${machine}`),
    wheel('nvidia-cublas-cu12', '12.8.4.1', 150, undefined, `py3-none-${machine}`),
    wheel('nvidia-cudnn-cu12', '8.9.7.29', 20, undefined, `py3-none-${machine}`),
    ...torch('torch', '2.10.0', 400),
    ...torch('torchaudio', '2.10.0', 4),
    ...torch('torchvision', '0.25.0', 8),
  ];
}
