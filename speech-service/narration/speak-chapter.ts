/*
 * Goes through the parts of a chapter in order, takes over sound files that are whole and has the
 * others spoken. The paths keep that order, which joining and binding rely on.
 */
import type { Service } from '../service.ts';
import { isWholeSound } from '../sound/whole-sound.ts';
import { lengthOfPart, type Part, type Sound } from './parts.ts';
import { type PartListener, speakPart } from './speak-part.ts';

export interface SpokenChapter {
  paths: string[];
  /** In samples. */
  length: number;
  /** Whether all of it was there before. */
  cached: boolean;
}

/** Speaks the parts of a chapter that are not there yet. */
export async function speakChapter(
  service: Service,
  sound: Sound,
  parts: readonly Part[],
  { signal, ...listener }: PartListener & { signal: AbortSignal },
): Promise<SpokenChapter> {
  const { chapters } = service.library;
  const spoken: SpokenChapter = { paths: [], length: 0, cached: true };
  for (const part of parts) {
    const path = chapters.placeFor(part.file);
    // A damaged file counts as missing and is spoken again. Touching a found one makes it the last
    // that tidying would remove.
    if (chapters.has(part.file) && (await isWholeSound(path))) {
      await chapters.touch(part.file);
      listener.found?.(part.characters);
    } else {
      await speakPart(service, sound, part, signal, listener);
      // One newly spoken part is enough.
      spoken.cached = false;
    }
    spoken.paths.push(path);
    spoken.length += await lengthOfPart(path);
  }
  return spoken;
}
