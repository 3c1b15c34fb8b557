import { tr } from '#page/i18n/index.ts';
import type { TranscriptionEntry } from '../dictation/transcription-history.ts';
import { saveLocalFile } from '../files/save.ts';
import { tellSaved, tellSaveFailure } from '../files/tell-saved.ts';
import { localStamp } from '../format/local-stamp.ts';
import { toast } from '../toast.ts';
import { formatTranscriptExport } from './transcript-text.ts';

/** Saves transcripts as one text file, and says what became of it. */
export async function exportTranscripts(entries: readonly Partial<TranscriptionEntry>[]): Promise<void> {
  const file = new Blob([formatTranscriptExport(entries)], { type: 'text/plain;charset=utf-8' });
  try {
    const saved = await saveLocalFile(file, `transcriptions_${localStamp().slice(0, 10)}.txt`);
    if ('path' in saved) tellSaved(saved);
    // Nobody knows where a browser puts its downloads.
    else if (!saved.canceled) toast.success(tr('transcriptions.exported'));
  } catch (error) {
    tellSaveFailure(error);
  }
}
