import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** A sound as another program saves it: in the format of the name's ending, without the notes of this service. */
export function savedAs(name: string, sound: Uint8Array, ...options: string[]): File {
  const folder = mkdtempSync(join(tmpdir(), 'ondrelle-recording-'));
  try {
    const [from, to] = [join(folder, 'from.wav'), join(folder, name)];
    writeFileSync(from, sound);
    execFileSync('ffmpeg', ['-v', 'error', '-i', from, ...options, '-map_metadata', '-1', to]);
    return new File([readFileSync(to)], name);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
