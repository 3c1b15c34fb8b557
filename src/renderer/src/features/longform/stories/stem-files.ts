/*
 * Names the recordings of a story and brings them into the format the draft asks for, with the WAV
 * itself as the fallback.
 */
import { apiFetch } from '#page/lib/api/client.ts';
import { namedFile } from '#page/lib/files/named-file.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import * as storyRoutes from '#shared/wire/routes/stories.ts';
import { portableFilename } from '#shared/utils/portable-filename.ts';

/**
 * Array.from splits by code point, so the cut after 80 does not halve an emoji. Place 2, "Anna"
 * and "mp3" give story-2-Anna.mp3 before portableFilename sees it.
 */
export const stemFilename = (place: number, name: string, extension: string): string =>
  portableFilename(`story-${place}-${Array.from(name).slice(0, 80).join('')}.${extension}`);

/** A recording in the story's format. Where no MP3 can be made, it stays as it is. */
export async function encodeStem(
  wav: Blob,
  format: LongformDraft['format'],
  signal: AbortSignal,
): Promise<{ audio: Blob; extension: 'mp3' | 'wav' }> {
  if (format !== 'mp3') return { audio: wav, extension: 'wav' };
  const file = namedFile(wav, 'story.wav');
  try {
    const response = await apiFetch(storyRoutes.encode, { form: { file, format, bitrate: '192k' }, signal });
    return { audio: await response.blob(), extension: 'mp3' };
  } catch (error) {
    // A stop is not a failed encoding: it has to reach the caller as an error, or a cancelled run
    // would go on with a WAV.
    if (signal.aborted) throw error;
    return { audio: wav, extension: 'wav' };
  }
}
