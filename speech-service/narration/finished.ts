import type { FinishedBook as AnsweredBook, RenderSummary } from '#shared/wire/narration.ts';
import { requireEngine } from '../engines/catalogue.ts';
import type { Order } from './order.ts';

/** A finished book, with what it was made of. */
export interface FinishedBook extends Required<Pick<AnsweredBook, 'job_id' | 'output' | 'duration_s' | 'chapters'>> {
  type: Order['type'];
  title: string;
  created_at: number;
  summary: Required<RenderSummary> & {
    voices: readonly { id: string; name: string }[];
    speeds: readonly number[];
    engine: string;
    language: string;
    format: string;
    lines: number;
    words: number;
    chapter_titles: readonly string[];
    options: Readonly<Record<string, unknown>>;
  };
}

const countWords = (text: string) => text.match(/[\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*/gu)?.length ?? 0;

/** What of an order is worth knowing once its book is there. */
export function summarise({ engine, made, binding, chapters }: Order): FinishedBook['summary'] {
  const lines = chapters.flatMap((chapter) => chapter.lines).filter(({ text }) => text !== '');
  return {
    // Books that were begun by an earlier version don't tell.
    voices: made?.speakers ?? [],
    speeds: [...new Set(lines.map(({ speed }) => speed))],
    engine: requireEngine(engine).display_name,
    language: [...new Set(chapters.map(({ language }) => language))].join(', '),
    format: binding.format,
    lines: lines.length,
    words: lines.reduce((sum, { text }) => sum + countWords(text), 0),
    chapter_titles: chapters.map(({ title }) => title),
    options: made?.options ?? {},
  };
}
