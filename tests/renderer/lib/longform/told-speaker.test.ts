/*
 * Runs short stories in many languages through the script parser and checks to whom each piece of
 * speech is given. The verbs, pronouns and gendered words come from the locale files that the page
 * itself loads, so a change to those lists can break a case here as well as a change to the
 * parser. Two further tests call the parser without such lists: headings with a colon must stay
 * narration, and lines of a play must yield their names in any script.
 */
import { expect, test } from 'vitest';
import { localeModules } from '#page/i18n/runtime.ts';
import { parseScript } from '#page/lib/longform/speakers/parse-script.ts';
import { fieldsOf } from '#shared/utils/parse-record.ts';

/** What a language tells its speakers by, as the page has it. */
async function optionsOf(language: string) {
  // The catalogue is loaded on demand by its path, so the language codes in the table must match
  // the names of locale files, as in zh-CN.
  const catalogue = await localeModules[`./locales/${language}.json`]!();
  const stories = fieldsOf(catalogue.default['stories']);
  // The short names stand for keys with a prefix: "verbs" is read from speech_verbs and "women"
  // from speech_women. The parser gets each list as one string, not as an array.
  const list = (name: string) => String(stories[`speech_${name}`]);
  // Tellers are passed with the verbs and pronouns, while women and men go in a group of their
  // own, which lets a pronoun be matched with a person of the right gender.
  return {
    words: { verbs: list('verbs'), pronouns: list('pronouns'), tellers: list('tellers') },
    genders: { women: list('women'), men: list('men') },
  };
}

