/*
 * Hands sounds to ffmpeg and ffprobe through a temporary folder, made anew for each call and
 * removed even when the program fails. Both have to be on the path.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

const run = promisify(execFile);

/** A sound as another program saves it: in the format of the name's ending, without the notes of this service. */
export async function savedAs(name: string, sound: Uint8Array, ...options: string[]): Promise<File> {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-recording-'));
  try {
    const [from, to] = [join(folder, 'from.wav'), join(folder, name)];
    await writeFile(from, sound);
    // Options after the input apply to the output, whose format ffmpeg takes from the ending of
    // `to`. A failing run rejects with the errors it printed.
    await run('ffmpeg', ['-v', 'error', '-i', from, ...options, '-map_metadata', '-1', to]);
    // The content is read into memory here, before the folder goes.
    return new File([await readFile(to)], name);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

export interface Probed {
  format: { duration: string };
  streams: { codec_name: string; disposition: { default: number }; tags?: Record<string, string> }[];
}

/** What another program finds in a file. */
export async function probe(content: Uint8Array): Promise<Probed> {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-recording-'));
  try {
    // Without an ending in the name, the content has to show what it is.
    const path = join(folder, 'file');
    await writeFile(path, content);
    const { stdout } = await run('ffprobe', ['-v', 'error', '-show_format', '-show_streams', '-of', 'json', path]);
    return JSON.parse(stdout) as Probed;
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
