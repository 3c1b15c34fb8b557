import type { Service } from '../service.ts';
import { isWholeSound } from '../speech/whole-sound.ts';
import { lengthOfPart, type Part, type Sound } from './parts.ts';
import { speakPart } from './speak-part.ts';

export interface SpokenChapter {
  paths: string[];
  /** In samples. */
  length: number;
  /** Whether all of it was there before. */
  cached: boolean;
}

interface Listener {
  signal: AbortSignal;
  /** Of each stretch that is spoken. */
  heard?: (characters: number, seconds: number) => void;
  /** Of what was there before. */
  found?: (characters: number) => void;
}

/** Speaks the parts of a chapter that are not there yet. */
export async function speakChapter(
  service: Service,
  sound: Sound,
  parts: readonly Part[],
  { signal, heard, found }: Listener,
): Promise<SpokenChapter> {
  const { chapters } = service.library;
  const spoken: SpokenChapter = { paths: [], length: 0, cached: true };
  for (const part of parts) {
    const path = chapters.placeFor(part.file);
    if (chapters.has(part.file) && (await isWholeSound(path))) {
      await chapters.touch(part.file);
      found?.(part.characters);
    } else {
      await speakPart(service, sound, part, path, signal, heard);
      spoken.cached = false;
    }
    spoken.paths.push(path);
    spoken.length += await lengthOfPart(path);
  }
  return spoken;
}
