const LETTERS: [RegExp, string][] = [
  [/[\p{Script=Hiragana}\p{Script=Katakana}]/u, 'Japanese'],
  [/\p{Script=Han}/u, 'Chinese'],
  [/\p{Script=Hangul}/u, 'Korean'],
  [/[іїєґ]/iu, 'Ukrainian'],
  [/\p{Script=Cyrillic}/u, 'Russian'],
  [/[پچژگ]/u, 'Persian'],
  [/\p{Script=Arabic}/u, 'Arabic'],
  [/\p{Script=Hebrew}/u, 'Hebrew'],
  [/\p{Script=Greek}/u, 'Greek'],
  [/\p{Script=Devanagari}/u, 'Hindi'],
  [/\p{Script=Bengali}/u, 'Bengali'],
  [/\p{Script=Tamil}/u, 'Tamil'],
  [/\p{Script=Telugu}/u, 'Telugu'],
  [/\p{Script=Thai}/u, 'Thai'],
  [/\p{Script=Georgian}/u, 'Georgian'],
  [/\p{Script=Armenian}/u, 'Armenian'],
  [/\p{Script=Myanmar}/u, 'Burmese'],
  [/\p{Script=Gujarati}/u, 'Gujarati'],
  [/\p{Script=Gurmukhi}/u, 'Punjabi'],
  [/\p{Script=Kannada}/u, 'Kannada'],
  [/\p{Script=Malayalam}/u, 'Malayalam'],
  [/\p{Script=Sinhala}/u, 'Sinhala'],
  [/\p{Script=Ethiopic}/u, 'Amharic'],
];

/** Where a letter is a syllable or a word. */
const DENSE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu;

/** Words that hardly any other language has, then such as several share. */
const COMMON_WORDS: Readonly<Record<string, readonly [telling: string, shared: string]>> = {
  German: [
    'und ist nicht ich für eine auch wir der guten hallo danke bitte',
    'die das in was so an am im es ein mit auf sie zu wo hat den',
  ],
  French: [
    'et est les vous nous dans une avec pas bonjour merci',
    'c le la je de des que qui pour sur il on me a un en tu',
  ],
  Spanish: [
    '¿ ¡ está estoy pero muy hola gracias buenos buenas',
    'el la los las y es una un por con que en para no me a de del',
  ],
  Italian: [
    'è gli della sono che questo molto ciao grazie buongiorno',
    'il lo la e una un per con di non in no me a i come si',
  ],
  Portuguese: [
    'é não uma você com muito olá obrigado obrigada',
    'o a os as e em um por que para no do da de me se bom boa',
  ],
  Dutch: ['het een niet ik voor wij zijn goedemorgen bedankt', 'de en is in we of me was met op van dat die je dag'],
  Polish: ['się nie jest że jak dzień dobry cześć dziękuję', 'i w a o z na to do no we co ja ty'],
  Turkish: [
    've bir için ile değil çok sonra gibi kadar beri şey merhaba teşekkürler',
    'bu ne ben o da de her mi mı daha yok kim',
  ],
  Vietnamese: ['không của là và một những được với này thì cảm ơn', 'có trong cho ra đi ở tôi anh em nó người'],
  Indonesian: ['yang tidak untuk dengan itu ini adalah sudah saya terima kasih', 'dan di ke dari ada akan aku kamu'],
  Swedish: ['och är inte jag för att hej tack', 'i en ett med på det den vi men du som a'],
  Galician: ['unha dunha moi xa dixo máis cando despois ata', 'o a os as e por que para no do da de se'],
  English: [
    'the and you this that with what your they have are from hello thanks',
    'a i in is it of to do no so an on as at me we he she was not for my be or us if but go all',
  ],
};

export const languagesWithWords: readonly string[] = Object.keys(COMMON_WORDS);

/** Letters that hardly any other of these languages has. */
const OWN_LETTERS: Readonly<Record<string, RegExp>> = {
  Polish: /[ąęłńśźż]/u,
  Portuguese: /[ãõ]/u,
  Spanish: /ñ/u,
  Swedish: /å/u,
  Turkish: /[ğış]/u,
  Vietnamese: /[ơưạảấầẩẫậắằẳẵặẹẻẽếềểễệỉịọỏốồổỗộớờởỡợụủứừửữựỵỷỹ]/u,
};

/** A short text may have no common word at all. One name from another country says nothing. */
function isSpeltLike(name: string, words: ReadonlySet<string>): boolean {
  const letters = OWN_LETTERS[name];
  return letters !== undefined && [...words].filter((word) => letters.test(word)).length > words.size / 3;
}

/** How much speaks for a language: a telling word counts twice, and none again when it is repeated. */
function scoreOf(name: string, words: ReadonlySet<string>): number {
  const [telling = '', shared = ''] = COMMON_WORDS[name] ?? [];
  const among = (list: string) => list.split(' ').filter((word) => words.has(word)).length;
  return 2 * (among(telling) + Number(isSpeltLike(name, words))) + among(shared);
}

/** By how much another language has to lead before the usual one gives way. */
const CLEAR_LEAD = 2;

/** The English name of the language in whose letters a text is written; `undefined` for Latin ones, which many have. */
export function languageByLetters(text: string): string | undefined {
  const count = (letters: RegExp) => text.match(letters)?.length ?? 0;
  const latin = count(/\p{Script=Latin}/gu);
  // A single word or sign from elsewhere doesn't make it another language.
  if (count(/\p{L}/gu) - latin + 3 * count(DENSE) < latin) return undefined;
  return LETTERS.find(([letters]) => letters.test(text))?.[1];
}

/** The English name of the language in whose common words a text is written. The usual one needs the least of them. */
export function languageByWords(text: string, usual = 'English'): string {
  if (!(usual in COMMON_WORDS)) return usual;
  const words = new Set(text.toLowerCase().match(/\p{L}+|[¿¡]/gu));
  let best = { name: usual, score: scoreOf(usual, words) + CLEAR_LEAD - 1 };
  for (const name of Object.keys(COMMON_WORDS)) {
    const score = scoreOf(name, words);
    if (score > best.score) best = { name, score };
  }
  return best.name;
}