// Speech that can't be given to somebody is missing from the expected list, so an absent line is
// part of the check. In the Russian case with Даша and Матвей, "сказала она" goes back to Даша and
// "сказал он" to Матвей, by gender. "сказала бабушке" names the listener, so that line has no
// speaker, whereas "сказала бабушка" has one. Roles lose their article and adjective and get a
// capital: "die alte Frau" becomes Frau. Korean particles are cut off, so 수진이 and 수진이는 are both
// 수진, but 이모가 keeps its 이 and becomes 이모.
test.each<[string, string, string[]]>([
  [
    'de',
    '„Spät?“, fragte Anna Berg. „Sehr“, sagte er.\nDann rief Emil: „Komm!“',
    ['Anna Berg: Spät?', 'Anna Berg: Sehr', 'Emil: Komm!'],
  ],
  [
    'de',
    '„Ja“, sagte Anna. Emil wiederholte die Frage: „Wo?“ Anna sagte der Mutter: „Ich gehe.“',
    ['Anna: Ja', 'Emil: Wo?', 'Anna: Ich gehe.'],
  ],
  ['nl', '‘Ja,’ zei Anna.\nZe herhaalde de vraag: ‘Waar?’', ['Anna: Ja,', 'Anna: Waar?']],
  ['es', '«Sí», dijo Marta.\nDijo la verdad: «Fui yo».', ['Marta: Sí', 'Marta: Fui yo']],
  ['de', '»Nein«, sagte ich. "Yes," said Tom.', ['Tom: Yes,']],
  [
    'de',
    '„Wo?“, fragte Clara.\n„Hier“, sagte er.\nBrandt nickte. Der Regen fiel. „Ja“, sagte er. „Da.“\n„Nein“, sagte Brandt.',
    ['Clara: Wo?', 'Brandt: Ja', 'Brandt: Da.', 'Brandt: Nein'],
  ],
  [
    'de',
    'Clara kam. Sie blieb. Clara war müde, und sie schwieg. Clara fror, bis sie schlief. Brandt sah auf. „A“, sagte sie.\nClara reichte er die Hand. „B“, sagte er.\nClara und Brandt gingen. „C“, rief er.\n„D“, sagte er. Clara lachte. „E.“\n„F“, sagte Clara. „G“, sagte Brandt.',
    ['Clara: A', 'Clara: F', 'Brandt: G'],
  ],
  ['de', '„A“, sagte die Frau.\nDie Frau stand auf. Sie ging und sagte: „B“', ['Frau: A', 'Frau: B']],
  ['ru', '— Кто? — сказала бабушка.\nВошла соседка с зонтом.\n— Я, — сказала она.', ['Бабушка: Кто?']],
  ['de', 'Emil sagte schnell: „Komm!“', ['Emil: Komm!']],
  ['de', 'Aufatmend sagte er sich: „Gut.“ An der anderen Tür aber sagte leise die Mutter: „Ja.“', ['Mutter: Ja.']],
  [
    'de',
    '„Wo?“, fragte nun die alte Frau. „Hier“, rief der Vater. „Da“, rief er über die Schulter.',
    ['Frau: Wo?', 'Vater: Hier', 'Vater: Da'],
  ],
  [
    'de',
    '„Ja“, sagte Anna. Da sprach der Wolf: „A.“ Dann sagte die alte Lehrerin: „B.“ An der Tür rief die Mutter: „C.“ Da antwortete ihr der Spiegel: „D.“ Die Tante lachte: „E.“',
    ['Anna: Ja', 'Wolf: A.', 'Lehrerin: B.', 'Mutter: C.', 'Spiegel: D.', 'Tante: E.'],
  ],
  [
    'fr',
    '« Oui », dit Marie. Alors le vieux roi dit : « A. » La reine répondit : « B. »\n« Merci. » Le serveur proposa un dessert.',
    ['Marie: Oui', 'Roi: A.', 'Reine: B.'],
  ],
  [
    'es',
    'Entonces dijo la mujer: «A.» El lobo preguntó: «B.»\n«Gracias.» La niña dijo algo.',
    ['Mujer: A.', 'Lobo: B.'],
  ],
  [
    'it',
    'La donna disse: «A.» L’uomo rispose: «B.»\n«Grazie.» Il cameriere propose un dolce.',
    ['Donna: A.', 'Uomo: B.'],
  ],
  ['pt', 'A mulher disse: «A.»\n«Obrigado.» O garçom disse algo.', ['Mulher: A.']],
  [
    'nl',
    '‘Ja,’ zei Anna. Toen zei de oude vrouw: ‘A.’ Het meisje vroeg: ‘B?’\n‘Dank je.’ De ober vroeg iets.',
    ['Anna: Ja,', 'Vrouw: A.', 'Meisje: B?'],
  ],
  [
    'de',
    '„Ja“, sagte Anna. Eines Tages sprach seine Mutter zu ihm: „A.“ Im selben Moment rief ein Kind: „B!“ Sein Bruder sagte: „C.“',
    ['Anna: Ja', 'Mutter: A.', 'Kind: B!', 'Bruder: C.'],
  ],
  [
    'fr',
    'Un matin, sa mère lui dit : « A. » Marie regarda le chat et le chat dit : « B. » Paul ouvrit la porte, la ferma et dit : « C. »',
    ['Mère: A.', 'Chat: B.', 'Paul: C.'],
  ],
  ['vi', 'An nói: “A.”', ['An: A.']],
  ['pl', 'I wtedy powiedział: „A.” A potem powiedziała: „B.”', []],
  ['de', 'Nach einer Weile sagte er leise zu Anna: „Komm!“', []],
  ['ar', 'قال أحمد لأخته: «تعالي»\nثم قالت لأخيها: «لا»', ['أحمد: تعالي']],
  [
    'ru',
    '— Кто там? — сказал волк.\n— Я, — сказала бабушка.\n— Ты? — сказал тихо.\n— Я, — сказала бабушке.\n— Ты, — сказал шёпотом.',
    ['Волк: Кто там?', 'Бабушка: Я,'],
  ],
  [
    'ru',
    '— Пора, — сказал папа и встал.\n— Куда? — сказал брата.\n— Домой, — сказал его.\n— Да, — сказал папа.',
    ['Папа: Пора,', 'Папа: Да,'],
  ],
  [
    'fr',
    'Marie entra. Elle salua Paul.\n— Où est-il ? dit-elle.\n— Je ne sais pas, dit Paul.\nLa porte s’ouvrit.\n— Ici, Paul ! dit Marie.',
    ['Marie: Où est-il ?', 'Paul: Je ne sais pas,', 'Marie: Ici, Paul !'],
  ],
  ['fr', "« Non ! » s'écria Paul. « Si », dit Marie.", ['Paul: Non !', 'Marie: Si']],
  ['ar', '«مرحبا»، قالت ليلى بهدوء.', ['ليلى: مرحبا']],
  ['ar', 'فتح الباب وقال سامي: «من؟»\nقال: «ادخل»', ['سامي: من؟', 'سامي: ادخل']],
  ['hi', '“आओ,” मीरा ने कहा। “चलो।”\n“नहीं,” रवि बोला।', ['मीरा: आओ,', 'मीरा: चलो।', 'रवि: नहीं,']],
  ['ja', '「雨だ」とピーターは言った。\n「風」と、太郎は言った。', ['ピーター: 雨だ', '太郎: 風']],
  [
    'ja',
    '太郎は言った。「雨」太郎は「雪」と言った。花子は太郎に「風」と言った。',
    ['太郎: 雨', '太郎: 雪', '花子: 風'],
  ],
  [
    'ko',
    '"눈이다!" 수진이 말했다.\n수진이는 웃으며 말했다. "나가자." "추워." 민호가 말했다.',
    ['수진: 눈이다!', '수진: 나가자.', '민호: 추워.'],
  ],
  [
    'ko',
    '"가자." 삼촌이 말했다. "싫어." 이모가 말했다.\n"왜?" 삼촌이 말했다. 이모가 말했다. "추워."',
    ['삼촌: 가자.', '이모: 싫어.', '삼촌: 왜?', '이모: 추워.'],
  ],
  ['zh-CN', '小明说：“下雨了。”', ['小明: 下雨了。']],
  ['zh-CN', '小明对小红说：“下雨了。”', ['小明: 下雨了。']],
  ['tr', 'Ayşe “Gel” dedi. Ali’ye “Sen de” dedi.', ['Ayşe: Gel', 'Ayşe: Sen de']],
  ['de', 'Anna sah Peter an, nahm den Hut und sagte: „Komm!“', ['Anna: Komm!']],
  ['fr', 'Marie regarda Paul et dit : « Viens ! »', ['Marie: Viens !']],
  [
    'es',
    '—Hola —le dijo Marta—. ¿Vienes? —Se levantó—. Vamos.\n—Yo no —dije.\nEntonces Juan miró a Marta y dijo:\n—Ven.',
    ['Marta: Hola', 'Marta: ¿Vienes?', 'Marta: Vamos.', 'Juan: Ven.'],
  ],
  [
    'es',
    '—Hola —dijo la mujer—. Ven.\n—No —dijo la anciana señora.\n—Sí —dijo la niña sonriendo.',
    ['Mujer: Hola', 'Mujer: Ven.', 'Niña: Sí'],
  ],
  ['fr', '— Oui, dit la femme, je viens.\n« Non », dit l’homme.', ['Femme: Oui,', 'Femme: je viens.', 'Homme: Non']],
  [
    'pt',
    '— Olá — disse o carteiro.\n— Olá — disse a velha.\n— Vamos — disse a Pedro.\n— Vamos — disse a todos.',
    ['Carteiro: Olá', 'Velha: Olá'],
  ],
  [
    'es',
    '—Era tarde —dijo Marta—. Llovía.\n»Nadie vino.\n»Nadie.\nJuan rio.\n—Ya —dijo Juan.',
    ['Marta: Era tarde', 'Marta: Llovía.', 'Marta: Nadie vino.', 'Marta: Nadie.', 'Juan: Ya'],
  ],
  [
    'fr',
    '« Il pleuvait, dit Marie.\n» Personne ne vint. » Paul rit.',
    ['Marie: Il pleuvait,', 'Marie: Personne ne vint.'],
  ],
  ['de', 'Anna sagte: »Es war spät.\n»Es regnete.« Emil lachte.', ['Anna: Es war spät.', 'Anna: Es regnete.']],
  ['es', 'El tren —dijo Marta— no vino. Compró:\n– pan\n– leche', []],
  [
    'fr',
    '— Bonjour, dit Marie. Tu viens ?\n— Non, dit M. Dupont en riant, jamais !\n— Si, dit Marie.\n« Non, dit-il. »',
    ['Marie: Bonjour,', 'Marie: Tu viens ?', 'M. Dupont: Non,', 'M. Dupont: jamais !', 'Marie: Si,', 'M. Dupont: Non,'],
  ],
  ['pl', '- Tak - powiedziała cicho Anna. - Biało-czerwona.', ['Anna: Tak', 'Anna: Biało-czerwona.']],
  ['pl', '– To jest – jak zawsze – deszcz – powiedziała Anna.', ['Anna: To jest – jak zawsze – deszcz']],
  [
    'ru',
    '— Да, — сказал Иван. — Москва — столица.\nИван сказал: «Нет».',
    ['Иван: Да,', 'Иван: Москва — столица.', 'Иван: Нет'],
  ],
  [
    'ru',
    '— Кто? — сказала Даша.\n— Я, — сказал дед Матвей.\n— Вы! — сказала она.\n«Я», — сказал он.',
    ['Даша: Кто?', 'Матвей: Я,', 'Даша: Вы!', 'Матвей: Я'],
  ],
  [
    'pl',
    '„Kto?” powiedziała Zosia. „Ja”, powiedział Tomek.\n„Ty?” powiedziała.',
    ['Zosia: Kto?', 'Tomek: Ja', 'Zosia: Ty?'],
  ],
  [
    'pl',
    '„Kto?” Zosia powiedziała. „Ja”, powiedział Tomek.\n„Ty?” powiedziała.',
    ['Zosia: Kto?', 'Tomek: Ja', 'Zosia: Ty?'],
  ],
  [
    'nl',
    '‘’s Avonds is Jans’ broer er’, zei Anna. ‘Kom je ‘s middags?’ Tom zag het ‘feest’, en zei tegen Anna: ‘Ja.’',
    ['Anna: ’s Avonds is Jans’ broer er', 'Anna: Kom je ‘s middags?', 'Tom: Ja.'],
  ],
])('a story tells who speaks in the words of its language: %s, %s', async (language, text, spoken) => {
  // Narration and speech without a known speaker both come back as Narrator, and both are dropped
  // here. That is why "sagte ich" leaves no entry, while the English "said Tom" after it is still
  // understood with the German lists.
  const lines = parseScript(text, await optionsOf(language)).filter(({ speaker }) => speaker !== 'Narrator');
  // Quotation marks and dashes around speech are gone, but punctuation that belongs to it stays:
  // "— Oui, dit la femme" gives "Oui," with its comma. Speech that is interrupted by its teller
  // comes as separate entries, such as "Oui," and "je viens."
  expect(lines.map(({ speaker, text: words }) => `${speaker}: ${words}`)).toEqual(spoken);
});

