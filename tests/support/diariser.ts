/*
 * Gets a speech service ready to tell speakers apart, going only through its own HTTP interface.
 */
import { expect } from 'vitest';
import type { Speech } from './speech.ts';

/** Installs and chooses an engine that tells speakers apart. */
export async function installDiariser(speech: Pick<Speech, 'post'>): Promise<void> {
  await speech.post('/engines/audiocpp/runtime/install', {});
  await speech.post('/models/install', { repo_id: 'audio-cpp/audio.cpp-gguf' });
  const choose = () => speech.post('/engines/diarisation/select', { engine_id: 'audiocpp-sortformer' });
  // Choosing is repeated until it answers 200, so callers continue with the engine selected.
  await expect.poll(async () => (await choose()).status).toBe(200);
}
