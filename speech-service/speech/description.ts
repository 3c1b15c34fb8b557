import { CHINESE_DIALECT_IDS, mergeDescribedAttrs, type VdStates } from '#shared/utils/voice-attributes.ts';

/**
 * What people write for each detail of a voice, in the languages that most of them write in. "~" stands for the endings
 * of a German adjective.
 */
const WORDS: Partial<Record<keyof VdStates, Record<string, string>>> = {
  Age: {
    child:
      'child|childlike|kid|toddler|girl|boy|little girl|little boy|kind|kindes|kinderstimme|kindlich~|mädchen|mädchens|junge|ein junge|enfant|fillette|niño|niña|طفل|طفلة|طفولي|صبي|ولد|بنت',
    teenager:
      'teenager|teenage|teen|adolescent|schoolgirl|schoolboy|jugendlich~|schülerin|schüler|adolescente|مراهق|مراهقة',
    'young adult':
      'young adult|young|youthful|young woman|young man|student|jung|jungem|jungen|junger|junges|eine junge|junge frau|junge stimme|jeune|joven|شاب|شابة|فتاة',
    'middle-aged':
      'middle-aged|middle aged|mature|grown-up|mittleren alters|mittleres alter|mittelalt~|reif~|âge mûr|de mediana edad|madura|maduro|متوسط العمر|متوسطة العمر|ناضج|ناضجة',
    elderly:
      'elderly|old|older|aged|ancient|senior|grandmother|grandma|granny|grandfather|grandpa|alt~|älter~|greis|greisin|oma|opa|großmutter|großvater|âgé|âgée|vieux|vieille|viejo|vieja|anciano|anciana|mayor|مسن|مسنة|عجوز|كبير السن|كبيرة السن|متقدم في السن|متقدمة في السن|جد|جدة',
  },
  Gender: {
    female:
      'female|feminine|woman|woman’s|lady|girl|little girl|she|her|mother|mum|mom|grandmother|grandma|granny|aunt|queen|witch|actress|schoolgirl|young woman|frau|frauenstimme|junge frau|weiblich~|dame|mädchen|mädchens|mutter|oma|großmutter|tante|königin|hexe|femme|féminine|fillette|mujer|femenina|niña|امرأة|سيدة|نسائي|أنثوي|أنثى|فتاة|بنت|طفلة|جدة',
    male: 'male|masculine|man|man’s|gentleman|guy|boy|little boy|he|his|father|dad|grandfather|grandpa|uncle|king|wizard|actor|schoolboy|young man|mann|mannes|männerstimme|männlich~|herr|ein junge|vater|opa|großvater|onkel|könig|zauberer|homme|masculin|hombre|masculina|masculino|niño|رجل|رجالي|ذكوري|ذكر|صبي|ولد|جد',
  },
  Pitch: {
    'very low pitch':
      'very low pitch|very low|very deep|extremely deep|booming|bass|sehr tief~|très grave|muy grave|عميق جدا|غليظ جدا|عميقة جدا|منخفضة جدا',
    'low pitch': 'low pitch|low|low-pitched|deep|baritone|tief~|dunkel|dunkl~|bariton|grave|عميق|غليظ|عميقة|منخفضة',
    'moderate pitch':
      'moderate pitch|moderate|medium pitch|medium|normal pitch|mittlere tonlage|mittlerer tonlage|mittlere stimmlage|mittlerer stimmlage|mittelhoch|mittelhoh~|متوسط الطبقة|طبقة متوسطة',
    'high pitch':
      'high pitch|high|high-pitched|bright|light|soprano|hoch|hoh~|hell~|sopran|aigu|aiguë|aguda|agudo|حاد|رفيع|حادة|عالية',
    'very high pitch':
      'very high pitch|very high|squeaky|shrill|piping|sehr hoch|sehr hoh~|schrill~|piepsig~|très aiguë|muy aguda|حاد جدا|رفيع جدا|حادة جدا|عالية جدا',
  },
  Style: {
    whisper:
      'whisper|whispers|whispering|whispered|hushed|flüstern|flüstert|flüsternd~|flüsterstimme|geflüstert~|chuchoté|susurro|susurrada|هامس|همس|همسا',
  },
  EnglishAccent: {
    'american accent': 'american accent|american|amerikanisch~|أمريكية',
    'british accent': 'british accent|british|english accent|britisch~|englisch~ akzent|بريطانية',
    'australian accent': 'australian accent|australian|aussie|australisch~|أسترالية',
    'canadian accent': 'canadian accent|canadian|kanadisch~|كندية',
    'indian accent': 'indian accent|indian|indisch~|هندية',
    'chinese accent': 'chinese accent|chinesisch~ akzent|لكنة صينية',
    'korean accent': 'korean accent|korean|koreanisch~|كورية',
    'japanese accent': 'japanese accent|japanese|japanisch~|يابانية',
    'portuguese accent': 'portuguese accent|portuguese|brazilian|portugiesisch~|brasilianisch~|برتغالية',
    'russian accent': 'russian accent|russian|russisch~|روسية',
  },
  ChineseDialect: Object.fromEntries(
    Object.entries(CHINESE_DIALECT_IDS).map(([token, id]) => [token, `${token}|${id}`]),
  ),
};

