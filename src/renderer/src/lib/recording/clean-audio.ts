import { apiFetch } from '../api/client.ts';

/** Frees a recording of noise. */
export async function cleanAudio(audio: Blob, filename: string, signal: AbortSignal): Promise<File> {
  const body = new FormData();
  body.append('audio', audio, filename);
  const answer = await apiFetch('/clean-audio', { method: 'POST', body, signal });
  const name = answer.headers.get('X-Clean-Filename') || 'recording_clean.wav';
  return new File([await answer.blob()], name, { type: 'audio/wav' });
}
