export const WORD_ENDS = String.raw`(?![\p{L}\p{M}])`;
/** Many languages leave the pronoun out: "«Sí», dijo." */
export const NOBODY_NAMED = String.raw`(?=\s*(?:[^\p{L}\p{M}\s]|$))`;
/** Nothing fits a list without words. */
export const anyOf = (patterns: readonly string[]) =>
  patterns.length > 0 ? `(?:${patterns.toSorted((one, other) => other.length - one.length).join('|')})` : '(?!)';

/** As in "M. Dupont". */
const TITLE = String.raw`(?:(?:M|D|Mr|Mrs|Dr|Dra|Sr|Sra|Hr|Fr|Prof)\. )?`;
/** A single Cyrillic letter is a word, such as "and". */
const CAPITALIZED = String.raw`(?!\p{Script=Cyrillic}(?![\p{L}\p{M}]))(?:[dD]['’])?\p{Lu}[\p{L}\p{M}’'-]*`;
/** Of a person, in scripts with capital letters. */
export const NAMES = `${TITLE}${CAPITALIZED}(?: ${CAPITALIZED})*`;
/**
 * In scripts without capital letters a name is a single word, or has dots between its parts. In Arabic, "to his brother"
 * is one word, too.
 */
export const UNCASED = String.raw`(?!ل(?:\p{Lo}*(?:ه|ها|هم)|ي|نا)(?!\p{L}))\p{Lo}[\p{Lo}\p{Lm}\p{M}・·]{0,15}?`;

/** What people are called: "mother", "captain". */
export interface KnownPeople {
  women: readonly string[];
  men: readonly string[];
}

/** After these articles somebody may be called by what they are. In German, where nouns have capitals, they are names. */
export const OF_ROLE = /(?: (?:el|la|un|una|le|il|lo|o|a|de|het) | l’)\*$/;
/** Or what stands in an article’s place. */
export const GERMAN_ARTICLE = '(?:der|die|das|(?:ein|mein|dein|sein|ihr|unser)e?)';
/** There, more may stand around the article: "fragte nun die alte Frau". */
export const BEFORE_NOUN = /(?<=^\p{Ll}+ )(?:der|die|das) $/u;
/** "Marta wiederholte die Frage:" tells what is said, not who says it. */
const SAID = '(?:Fragen?|Antwort(?:en)?|Worte?|Satz|Sätze|Namen?|Wahrheit|Lügen?|Befehl|Bitte|Polizei)';
/** Spoken to: "Marta sagte der Mutter:". Whoever speaks is "die Mutter". */
const TO_HER = String.raw`der (?:\p{Ll}{2,}n )?(?:Frau|\p{L}*[Mm]utter|Schwester|Tochter|Tante|Oma|Dame|\p{Lu}\p{Ll}{2,}in)`;
export const germanRole = (article: string) =>
  String.raw`(?:(?:nun|dann|da|jetzt|darauf|wieder|endlich|schließlich|plötzlich|leise|ihm|ihr|ihnen|mir|uns) )?(?!${TO_HER}${WORD_ENDS})${article} (?:\p{Ll}{2,}e )?(?!${SAID}${WORD_ENDS})`;
/** "Disse a Maria" may also speak to her. */
export const MAY_ADDRESS = / a \*$/;
/** The same after "repitió la", "ripeté la", "repetiu a", "répéta la" and "herhaalde de". */
const SAID_UNCAPPED =
  'pregunta|palabras?|frase|nombre|verdad|mentira|orden|teléfono|domanda|parol[ae]|nome|verità|bugia|ordine|pergunta|palavras?|' +
  'verdade|ordem|question|mots?|phrase|nom|vérité|mensonge|vraag|woord(?:en)?|zin|naam|waarheid|leugen|antwoord|bevel';
/** As in "dijo la mujer". A word that isn't the last may belong to what follows: "dijo la anciana señora". */
export const ROLE = String.raw`((?!(?:que|todos|todas|alguém|ninguém|${SAID_UNCAPPED})${WORD_ENDS})\p{Ll}[\p{Ll}\p{M}-]{2,})(?=\s*(?:[^\p{L}\p{M}\s]|$)| (?:\p{Ll}{1,2}|con|com|avec|met|\p{Ll}+(?:mente|ment|ndo))(?![\p{L}\p{M}]))`;

/** As "мужчина" and "пані", but not "его" and "йому", which stand in the lists of women and men, too. */
const CALLS_SOMEBODY = /^(?!.*(?:го|му|go|mu)$)\p{Ll}{4,}$/u;

/**
 * "Спросил волк", "ответила бабушка": where the verb tells a woman from a man, the noun behind it has the same ending. Other
 * words that end so tell how somebody speaks, as in "сказал шёпотом" and "сказал улыбаясь". Nouns with another ending, as in
 * "сказал папа", have to be known: "спросил брата" names nobody who speaks.
 */
export function agreeing({ women, men }: KnownPeople): string {
  const [hers, his] = [women, men].map((nouns) => anyOf(nouns.filter((noun) => CALLS_SOMEBODY.test(noun))) + WORD_ENDS);
  const likeHer = String.raw`(?!\p{Ll}+ясь)\p{Ll}+(?:[аяa]|ать|очь)${NOBODY_NAMED}`;
  const likeHim = String.raw`(?!\p{Ll}+(?:[оеёыи]м|[eyi]m|[ая]сь)${WORD_ENDS})\p{Ll}{2,}[бвгджзйклмнпрстфхцчшщьbcćdfghjklłmnńprsśtwzźż]${NOBODY_NAMED}`;
  return `(?:(?<=(?:ла|лась|лася|ła|ła się)) (${hers}|${likeHer})|(?<=(?:[лвł]|[лв]ся|ł się)) (${his}|${likeHim}))`;
}

const PLACING = '(?:An|Auf|Aus|Bei|Hinter|In|Mit|Nach|Neben|Über|Unter|Von|Vor|Am|Beim|Im|Vom)';
/** In German, which has capitals for all nouns: "An der Tür sagte die Mutter". */
export const NOT_PLACE = String.raw`(?<!(?:^|[^\p{L}])${PLACING} (?:\p{Ll}+ ){0,2})`;

export const ARTICLE = String.raw`(?:(?:[EeIi]l|[Ll][aeo]s?|[Gg]li|[AaOo]s?|I|[Dd]e|[Hh]et|[Uu](?:n[aeo]?|ma?)|[Ee]en) |[Ll]['’])`;
/**
 * A sentence begins with words that are no names: "Le chien observa la porte", "Im selben Moment rief Anna". But An is a
 * name in Vietnam, and in German "Die Mutter" is "Mutter".
 */
export const BEFORE_NAME = String.raw`(?:(?:Der|Die|Das|(?:Ein|Mein|Dein|Sein|Ihr|Unser)e?) )?(?!${ARTICLE}\p{Ll}|(?!An )(?:${PLACING}|Und|Aber|Doch) )`;
/** Whoever a sentence is about, as it begins. */
export const SUBJECT_NAME = `${BEFORE_NAME}(${NAMES})`;
/** Of the words that tell what somebody is like, these stand before the noun. */
export const QUALITY =
  '(?:(?:vie(?:il|ille|ux|j[oa])|vecchi[oa]|velh[oa]|oude|jeune|joven|jovem|giovane|jonge|petite?|pequeñ[oa]|pequen[oa]|piccol[oa]|kleine|grande?|grote|pauvre|pobre|pover[oa]|arme) )?';
export const POSSESSIVE = '(?:[Ss]u|[Mm]i|[SsMm]a|[SsMm]on|[Zz]ijn|[Mm]ijn|[Hh]aar) ';
