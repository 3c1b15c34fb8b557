import { readFile, rename } from 'node:fs/promises';
import { sync } from '#node/files/replace-whole.ts';
import type { SentFile } from '#shared/wire/fields.ts';

/** A file that came with a form. It lies on disk until the call is answered. */
export class Upload implements SentFile {
  readonly name: string;
  readonly path: string;
  readonly size: number;

  constructor(name: string, path: string, size: number) {
    this.name = name;
    this.path = path;
    this.size = size;
  }

  bytes = (): Promise<Uint8Array<ArrayBuffer>> => readFile(this.path);
  text = () => readFile(this.path, 'utf8');

  /** Takes it out of the call, for good. */
  async keepAs(path: string) {
    await sync(this.path);
    await rename(this.path, path);
  }
}
