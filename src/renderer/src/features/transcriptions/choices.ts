import { storedStore } from '#page/lib/storage/stored-store.ts';
import type { TranscriptionMode } from '#page/lib/transcripts/transcription-job.ts';

export const modeStore = storedStore<TranscriptionMode>(
  'ondrelle.transcription.mode',
  (stored) => (stored === 'accurate' ? 'accurate' : 'fast'),
  (mode) => mode,
);

/** Whether speakers are told apart. */
export const diarizeStore = storedStore<boolean>(
  'ondrelle.transcription.diarize',
  (stored) => stored === '1',
  (on) => (on ? '1' : '0'),
);
