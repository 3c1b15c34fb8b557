import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { waitingSpeech } from '#page/lib/recording/waiting-sounds.ts';
import { startTranscription, transcriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { diarizeStore, modeStore } from '../choices.ts';

/** A copy of more would fill somebody's disk. */
const MOST_COPIED_BYTES = 2 ** 30;

async function write(audio: File): Promise<void> {
  const outcome = await startTranscription(audio, modeStore.getState(), { diarize: diarizeStore.getState() });
  // The page then says what is missing.
  if (outcome === 'not-ready') await queryClient.invalidateQueries({ queryKey: queryKeys.transcriptionReadiness });
}

/** Writes a recording down as it is chosen now. */
export const transcribe = (audio: File): void => runRendererTask('Transcribe a recording', () => write(audio));

/** After a quit or a crash in the middle of an hour of speech, its recording is still at hand and can go on. */
export const transcribeChosen = (audio: File): void =>
  runRendererTask('Transcribe a file', async () => {
    if (audio.size <= MOST_COPIED_BYTES) waitingSpeech.keep(audio);
    await write(audio);
    const { error, unsaved } = transcriptionJob.getState();
    // Of a lost one the copy may be all that is left.
    const isAwaited = error?.interrupted || error?.lost || unsaved.some(({ recording }) => recording === audio);
    if (!isAwaited) waitingSpeech.letGo(audio);
  });

/** What was recorded here exists nowhere else: it waits on the disk until it has become a text. */
export function transcribeRecorded(sound: File): void {
  waitingSpeech.keep(sound);
  transcribe(sound);
}
