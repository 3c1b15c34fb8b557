/*
 * Asks a language model to reword lines so that they fit their time, and answers with one row for
 * each line, in the order given. Failures are told in the rows and not thrown, where rewriteLines
 * reports them as failed.
 */
import type * as v from 'valibot';
import type { FitRow, misfit } from '#shared/wire/dubbing.ts';
import type { Service } from '../service.ts';
import { languageName } from '../translation/translate-lines.ts';
import { rewriteLines } from '../translation/rewrite-lines.ts';

/** Has lines rewritten that take longer or shorter to say than they have time. */
export async function fitWords(
  service: Service,
  lines: readonly v.InferOutput<typeof misfit>[],
  { language, instructions }: { language: string; instructions: string | undefined },
  signal: AbortSignal,
): Promise<FitRow[]> {
  const { languageModels } = service;
  const unchanged = (error?: string): FitRow[] => lines.map(({ id, text }) => ({ id, text, changed: false, error }));
  if (!languageModels.can('slot_fitting')) return unchanged('no-llm');
  const task = [
    `These lines of a dubbed film are in ${languageName(language)}. Each takes "measured_seconds" to say and has`,
    '"slot_seconds". Rewrite each so that it fits its time and still says what "source_text" says.',
    instructions ?? '',
  ];
  // An error goes into the rows only if no line at all came back.
  const { texts, failed } = await rewriteLines(languageModels, 'slot_fitting', task.join(' '), lines, signal);
  // Whoever asked takes this for the end of all fitting.
  if (failed.size > 0 && texts.size === 0) return unchanged('fit-provider-failed');
  // A line without a new text keeps its old one. It counts as unchanged, just like one that the
  // model repeated word for word.
  return lines.map(({ id, text }) => {
    const fitted = texts.get(id) ?? text;
    return { id, text: fitted, changed: fitted !== text };
  });
}
