import { randomUUID } from 'node:crypto';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { LISTENER } from '../engines/catalogue.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { languageOf } from './languages.ts';
import type { Recording } from './tasks.ts';
import { clonedVoice, readVoice, VOICE_NOTE, type Voice } from './voice.ts';

/** Looking further back would take longer than speaking. */
const REMEMBERED = 200;

/** Gives an upload to the worker thread through a short-lived file. */
export async function withFile<T>(upload: File, work: (path: string) => Promise<T>): Promise<T> {
  if (upload.size === 0) throw new Refusal(422, 'The file is empty', { docs_topic: 'INVALID_MEDIA_FILE' });
  const folder = await mkdtemp(join(tmpdir(), 'kestrane-'));
  try {
    const path = join(folder, randomUUID());
    await writeFile(path, Buffer.from(await upload.arrayBuffer()));
    return await work(path);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** A take of this service gives its own voice back; any other recording a voice near it. */
export async function cloneVoice(service: Service, recording: File): Promise<Voice> {
  return withFile(recording, async (path) => voiceOf(await service.workshop.run('listen', { path })));
}

const clock = (seconds: number) => `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

export const canListen = ({ shelf }: Service) => shelf.has(LISTENER.repo_id);

/** What is said in a recording: the text of a take it knows, else where somebody speaks. */
export async function transcribe(service: Service, path: string) {
  const { workshop, takes } = service;
  if (!canListen(service)) {
    const { repo_id, label, size_gb } = LISTENER;
    throw new Refusal(409, {
      error: 'asr_model_missing',
      recommended: { repo_id, label, size_gb },
      message: 'No model that recognises speech is installed',
    });
  }
  const known = takes.list.slice(0, REMEMBERED).map(({ audio_path, text, duration_seconds }) => ({
    path: takes.pathOf(audio_path),
    text,
    seconds: duration_seconds,
  }));
  const { text, stretches, seconds } = await workshop.run('listen', { path, known });
  const whole = { start: stretches[0]?.start ?? 0, end: stretches.at(-1)?.end ?? seconds };
  const segments = text
    ? [{ ...whole, text }]
    : stretches.map(({ start, end }) => ({ start, end, text: `Speech from ${clock(start)} to ${clock(end)}.` }));
  const said = segments.map((segment) => segment.text).join(' ');
  return { text: said, language: languageOf('Auto', said)?.code.slice(0, 2) ?? 'en', duration_s: seconds, segments };
}

const voiceOf = ({ notes, hertz, content }: Recording): Voice =>
  readVoice(notes[VOICE_NOTE] ?? '') ?? clonedVoice(hertz, content);
