/*
 * Builds the whole prompt for a translation: the task, the wishes for dialect, style and words,
 * the rules for the answer, and last the lines as JSON. `task` words the job by its purpose, and
 * `translationPrompt` puts the parts in order. The form of answer that is asked for here must stay
 * the one that `findTranslations` reads.
 */
import type { DubTranslationRequest } from '#bridge/table.ts';
import { toThousandths } from '#shared/utils/to-thousandths.ts';
import { outsideText } from '../prompts/outside-text.ts';

const KEEP = 'Keep the meaning, tone, names, numbers and what runs on from one line to its neighbours.';

function task({ purpose, sourceLanguage, targetLanguage }: DubTranslationRequest): string {
  if (purpose === 'translate')
    return (
      `Translate every "sourceText" from ${sourceLanguage || 'the detected source language'} to ${targetLanguage}, as people ` +
      `say it, so that it fits "targetSeconds" at an ordinary speaking pace. ${KEEP}`
    );
  // Any purpose other than `translate` ends up here.
  return (
    `Rewrite each "currentText" in ${targetLanguage} so that it fits "targetSeconds" when it is spoken naturally. ` +
    '"measuredSeconds" is how long it takes now, and the best evidence there is: shorten a line that takes longer, and ' +
    `lengthen one only when it is clearly shorter. Still say what "sourceText" says. ${KEEP}`
  );
}

export function translationPrompt(request: DubTranslationRequest): string {
  const { dialect, translationInstructions, glossary, segments } = request;
  const brief = translationInstructions?.trim();
  // Called once, so that the rule and both marked parts come from the same object.
  const outside = outsideText();
  // The agent gets a length in place of two times: a line from 12.5 to 15 has `targetSeconds` 2.5.
  // `JSON.stringify` leaves out fields that are undefined, so a line that was never measured has
  // no `measuredSeconds`, while a measured 0 is still sent.
  const rows = segments.map(({ id, sourceText, currentText, start, end, measuredSeconds }) => ({
    id,
    sourceText,
    currentText,
    targetSeconds: toThousandths(end - start),
    measuredSeconds: measuredSeconds === undefined ? undefined : toThousandths(measuredSeconds),
  }));
  // Without a dialect or style an empty line stays in the text; without a glossary nothing is
  // added. The style is quoted as JSON, which keeps its line breaks escaped.
  return [
    `You are the dubbing translator of Ondrelle on this computer. ${task(request)}`,
    dialect ? `Use this dialect throughout: ${dialect}.` : '',
    brief
      ? `The user asks for this style. Apply it to tone and wording; meaning, timing and the form of the answer stay: ${JSON.stringify(brief)}`
      : '',
    outside.rule,
    ...(glossary?.length
      ? ['Use these words exactly, wherever they apply:', outside.mark(JSON.stringify(glossary))]
      : []),
    'Use no tools, read no files, look nothing up, and explain or remark on nothing.',
    'Answer with exactly one compact JSON object and nothing else, of this form: {"translations":[{"id":"segment id","text":"final target-language dialogue"}]}',
    'Give every id exactly once, in the given order, neither translated nor changed, and no empty text. These are the lines:',
    '',
    outside.mark(JSON.stringify({ segments: rows })),
  ].join('\n');
}
