/*
 * Drives a dubbing job of the speech service, from a film to the spoken clips on disk. Uploading
 * gives a job id and a task id. The task's event stream is read to its end before the
 * transcription is asked for, and the lines of the transcription's `final` event can be handed on
 * to be spoken. That starts another task, with a stream of its own to hear out.
 */
import { randomUUID } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { formOf, type Speech } from './speech.ts';

export interface Told {
  type: string;
  [field: string]: unknown;
}

/** All that a job tells, to its end. */
export async function hear(speech: Speech, path: string): Promise<Told[]> {
  const answer = await speech.fetch(path);
  // The body is read before the status is looked at, so that the error can quote it. Reading it
  // also waits until the stream closes.
  const text = await answer.text();
  if (!answer.ok) throw new Error(`${path} answered ${answer.status}: ${text}`);
  // A line `data: {"type":"final"}` becomes one object; lines that don't begin with `data: ` are
  // passed over.
  return [...text.matchAll(/^data: (.*)$/gm)].map(([, event]) => JSON.parse(event!) as Told);
}

export async function upload(speech: Speech, film: File) {
  const job_id = randomUUID();
  const answer = await speech.post('/dub/upload', formOf({ video: film, job_id, input_type: 'video' }));
  if (!answer.ok) throw new Error(await answer.text());
  return (await answer.json()) as { job_id: string; task_id: string };
}

export interface Line {
  id: string;
  start: number;
  end: number;
  text: string;
  speaker_id?: string;
  profile_id?: string;
}

/** From the film to its lines. */
export async function takeIn(speech: Speech, film: File) {
  const { job_id: id, task_id } = await upload(speech, film);
  const prepared = await hear(speech, `/tasks/stream/${task_id}`);
  const told = await hear(speech, `/dub/transcribe-stream/${id}`);
  const final = told.find(({ type }) => type === 'final');
  return { id, prepared, told, lines: final?.['segments'] as Line[] };
}

/** Has lines spoken; tells the name of the work. */
export async function order(speech: Speech, id: string, lines: readonly Line[], wish: Record<string, unknown> = {}) {
  // `wish` is spread last and so wins over the defaults: `{ num_step: 4 }` replaces the single
  // step.
  const answer = await speech.post(`/dub/generate/${id}`, {
    segments: lines,
    segment_ids: lines.map((line) => line.id),
    regen_only: null,
    language: 'Spanish',
    language_code: 'es',
    num_step: 1,
    ...wish,
  });
  if (!answer.ok) throw new Error(await answer.text());
  return ((await answer.json()) as { task_id: string }).task_id;
}

/** The same to its end; tells the last event. */
export const generate = async (...asked: Parameters<typeof order>) =>
  (await hear(asked[0], `/tasks/stream/${await order(...asked)}`)).at(-1)!;

/** The files of a dub's speech, by their names. */
export async function clipsOf({ dataDir }: Speech, id: string) {
  const folder = join(dataDir, 'dub_jobs', id, 'clips');
  const names = (await readdir(folder)).filter((name) => name.endsWith('.wav'));
  return new Map(await Promise.all(names.map(async (name) => [name, await readFile(join(folder, name))] as const)));
}
