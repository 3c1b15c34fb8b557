import type { DubSegment } from '#shared/wire/dub-line.ts';
import { withOriginalCueSource, withoutCueSource } from './cue-sources.ts';
import { findingsIn } from './findings.ts';
import { withFields } from './line-fields.ts';

/** What the film says. Only a translation stands in a line that is silent there. */
export function sourceText({ text_original: original, text, translations = {} }: DubSegment): string {
  return original || (Object.values(translations).includes(text) ? '' : text);
}

/**
 * The line with other words. What is known of who speaks which of them holds for the old ones; of the source's words it
 * is known apart.
 */
export function withWords(line: DubSegment, text: string): DubSegment {
  if (text === line.text) return line;
  const parts = text === line.text_original ? line.merge_parts_original : undefined;
  return withFields(line, { text, merge_parts: parts });
}

/**
 * The line as it shows in a language: translated, or else in the words of its source. What is known of the words goes
 * with them, so it has to be told which language showed `before`.
 */
export function lineIn(line: DubSegment, code: string, before: string | undefined): DubSegment {
  const translation = line.translations?.[code];
  const shown = withFields(withWords(line, translation || sourceText(line)), {
    agent_generated_lang: line.agent_generated_langs?.includes(code) ? code : undefined,
    ...findingsIn(line, code, before),
  });
  return translation ? withoutCueSource(shown) : withOriginalCueSource(shown);
}

/** Of the source's lines or of another language's. */
export const linesIn = (lines: readonly DubSegment[], code: string, before: string | undefined): DubSegment[] =>
  lines.map((line) => lineIn(line, code, before));
