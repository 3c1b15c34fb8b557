import { randomUUID } from 'node:crypto';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Refusal } from '../http/reply.ts';
import type { Service } from '../service.ts';
import { VOICE_NOTE } from './recital.ts';
import type { Recording } from './tasks.ts';
import { clonedVoice, readVoice, type Voice } from './voice.ts';

/** Hears an uploaded recording through a short-lived file: the worker thread reads it without a copy. */
export async function hear({ workshop }: Service, recording: File): Promise<Recording> {
  const folder = await mkdtemp(join(tmpdir(), 'kestrane-'));
  try {
    const path = join(folder, randomUUID());
    await writeFile(path, Buffer.from(await recording.arrayBuffer()));
    return await workshop.run('listen', path);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** A take of this service gives its own voice back; any other recording a voice near it. */
export async function cloneVoice(service: Service, recording: File): Promise<Voice> {
  if (recording.size === 0) throw new Refusal(422, 'The recording is empty', { docs_topic: 'INVALID_MEDIA_FILE' });
  return voiceOf(await hear(service, recording));
}

export const voiceOf = ({ notes, hertz, content }: Recording): Voice =>
  readVoice(notes[VOICE_NOTE] ?? '') ?? clonedVoice(hertz, content);
