import { apiFetch } from '../api/client.ts';
import { probeAudioDuration } from '../audio/probe-duration.ts';

/** Frees a recording of noise. Fails unless there is sound in the answer: the recording itself may be deleted after it. */
export async function cleanAudio(audio: Blob, filename: string, signal: AbortSignal): Promise<File> {
  const body = new FormData();
  body.append('audio', audio, filename);
  const answer = await apiFetch('/clean-audio', { method: 'POST', body, signal });
  const name = answer.headers.get('X-Clean-Filename') || 'recording_clean.wav';
  const cleaned = new File([await answer.blob()], name, { type: 'audio/wav' });
  if (!(await probeAudioDuration(cleaned))) throw new Error('The cleaned recording holds no sound');
  return cleaned;
}
