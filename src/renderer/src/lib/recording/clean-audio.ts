import { apiFetch } from '../api/client.ts';
import { probeAudioDuration } from '../audio/probe-duration.ts';
import { CLEAN_NAME_HEADER } from '#shared/wire/answer-headers.ts';
import * as cleaningRoutes from '#shared/wire/routes/clean-audio.ts';
import { namedFile } from '../files/named-file.ts';

/** Frees a recording of noise. Fails unless there is sound in the answer: the recording itself may be deleted after it. */
export async function cleanAudio(audio: Blob, filename: string, signal: AbortSignal): Promise<File> {
  const form = { audio: namedFile(audio, filename) };
  const answer = await apiFetch(cleaningRoutes.clean, { form, signal });
  const name = answer.headers.get(CLEAN_NAME_HEADER) || 'recording_clean.wav';
  const cleaned = new File([await answer.blob()], name, { type: 'audio/wav' });
  if (!(await probeAudioDuration(cleaned))) throw new Error('The cleaned recording holds no sound');
  return cleaned;
}
