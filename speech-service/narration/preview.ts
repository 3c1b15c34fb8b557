import type { Call } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import { loadModel } from '../speech/studio.ts';
import { chapterFiles, type Sound } from './chapter-files.ts';
import { speakChapter } from './speak-chapter.ts';

/** Speaks one chapter. The book takes it over as it is. */
export function previewChapter({ service, signal }: Call, order: Sound, index: number) {
  const { library, activity } = service;
  const chapter = order.chapters[index];
  if (!chapter) throw new Refusal(404, 'The manuscript has no such chapter');
  const name = chapterFiles(service, order)[index]!;
  return activity.during('preview', async () => {
    await loadModel(service, signal);
    if (library.chapters.has(name)) await library.chapters.touch(name);
    else await speakChapter(service, order, chapter, library.chapters.placeFor(name), signal);
    return { title: chapter.title, output: `chapters/${name}` };
  });
}
