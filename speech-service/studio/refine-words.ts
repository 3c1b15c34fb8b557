/*
 * Turns dictated words into text fit to read, in up to two passes. Spoken punctuation is replaced
 * by rule first, if that is chosen; then a language model may rewrite the result as a single line
 * within a time limit. The rewrite is an extra: when it fails or comes too late, the caller still
 * gets the text of the first pass.
 */
import type { Refinement } from '#shared/wire/dictation.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import type { Service } from '../service.ts';
import { languageOf } from '../speech/languages.ts';
import { rewriteLines } from '../translation/rewrite-lines.ts';

type WordChoices = Pick<Refinement, 'smart_cleanup' | 'self_correction' | 'preserve_technical' | 'spoken_punctuation'>;

export const USUAL_CHOICES: WordChoices = {
  smart_cleanup: true,
  self_correction: true,
  preserve_technical: true,
  spoken_punctuation: false,
};

const MARKS: Record<string, string> = { comma: ',', period: '.', 'question mark': '?' };

/** "Dear Ines comma new line" as it is meant. */
export function writePunctuation(text: string): string {
  // The replaced words are English, so a text taken for another language stays as it is.
  if (languageOf('Auto', text, 'English')?.name !== 'English') return text;
  // Capitals come last because they look for the marks put in before: "stop period go on" becomes
  // "stop. go on", then "stop. Go on". A comma raises no letter.
  return text
    .replace(/[ ,.]*\b(comma|period|question mark)\b[.,]?/gi, (_, name: string) => MARKS[name.toLowerCase()]!)
    .replace(/ *\bnew line\b[.,]? */gi, '\n')
    .replace(/([.?\n]\s*)(\p{Ll})/gu, (_, before: string, letter: string) => before + letter.toUpperCase());
}

const describeTask = ({ smart_cleanup, self_correction, preserve_technical }: WordChoices) =>
  [
    'Each line was dictated. Write it in its own language as the speaker wants it to be read: mend slips and punctuation, and add nothing.',
    smart_cleanup && 'Leave out filler words and false starts.',
    self_correction && 'Where the speaker corrects themselves, keep only what they meant in the end.',
    preserve_technical && 'Keep technical terms, names, commands and file names exactly as they are.',
  ]
    .filter(Boolean)
    .join(' ');

/**
 * Stored choices override the usual ones key by key.
 */
export const wordChoices = ({ preferences }: Service): WordChoices => ({
  ...USUAL_CHOICES,
  ...preferences.choices.dictated_words,
});

/** What was said, and where a language model cleans it up before the limit, the result of that beside it. */
export async function refineWords(
  service: Service,
  said: string,
  signal: AbortSignal,
  limit: AbortSignal,
): Promise<{ text: string } & Pick<TranscriptionResult, 'refined_text'>> {
  const choices = wordChoices(service);
  const text = choices.spoken_punctuation ? writePunctuation(said) : said;
  // Leaving here keeps the outcome of the last refinement that was tried.
  if (limit.aborted || !service.languageModels.can('dictation_refinement')) return { text };
  const both = AbortSignal.any([signal, limit]);
  const lines = [{ id: '1', text }];
  const answer = await rewriteLines(
    service.languageModels,
    'dictation_refinement',
    describeTask(choices),
    lines,
    both,
  ).catch(() => undefined);
  // The catch above swallows every error, so a caller who gave up is noticed here, before the
  // outcome is recorded as a failure.
  signal.throwIfAborted();
  const refined_text = answer?.texts.get('1');
  const reason = limit.aborted ? 'timeout' : 'error';
  // An empty rewrite counts as failed too.
  service.lastRefinement = { ok: Boolean(refined_text), ...(!refined_text && { reason }), at: Date.now() / 1000 };
  return refined_text ? { text, refined_text } : { text };
}
