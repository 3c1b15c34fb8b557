import * as v from 'valibot';
import { growing, ifSound, soundEntries, soundValues, usually, word } from '#shared/utils/stored.ts';
import { requireEngine } from '../engines/catalogue.ts';
import { shownName } from '../studio/voices.ts';
import { sayIn } from '../texts.ts';
import type { Order } from './order.ts';

const summary = growing({
  voices: soundEntries(growing({ id: v.string(), name: v.string() })),
  speeds: soundEntries(v.number()),
  engine: usually(v.string(), ''),
  language: usually(v.string(), ''),
  format: usually(v.string(), ''),
  lines: usually(v.number(), 0),
  words: usually(v.number(), 0),
  chapter_titles: soundEntries(v.string()),
  options: soundValues(v.unknown()),
});

/** A finished book, with what it was made of. */
export const finishedBook = growing({
  job_id: v.string(),
  type: word<Order['type']>(),
  title: v.string(),
  /** The name of its file. */
  output: v.string(),
  created_at: v.number(),
  duration_s: ifSound(v.number()),
  chapters: ifSound(v.number()),
  summary: ifSound(summary),
});
export type FinishedBook = v.InferOutput<typeof finishedBook>;

/** For whoever asks: of its names, only those that people gave are the same in every language. */
export const presentBook = ({ summary, ...book }: FinishedBook): FinishedBook => ({
  ...book,
  summary: summary && {
    ...sayIn(summary, 'engine'),
    voices: summary.voices.map((voice) => ({ ...voice, name: shownName(voice) })),
  },
});

const countWords = (text: string) => text.match(/[\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*/gu)?.length ?? 0;

/** What of an order is worth knowing once its book is there. */
export function summarise({ engine, made, binding, chapters }: Order): v.InferOutput<typeof summary> {
  const lines = chapters.flatMap((chapter) => chapter.lines).filter(({ text }) => text !== '');
  return {
    // Books that were begun by an earlier version don't tell.
    voices: [...(made?.speakers ?? [])],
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
