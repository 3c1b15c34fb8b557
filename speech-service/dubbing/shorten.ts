import { estimateSeconds } from './speaking-time.ts';

interface Wordings {
  /** What is written, and a shorter way to say the same. */
  shorter: Record<string, string>;
  /** Words before others that nobody misses. */
  spare: readonly string[];
  /** Asides of a sentence, which cost more. */
  asides?: readonly RegExp[];
}

const WORDINGS: Record<string, Wordings> = {
  en: {
    shorter: {
      'due to the fact that': 'because',
      'because of the fact that': 'because',
      'despite the fact that': 'although',
      'in spite of the fact that': 'although',
      'at this point in time': 'now',
      'at the present time': 'now',
      'until such time as': 'until',
      'for the purpose of': 'for',
      'in the event that': 'if',
      'a large number of': 'many',
      'in the near future': 'soon',
      'with regard to': 'about',
      'in order to': 'to',
      'is able to': 'can',
      'are able to': 'can',
      'am able to': 'can',
      'prior to': 'before',
      'would like to': 'want to',
      approximately: 'about',
      immediately: 'at once',
      nevertheless: 'still',
      numerous: 'many',
      sufficient: 'enough',
      therefore: 'so',
      'does not': 'doesn’t',
      'do not': 'don’t',
      'did not': 'didn’t',
      'would not': 'wouldn’t',
      'could not': 'couldn’t',
      'should not': 'shouldn’t',
      'will not': 'won’t',
      'have not': 'haven’t',
      'has not': 'hasn’t',
      'is not': 'isn’t',
      'are not': 'aren’t',
      'was not': 'wasn’t',
      'were not': 'weren’t',
      cannot: 'can’t',
    },
    spare: [
      'as a matter of fact,',
      'to be honest,',
      'of course,',
      'you know,',
      'I mean,',
      'well,',
      'absolutely',
      'completely',
      'literally',
      'basically',
      'actually',
      'really',
      'very',
      'just',
    ],
    asides: [/,\s*which\s[^,.;!?]*,/giu, /,\s*which\s[^,.;!?]*(?=[.;!?])/giu],
  },
  de: {
    shorter: {
      'aufgrund der Tatsache, dass': 'weil',
      'zum jetzigen Zeitpunkt': 'jetzt',
      'eine große Anzahl von': 'viele',
      'in naher Zukunft': 'bald',
      nichtsdestotrotz: 'trotzdem',
      'zu diesem Zweck': 'dafür',
    },
    spare: ['ehrlich gesagt', 'eigentlich', 'wirklich', 'sozusagen', 'irgendwie', 'ziemlich', 'absolut', 'sehr'],
  },
  fr: {
    shorter: {
      'en raison du fait que': 'parce que',
      'à l’heure actuelle': 'maintenant',
      'un grand nombre de': 'beaucoup de',
      'est-ce que vous': 'vous',
      'dans le but de': 'pour',
      'afin de': 'pour',
    },
    spare: ['bien sûr,', 'vous savez,', 'en fait,', 'tout simplement', 'absolument', 'vraiment', 'très'],
  },
  es: {
    shorter: {
      'debido al hecho de que': 'porque',
      'en este momento': 'ahora',
      'con el fin de': 'para',
      'a pesar de que': 'aunque',
    },
    spare: ['la verdad es que', 'por supuesto,', 'en realidad,', 'absolutamente', 'realmente', 'muy'],
  },
};

/** What stands in brackets or between dashes can be left out in any language. */
const BRACKETS = [/\s*\([^()]*\)/gu, /\s*\[[^[\]]*\]/gu, /\s+[–—][^–—.!?]*[–—](?=\s)/gu];

const pattern = (words: string) => words.replaceAll('’', "['’]").replaceAll(' ', String.raw`\s+`);
const phrase = (words: string) => new RegExp(String.raw`(?<![\p{L}’'])${pattern(words)}(?![\p{L}’'])`, 'giu');
/** After a "not" these words turn the sentence round, and alone they are a sentence. */
const spareWord = (words: string) =>
  new RegExp(
    String.raw`(?<![\p{L}’']|(?:\bnot|n[’']t|\bnicht|\bkein\p{L}*|\bpas|\bno)\s+)${pattern(words)}\s+(?=\p{L})`,
    'giu',
  );

function* changesIn(language: string): Generator<readonly [RegExp, string]> {
  const { shorter = {}, spare = [], asides = [] } = WORDINGS[language] ?? {};
  for (const [long, short] of Object.entries(shorter)) yield [phrase(long), short];
  for (const words of spare) yield [spareWord(words), ''];
  for (const aside of [...BRACKETS, ...asides]) yield [aside, ''];
}

const startsHigh = (text: string) => /^\P{L}*\p{Lu}/u.test(text);

/** Sentences keep the capital that they began with. */
const replaced = (text: string, long: RegExp, short: string) =>
  text
    .replace(long, (found) => (startsHigh(found) ? short.replace(/^\p{Ll}/u, (letter) => letter.toUpperCase()) : short))
    .replaceAll(/\s{2,}/gu, ' ')
    .trim()
    .replaceAll(/(?<=^|[.!?]\s)\p{Ll}/gu, (letter) => letter.toUpperCase());

/** Shorter and shorter wordings of a line, each made of the one before. Of languages not known here only asides go. */
export function* shorterWordings(text: string, language: string): Generator<string> {
  let wording = text;
  for (const [long, short] of changesIn(language)) {
    if (!long.test(wording)) continue;
    long.lastIndex = 0;
    const next = replaced(wording, long, short);
    if (!/\p{L}/u.test(next)) continue;
    wording = next;
    yield wording;
  }
}

/** The first wording that can be said in this time, or else the shortest, and how many were tried for it. */
export function wordingWithin(slot: number, text: string, language: string) {
  let best = { text, seconds: estimateSeconds(text), tries: 0 };
  for (const wording of shorterWordings(text, language.split('-')[0]!)) {
    const seconds = estimateSeconds(wording);
    if (seconds >= best.seconds) continue;
    best = { text: wording, seconds, tries: best.tries + 1 };
    if (seconds <= slot) break;
  }
  return best;
}
