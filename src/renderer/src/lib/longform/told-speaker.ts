import { i18n, tr } from '#page/i18n/index.ts';
import { asPattern, BLANKLESS, wordsIn } from '#shared/utils/listed-words.ts';

/** In scripts without capital letters a name is a single word. */
const NAME = String.raw`(\p{Lu}[\p{L}\p{M}’'-]*(?: \p{Lu}[\p{L}\p{M}’'-]*)*|\p{Lo}[\p{Lo}\p{Lm}\p{M}]*?)`;
/** Arabic writes "and" and "so" together with the next word. */
const ARABIC_AND = '[وف]?';
/** Many languages leave the pronoun out: "«Sí», dijo." */
const NOBODY_NAMED = String.raw`(?=\s*(?:[^\p{L}\p{M}\s]|$))`;

interface Telling {
  before: RegExp;
  after: RegExp;
  pronouns: ReadonlySet<string>;
  tellers: ReadonlySet<string>;
}

const listOf = (text: string) => wordsIn(text.toLowerCase());

function readTelling(verbs: string): Telling {
  const patterns = listOf(verbs)
    .flatMap((verb) =>
      verb.includes('*') ? [verb] : [verb, ...(BLANKLESS.test(verb) ? [`*${verb}`] : [`${verb} *`, `* ${verb}`])],
    )
    .toSorted((one, other) => other.length - one.length)
    // A sentence may begin with the verb.
    .map((verb) => asPattern(verb).replace(/^\p{L}/u, (first) => `[${first}${first.toUpperCase()}]`))
    .map((verb) =>
      verb.includes('*')
        ? verb.replace('*', () => NAME) + (BLANKLESS.test(verb) ? '' : String.raw`(?![\p{L}\p{M}])`)
        : verb + NOBODY_NAMED,
    );
  const any = patterns.join('|');
  return {
    before: new RegExp(String.raw`(?<![\p{L}\p{M}])${ARABIC_AND}(?:${any})\s*[,:，：。]?\s*$`, 'u'),
    after: new RegExp(String.raw`^[\s,،、，–—-]*${ARABIC_AND}(?:${any})`, 'u'),
    pronouns: new Set(listOf(tr('stories.speech_pronouns'))),
    tellers: new Set(listOf(tr('stories.speech_tellers'))),
  };
}

/** By the text: the language may be chosen before its own words are there. */
let read: { verbs: string; telling: Telling } | undefined;

/**
 * Who speaks a quote, as the narration before or after it tells in the language of the page. English has finer rules of
 * its own, which always count.
 */
export function toldSpeaker(narration: string, side: 'before' | 'after'): string | undefined {
  if (i18n.language === 'en') return undefined;
  const verbs = tr('stories.speech_verbs');
  if (read?.verbs !== verbs) read = { verbs, telling: readTelling(verbs) };
  const { pronouns, tellers, [side]: pattern } = read.telling;
  const told = pattern.exec(side === 'before' ? narration.slice(-NEAR) : narration.slice(0, NEAR));
  if (!told) return undefined;
  const name = told.slice(1).find(Boolean) ?? 'he';
  const word = name.toLowerCase();
  return tellers.has(word) ? 'I' : pronouns.has(word) ? 'he' : name;
}

/** A name and its verb stand in this many characters. */
const NEAR = 100;
