import { parseScriptToSpans, type ChapterPlan } from '#shared/utils/manuscript/spans.ts';
import { pronouncer } from '../pronunciation/pronouncer.ts';
import { chapterName } from './chapter-name.ts';

/** The chapters of a manuscript, with its words as they are to be pronounced. */
export function planBook({
  text,
  lexicon,
}: {
  text: string;
  lexicon: Readonly<Record<string, unknown>>;
}): ChapterPlan[] {
  const pronounce = pronouncer(lexicon);
  return parseScriptToSpans(text, { chapterName }).map(({ title, spans }) => ({
    title,
    spans: spans.map((span) => ({ ...span, text: pronounce(span.text) })),
  }));
}
