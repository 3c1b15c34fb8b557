import type { SourceLine } from '#shared/wire/dubbing.ts';
import type { Service } from '../service.ts';
import { rewriteLines } from '../translation/rewrite-lines.ts';
import { languageName } from '../translation/translate-lines.ts';
import { findUntouched } from '../translation/untouched.ts';
import { fitWords } from './fit-words.ts';
import { estimateSeconds, planLine } from './speaking-time.ts';

/** A line with the translation that it has so far. */
export interface Draft {
  line: SourceLine;
  text: string;
}

interface Task {
  source: string;
  target: string;
  /** What holds for every translation of this film. */
  rules: string;
}

/** Takes new wordings. A line without one, or with its source's words in place of one, keeps what it has. */
function withWordings(drafts: readonly Draft[], wordings: ReadonlyMap<string, string>, task: Task): Draft[] {
  const untouched = findUntouched(
    drafts.map(({ line }) => line.text),
    drafts.map(({ line }) => wordings.get(line.id)),
    task,
  );
  return drafts.map(({ line, text }, at) => ({
    line,
    text: (untouched.has(at) ? undefined : wordings.get(line.id)) ?? text,
  }));
}

/** Has a language model read the translations a second time. */
export async function reviewDrafts(
  { languageModels }: Service,
  drafts: readonly Draft[],
  task: Task,
  signal: AbortSignal,
): Promise<Draft[]> {
  const request = `These lines of a film were translated from ${languageName(task.source)} ("source_text") into \
${languageName(task.target)} ("text"), to be spoken by actors. Read each translation again: mend mistakes, and whatever nobody \
would say like that. Repeat those that are good as they are. ${task.rules}`;
  const lines = drafts.map(({ line, text }) => ({ ...line, source_text: line.text, text }));
  const { texts } = await rewriteLines(languageModels, 'cinematic_translation', request, lines, signal);
  return withWordings(drafts, texts, task);
}

/** Has translations that take too long to say written shorter. */
export async function fitDrafts(
  service: Service,
  drafts: readonly Draft[],
  task: Task,
  signal: AbortSignal,
): Promise<Draft[]> {
  const long = drafts.flatMap(({ line: { id, text: source_text, slot_seconds }, text }) =>
    typeof slot_seconds === 'number' && planLine(text, slot_seconds).plan.status !== 'fits'
      ? { id, text, source_text, slot_seconds, measured_seconds: estimateSeconds(text) }
      : [],
  );
  const before = new Map(long.map(({ id, measured_seconds }) => [id, measured_seconds]));
  const rows = await fitWords(service, long, { language: task.target, instructions: task.rules }, signal);
  const shorter = rows.flatMap(({ id, text }) =>
    text && estimateSeconds(text) < (before.get(id) ?? 0) ? [[id, text] as const] : [],
  );
  return withWordings(drafts, new Map(shorter), task);
}
