/*
 * Speaks one chapter of an order into the library's chapter folder and answers with the place its
 * sound is asked for by. `partsOf` and `speakChapter` do the same work here as for a whole book,
 * so parts that already exist are not spoken again. A chapter of several parts also gets one
 * joined file beside them.
 */
import { createReadStream } from 'node:fs';
import { replaceWhole } from '#node/files/replace-whole.ts';
import type { ChapterPreview } from '#shared/wire/narration.ts';
import { WAV_HEADER_SIZE } from '#shared/utils/wav-header.ts';
import { digest } from '../state/digest.ts';
import type { Call } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { loadModel } from '../studio/studio.ts';
import { OUTPUT_RATE } from '../sound/rates.ts';
import { writeWavPieces } from '../sound/wav-pieces.ts';
import { say } from '../texts.ts';
import { tidyLibrary } from './library.ts';
import { lengthOfPart, partsOf, type Sound } from './parts.ts';
import { speakChapter, type SpokenChapter } from './speak-chapter.ts';

/** Speaks one chapter. The book takes over its parts as they are. */
export function previewChapter({ service, signal }: Call, sound: Sound, index: number): Promise<ChapterPreview> {
  const { library, activity } = service;
  const parts = partsOf(service, sound)[index];
  if (!parts) throw new Refusal(404, say('The manuscript has no such chapter'));
  return activity.during('preview', async () => {
    await loadModel(service, signal);
    const chapter = await speakChapter(service, sound, parts, { signal });
    const names = parts.map(({ file }) => file);
    // The name follows from the part names in their order, so a chapter with one changed part gets
    // another file. A single part is served as it is.
    const file = names.length === 1 ? names[0]! : `${digest(names)}.wav`;
    if (parts.length > 1) await join(chapter, library.chapters.placeFor(file));
    // Whoever corrects a chapter hears it again and again, long before the book is made.
    await tidyLibrary(service);
    return { title: sound.chapters[index]!.title, output: `chapters/${file}` };
  });
}

/** Players take one file only. */
function join({ paths }: SpokenChapter, to: string): Promise<void> {
  return replaceWhole(to, (draft) =>
    writeWavPieces(draft, { sampleRate: OUTPUT_RATE }, async (add) => {
      for (const path of paths) {
        // `end` is inclusive, hence the 1 taken off: 1000 samples of two bytes end 1999 bytes
        // after the first.
        const end = WAV_HEADER_SIZE + (await lengthOfPart(path)) * 2 - 1;
        for await (const piece of createReadStream(path, { start: WAV_HEADER_SIZE, end })) await add(piece as Buffer);
      }
    }),
  );
}
