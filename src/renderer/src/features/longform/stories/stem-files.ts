import { apiFetch } from '#page/lib/api/client.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { portableFilename } from '#shared/utils/portable-filename.ts';

export const stemFilename = (place: number, name: string, extension: string): string =>
  portableFilename(`story-${place}-${Array.from(name).slice(0, 80).join('')}.${extension}`);

/** A recording in the story's format. Where no MP3 can be made, it stays as it is. */
export async function encodeStem(
  wav: Blob,
  format: LongformDraft['format'],
  signal: AbortSignal,
): Promise<{ audio: Blob; extension: 'mp3' | 'wav' }> {
  if (format !== 'mp3') return { audio: wav, extension: 'wav' };
  const body = new FormData();
  body.set('file', wav, 'story.wav');
  body.set('format', 'mp3');
  body.set('bitrate', '192k');
  try {
    const response = await apiFetch('/stories/encode', { method: 'POST', body, signal });
    return { audio: await response.blob(), extension: 'mp3' };
  } catch (error) {
    if (signal.aborted) throw error;
    return { audio: wav, extension: 'wav' };
  }
}
