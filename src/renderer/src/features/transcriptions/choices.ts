import { storedStore } from '#page/lib/storage/stored-store.ts';
import type { TranscriptionMode } from '#page/lib/transcripts/transcription-job.ts';

export const modeStore = storedStore<TranscriptionMode>(
  'ondrelle.transcription.mode',
  (stored) => (stored === 'accurate' ? 'accurate' : 'fast'),
  (mode) => mode,
);

/** The models with which speech is written down in that mode. `rough`: there is none yet, and one for recordings serves both. */
export const modelFamily = (mode: TranscriptionMode, rough = false) =>
  mode === 'fast' && !rough ? 'dictation' : 'asr';

/** Whether speakers are told apart. */
export const diarizeStore = storedStore<boolean>(
  'ondrelle.transcription.diarize',
  (stored) => stored === '1',
  (on) => (on ? '1' : '0'),
);
