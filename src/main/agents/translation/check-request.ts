/*
 * Throws at the first rule that a translation request breaks, before a turn is taken or a program
 * started for it.
 */
import type { DubTranslationRequest } from '#bridge/table.ts';
import { MAX_AGENT_BYTES, MAX_AGENT_LINES } from '#shared/utils/agent-limits.ts';

/** What the form of a request says nothing about. */
export function checkTranslationRequest({ segments }: DubTranslationRequest): void {
  if (segments.length === 0) throw new Error('No segments to translate');
  if (segments.length > MAX_AGENT_LINES) throw new Error('Too many segments for one agent translation');
  // Answers are matched to lines by id. The ids a, b, a make a set of 2 for 3 segments and are
  // refused.
  if (new Set(segments.map(({ id }) => id)).size < segments.length) throw new Error('Invalid or duplicate segment id');
  if (segments.some(({ start, end }) => end <= start)) throw new Error('Invalid segment timing');
  const text = segments.map(({ sourceText, currentText = '' }) => sourceText + currentText).join('');
  if (Buffer.byteLength(text) > MAX_AGENT_BYTES) throw new Error('Agent translation input is too large');
}
