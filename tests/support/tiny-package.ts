import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { packFolder } from '../../scripts/package/make-package.mjs';

const REQUIRE_NODE = join(import.meta.dirname, '../../scripts/require-node.cjs');

/** One file that starts by itself like the packaged application, and runs only this script. */
export function tinyPackage(version: string, script: string): Buffer {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-tiny-'));
  try {
    mkdirSync(join(folder, 'resources/app/main'), { recursive: true });
    cpSync(REQUIRE_NODE, join(folder, 'require-node.cjs'));
    writeFileSync(join(folder, 'resources/app/main/index.js'), script);
    return (packFolder as (folder: string, version: string) => Buffer)(folder, version);
  } finally {
    rmSync(folder, { recursive: true });
  }
}