// These headings have the same shape as a line of a play, a few words and then a colon. No word
// lists are passed, so they have to be recognised whatever the language of the page is.
test.each(['Kapitel 1: Der Brief', 'Erstes Kapitel: Der Brief', 'Teil 2: Die Mühle', 'Chapter One: Fog', '第一章：信'])(
  'the heading %j is no role in a play',
  (heading) => {
    // The heading comes first and last, so that neither its place nor its repetition turns it into
    // a role. "Sprecher 1" shows the opposite: a number after a word does not make a heading.
    const lines = [heading, 'Sprecher 1: Ja.', 'Том: Нет.', heading];
    expect(parseScript(lines.join('\n')).map(({ speaker, text }) => `${speaker}: ${text}`)).toEqual([
      `Narrator: ${heading}`,
      'Sprecher 1: Ja.',
      'Том: Нет.',
      `Narrator: ${heading}`,
    ]);
  },
);

// Names may be followed by a full-width colon, or by a no-break space before the colon as in
// French. Each name occurs once, so one line has to be enough to make a role.
test.each([
  'Мария: Привет.\nИван: Пока.',
  'مريم: أهلا.\nسامي: وداعا.',
  '小明：你好。\n小红：再见。',
  'मीरा: नमस्ते।\nरवि: चलो।',
  'Marta\u00A0: Bonjour.\nPaul\u202F: Salut.',
])('a play has names in any script: %s', (text) => {
  // The expected names are taken from the text itself, up to the first colon of either width. trim
  // also removes the no-break spaces, so a parser that kept them in the name would fail.
  const names = text.split('\n').map((line) => line.split(/[:：]/, 1)[0]!.trim());
  expect(parseScript(text).map(({ speaker }) => speaker)).toEqual(names);
});
