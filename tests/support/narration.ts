import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { Speech } from './speech.ts';

const run = promisify(execFile);

export interface BookEvent {
  type: string;
  index?: number;
  title?: string;
  duration_ms?: number;
  cached?: boolean;
  output?: string;
  failed_chapters?: number[];
  cached_chapters?: number;
  reason?: string;
  error?: string;
}

/** Has a book made and gives all that is told meanwhile. Who hears `true` hangs up. */
export async function makeBook(
  speech: Speech,
  path: string,
  body: Record<string, unknown>,
  hear: (event: BookEvent) => boolean = () => false,
): Promise<BookEvent[]> {
  const answer = await speech.post(path, body);
  if (!answer.ok) throw new Error(`${answer.status}: ${await answer.text()}`);
  const events: BookEvent[] = [];
  let text = '';
  for await (const piece of answer.body!.pipeThrough(new TextDecoderStream())) {
    const lines = (text + piece).split('\n');
    text = lines.pop()!;
    for (const line of lines) {
      if (!line.startsWith('data:')) continue;
      const event = JSON.parse(line.slice(5)) as BookEvent;
      events.push(event);
      if (hear(event)) return events;
    }
  }
  return events;
}

export interface Probed {
  format: { duration: string; tags: Record<string, string> };
  chapters: { start_time: string; end_time: string; tags: { title: string } }[];
  streams: { codec_name: string; disposition: { attached_pic: number } }[];
}

/** What a program that knows nothing of ours finds in a file. */
export async function probe(path: string): Promise<Probed> {
  const shown = ['-show_format', '-show_chapters', '-show_streams'];
  const { stdout } = await run('ffprobe', ['-v', 'error', ...shown, '-of', 'json', path]);
  return JSON.parse(stdout) as Probed;
}

/** What the meters for loudness and peaks say of a sound, by the words before each number. */
export async function measure(path: string, ...told: RegExp[]): Promise<number[]> {
  const meters = ['-af', 'ebur128=dualmono=true,volumedetect'];
  const { stderr } = await run('ffmpeg', ['-nostats', '-i', path, '-map', '0:a', ...meters, '-f', 'null', '-']);
  return told.map((pattern) => Number([...stderr.matchAll(new RegExp(pattern, 'g'))].at(-1)?.[1]));
}
