import { phrase } from '../texts.ts';

/** What has to be understood in the language of whoever writes. */
export const DENYING = [phrase('not, no, without, never'), phrase('and, or'), phrase('but')];

export const WORD = /[\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*/gu;
const NEGATION = /^(?:not|no|non|never|neither|without|hardly|\w+n['’]t)$/;
const JOINT = /^(?:and|or|nor)$/;
const CLAUSE_END = /([,.;:!?()،؛؟，。；、।]|\bbut\b)/i;

/** How many words the phrase has that starts at a word; 0 where none does. */
type PhraseLength = (words: readonly string[], at: number) => number;

/** The next phrase is meant, with those that are joined to it: "not old or shrill". */
function endOfDenied(words: readonly string[], from: number, lengthAt: PhraseLength) {
  let at = from;
  while (at < words.length && !JOINT.test(words[at]!) && lengthAt(words, at) === 0) at++;
  let next = at;
  while (lengthAt(words, next) > 0) {
    at = next + lengthAt(words, next);
    next = at;
    while (JOINT.test(words[next] ?? '')) next++;
    if (next === at) break;
  }
  return at;
}

/** Takes out of a description what is not to be heard. Its phrases are in English. */
export function withoutDenied(text: string, lengthAt: PhraseLength) {
  const denied: string[] = [];
  const cut = (clause: string): string => {
    const found = [...clause.matchAll(WORD)];
    const words = found.map(([word]) => word.toLowerCase());
    const start = words.findIndex((word) => NEGATION.test(word));
    if (start < 0) return clause;
    const end = endOfDenied(words, start + 1, lengthAt);
    denied.push(words.slice(start, end).join(' '));
    return clause.slice(0, found[start]!.index) + cut(clause.slice(found[end]?.index ?? clause.length));
  };
  return { kept: text.split(CLAUSE_END).map(cut).join(''), denied };
}
