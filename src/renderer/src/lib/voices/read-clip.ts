import { tr } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { probeAudioDuration } from '#page/lib/audio/probe-duration.ts';
import { withoutEnding } from '#page/lib/files/without-ending.ts';
import { cleanAudio } from '#page/lib/recording/clean-audio.ts';
import type { ReferencePickResult } from './reference-clip.ts';

type ReadClip = Pick<ReferencePickResult, 'durationSeconds' | 'unreadable' | 'playable'>;

/** Makes sure that a clip can be heard, and measures it. */
export async function readClip(file: File): Promise<ReadClip> {
  const durationSeconds = await probeAudioDuration(file);
  if (durationSeconds !== null) return { durationSeconds };
  const { openRecording } = await import('#page/lib/audio/open-recording.ts');
  const recording = await openRecording(file).catch(() => null);
  if (recording) return { durationSeconds: recording.duration };
  try {
    // The backend knows more formats than the window. What it gives back can also be played here.
    const sound = await cleanAudio(file, file.name, new AbortController().signal);
    const playable = new File([sound], `${withoutEnding(file.name)}.wav`, { type: sound.type });
    return { playable, durationSeconds: await probeAudioDuration(playable) };
  } catch (error) {
    const refusal = error instanceof ApiError && error.status === 422 ? error.detail : null;
    return { durationSeconds: null, unreadable: refusal ?? tr('trimmer.audio_load_failed') };
  }
}
