import { languageByLetters, languageByWords, languagesWithWords } from '#shared/utils/guess-language.ts';

const SAMPLES = 15;
const LENGTH = 1000;

/**
 * The English name of the language a text is written in. Books open with notes in other languages and quote them, so
 * most of several places decide. `usual`: what else it may be in when it is too short to tell.
 */
export function languageOfText(text: string, usual: string): string {
  const known = languagesWithWords.includes(usual) ? usual : undefined;
  const votes = new Map<string, number>();
  for (let from = 0; from < text.length; from += Math.max(LENGTH, text.length / SAMPLES)) {
    const sample = text.slice(from, from + LENGTH).normalize();
    const language = languageByLetters(sample) ?? languageByWords(sample, known);
    votes.set(language, (votes.get(language) ?? 0) + 1);
  }
  const [most = usual] = [...votes].toSorted(([, one], [, other]) => other - one)[0] ?? [];
  return most;
}