/** Words that hold a sentence together and describe nothing. */
const FILLERS = new Set(
  'a an and as at but for from in is it its like not of on or quite rather slightly somewhat sounds speaking speaks that the there to very voice voiced who whose with accent pitch tone adult person eine ein einer einem einen eines der die das und mit im wie sehr etwas ziemlich eher klingt spricht stimme akzent tonlage stimmlage person une un le la les et avec voix una uno el los las y con de voz صوت بصوت نبرة بنبرة طبقة لكنة بلكنة في ذو ذات'.split(
    ' ',
  ),
);

const NEGATION =
  /^(?:not|no|non|never|neither|without|hardly|ni|nicht|kein\w*|ohne|nie|weder|pas|sans|jamais|sin|nunca|ليس|ليست|غير|بلا|\w+n’t)$/;
const JOINT = /^(?:and|or|nor|und|oder|noch|et|ou|y|o|أو)$/;
/** Signs that people write or leave out. */
const ARABIC_VOWELS = /[\u064b-\u0652]/g;
const CLAUSE_END = /[,.;:!?()،؛؟，。；]|\b(?:but|sondern|mais|sino|pero)\b/;

const GERMAN_ENDINGS = ['', 'e', 'em', 'en', 'er', 'es'];
const formsOf = (phrase: string) =>
  phrase.includes('~') ? GERMAN_ENDINGS.map((ending) => phrase.replace('~', ending)) : [phrase];

const PHRASES = Object.entries(WORDS)
  .flatMap(([category, values]) =>
    Object.entries(values).flatMap(([value, phrases]) =>
      phrases
        .split('|')
        .flatMap(formsOf)
        .map((phrase) => ({ category, value, words: phrase.split(' ') })),
    ),
  )
  .toSorted((a, b) => b.words.length - a.words.length);

const KNOWN = new Set([...PHRASES.map(({ words: [first] }) => first!), ...FILLERS]);

/** Arabic joins "and" to the next word. */
const withoutAnd = (word: string) => (word.startsWith('و') && KNOWN.has(word.slice(1)) ? word.slice(1) : word);

const wordsOf = (text: string): string[] => (text.match(/[\p{L}\p{N}][\p{L}\p{N}’-]*/gu) ?? []).map(withoutAnd);

/** The phrases that start at a word. One may tell two things, as "grandmother" does; a longer one leaves nothing to its parts. */
function phrasesAt(words: readonly string[], at: number) {
  const fits = PHRASES.filter((phrase) => phrase.words.every((word, i) => words[at + i] === word));
  const length = fits[0]?.words.length ?? 0;
  return { length, fits: fits.filter((fit) => fit.words.length === length) };
}

/** Takes out what a voice is not to be. */
function withoutNegated(clause: string) {
  const words = wordsOf(clause);
  const negated: string[] = [];
  for (let start = findNegation(words); start >= 0; start = findNegation(words))
    negated.push(words.splice(start, endOfNegated(words, start + 1) - start).join(' '));
  return { words, negated };
}

const findNegation = (words: readonly string[]) => words.findIndex((word) => NEGATION.test(word));

/** The next phrase is meant, with those that are joined to it: "not old or shrill". */
function endOfNegated(words: readonly string[], from: number) {
  let at = from;
  while (at < words.length && !JOINT.test(words[at]!) && phrasesAt(words, at).length === 0) at++;
  if (phrasesAt(words, at).length === 0) return at;
  at += phrasesAt(words, at).length;
  while (JOINT.test(words[at] ?? '') && phrasesAt(words, at + 1).length > 0) at += 1 + phrasesAt(words, at + 1).length;
  return at;
}

/** Finds the details of a voice in a free description; says which of its words it used, and which mean nothing to it. */
export function readDescription(text: string) {
  const plain = text.normalize('NFC').toLowerCase().replaceAll("'", '’').replaceAll(ARABIC_VOWELS, '');
  const clauses = plain.split(CLAUSE_END).map(withoutNegated);
  const words = clauses.flatMap((clause) => clause.words);
  const description = words.join(' ');
  const used = new Set<number>();
  const found: Record<string, string> = {};
  const ages = /\b(\d{1,3})(?:[\s-]*(?:years?|yrs?)[\s-]*old|[\s-]*jahre)/i.exec(description)?.[1];
  if (ages) found['Age'] = ageOf(Number(ages));
  for (let at = 0; at < words.length; at++) {
    const { length, fits } = phrasesAt(words, at);
    for (const { category, value } of fits) found[category] ??= value;
    for (let i = 0; i < length; i++) used.add(at + i);
    at += Math.max(0, length - 1);
  }
  const isAge = (word: string) => ages !== undefined && /^(\d+\S*|years?|old|jahre)$/.test(word);
  const rest = words.filter((word, at) => !used.has(at) && !FILLERS.has(word) && !isAge(word));
  return {
    attrs: mergeDescribedAttrs(found),
    matched: words.filter((_, at) => used.has(at)),
    unmatched: [...new Set([...rest, ...clauses.flatMap((clause) => clause.negated)])],
  };
}

const ageOf = (years: number) =>
  years < 13 ? 'child' : years < 20 ? 'teenager' : years < 36 ? 'young adult' : years < 61 ? 'middle-aged' : 'elderly';
