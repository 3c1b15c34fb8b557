/*
 * Shortens a line's text until its estimated speaking time fits its slot. Text that is too long
 * goes to the language model first, if one may be used, and what is still too long then goes to
 * wordingWithin. Nothing is spoken here: every time is an estimate made from the text. A line that
 * stays too long is still returned, with an error that tells by how much.
 */
import type { Service } from '../service.ts';
import { commonCode } from '../speech/languages.ts';
import { say, sayFigure } from '../texts.ts';
import { fitWords } from './fit-words.ts';
import { wordingWithin } from './shorten.ts';
import { estimateSeconds } from './speaking-time.ts';

/** A language model that misses the time again and again won't find it. */
const MOST_TRIES = 3;

interface Wording {
  text: string;
  seconds: number;
  attempts: number;
  method: string;
}

/** Brings a line into its time, by a language model where one may, else by leaving out what nobody misses. */
export async function fitText(
  service: Service,
  { text, slot, language: wanted }: { text: string; slot: number; language: string | undefined },
  signal: AbortSignal,
) {
  const language = wanted ?? commonCode('Auto', text) ?? 'en';
  const given = { text, seconds: estimateSeconds(text), attempts: 0, method: say('as it is') };
  const asked = given.seconds > slot ? await ask(service, given, slot, language, signal) : given;
  const fitted = asked.seconds > slot ? shorten(asked, slot, language) : asked;
  const over = fitted.seconds - slot;
  // 2.04 s in a slot of 2 s gives a ratio of 1.02 and no error, since 0.04 s is within the
  // tolerance; 2.2 s gives 1.1 and an error.
  return {
    method: fitted.method,
    ratio: Math.round((fitted.seconds / slot) * 100) / 100,
    attempts: fitted.attempts,
    text: fitted.text,
    ...(over > 0.05 && { error: tellOverrun(service, over) }),
  };
}

function tellOverrun({ languageModels }: Service, seconds: number) {
  const over = { seconds: sayFigure(seconds) };
  return languageModels.can('slot_fitting')
    ? say('This line takes {{seconds}} s too long. Give it more time, or leave something out.', over)
    : say(
        'This line takes {{seconds}} s too long. Give it more time, leave something out, or connect a language model in the settings, which finds shorter wordings.',
        over,
      );
}

async function ask(service: Service, given: Wording, slot: number, language: string, signal: AbortSignal) {
  let best = given;
  if (!service.languageModels.can('slot_fitting')) return best;
  // Each round starts from the best wording so far, but sends the first text along as the source,
  // so that the meaning doesn't drift from round to round.
  for (let attempts = 1; attempts <= MOST_TRIES && best.seconds > slot; attempts++) {
    const line = {
      id: '1',
      text: best.text,
      source_text: given.text,
      slot_seconds: slot,
      measured_seconds: best.seconds,
    };
    const [answer] = await fitWords(service, [line], { language, instructions: undefined }, signal);
    if (!answer?.changed) break;
    const seconds = estimateSeconds(answer.text);
    // A wording that isn't shorter is dropped. The attempts noted are the round that found the
    // best one: if only the first of three helped, that is 1.
    if (seconds < best.seconds) best = { text: answer.text, seconds, attempts, method: say('language model') };
  }
  return best;
}

/**
 * Goes on from the model's best wording, and adds its tries to the model's. Without a try the
 * wording keeps its method.
 */
function shorten(given: Wording, slot: number, language: string): Wording {
  const { text, seconds, tries } = wordingWithin(slot, given.text, language);
  return tries === 0 ? given : { text, seconds, attempts: given.attempts + tries, method: say('shorter wording') };
}
