/**
 * How titles number chapters in words, for each language: what stands behind the word for a chapter only ("Chapter
 * one"), and what may stand before it too ("Första kapitlet"). `*` stands for the rest of a word, or its beginning.
 */
const NUMBERS: Readonly<Record<string, readonly [after: string, beforeToo: string]>> = {
  en: [
    'one two three four five six seven eight nine ten eleven twelve *teen twenty thirty forty fifty',
    'first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth *teenth *tieth last',
  ],
  de: [
    'eins zwei drei vier fünf sechs sieben acht neun zehn elf zwölf *zehn *zwanzig *dreißig *vierzig *fünfzig',
    'erste* zweite* dritte* vierte* fünfte* sechste* siebte* achte* neunte* *zehnte* elfte* zwölfte* *igste* letzte*',
  ],
  es: [
    'uno dos tres cuatro cinco seis siete ocho nueve diez once doce trece catorce quince dieci* veint* treinta cuarenta',
    'primer* segund* tercer* cuart* quint* sext* séptim* octav* noven* décim* undécim* duodécim* vigésim* trigésim* últim*',
  ],
  gl: [
    'un dous tres catro cinco seis sete oito nove dez once doce trece catorce quince deza* vinte trinta corenta',
    'primeir* segund* terceir* cuart* quint* sext* sétim* oitav* noven* décim* undécim* duodécim* vixésim* trixésim* últim*',
  ],
  pt: [
    'um dois três quatro cinco seis sete oito nove dez onze doze treze quatorze catorze quinze deze* vinte trinta quarenta',
    'primeir* segund* terceir* quart* quint* sext* sétim* oitav* non[oa] décim* vigésim* trigésim* últim*',
  ],
  it: [
    'uno due tre quattro cinque sei sette otto nove dieci *dici dicia* diciotto vent* trent* quarant*',
    'prim[oa] second* terz* quart* quint* sest* settim* ottav* non[oa] decim* *esim[oa] ultim*',
  ],
  fr: [
    'un deux trois quatre cinq six sept huit neuf dix onze douze treize quatorze quinze seize vingt trente quarante',
    'premi* second* *ième derni*',
  ],
  nl: [
    'een één twee drie vier vijf zes zeven acht negen tien elf twaalf *tien *twintig *dertig *veertig',
    'eerste tweede derde vierde vijfde zesde zevende achtste negende tiende elfde twaalfde *tiende *tigste laatste',
  ],
  sv: [
    'ett två tre fyra fem sex sju åtta nio tio elva tolv tretton fjorton femton sexton sjutton arton nitton tjugo* trettio* fyrtio*',
    'första andra tredje fjärde femte sjätte sjunde åttonde nionde tionde elfte tolfte *tonde *ionde sista',
  ],
  pl: [
    'jeden dwa trzy cztery pięć sześć siedem osiem dziewięć dziesięć *naście dwadzieścia trzydzieści czterdzieści',
    'pierwsz* drug* trzeci* czwart* piąt* szóst* siódm* ósm* dziewiąt* dziesiąt* *nast* dwudziest* trzydziest* ostatni*',
  ],
  ru: [
    'один два три четыре пять шесть семь восемь девять десять *надцать двадцать тридцать сорок',
    'перв* втор* трет* четв[её]рт* пят* шест* седьм* восьм* девят* десят* *надцат* двадцат* тридцат* последн*',
  ],
  uk: [
    'один два три чотири п’ять шість сім вісім дев’ять десять *надцять двадцять тридцять сорок',
    'перш* друг* трет* четверт* п’ят* шост* сьом* восьм* дев’ят* десят* *надцят* двадцят* тридцят* останн*',
  ],
  tr: [
    'bir iki üç dört beş altı yedi sekiz dokuz on yirmi otuz kırk',
    'birinci ikinci üçüncü dördüncü beşinci altıncı yedinci sekizinci dokuzuncu onuncu yirminci otuzuncu',
  ],
  id: [
    'satu dua tiga empat lima enam tujuh delapan sembilan sepuluh sebelas belas puluh pertama kedua ketiga keempat kelima keenam ketujuh terakhir',
    '',
  ],
  vi: ['một mốt nhất hai ba bốn tư năm lăm sáu bảy tám chín mười mươi cuối', ''],
  hi: [
    'एक दो तीन चार पाँच पांच छह छः सात आठ नौ दस ग्यारह बारह तेरह चौदह पंद्रह सोलह सत्रह अठारह उन्नीस बीस',
    'पहला दूसरा तीसरा चौथा छठा *वाँ *वां अंतिम',
  ],
  ar: [
    'الأول* الاول* الثاني* الثالث* الرابع* الخامس* السادس* السابع* الثامن* التاسع* العاشر* الحادي* عشر* والعشرون العشرون الثلاثون الأخير',
    '',
  ],
};

/** Beside a number they belong to it: "treinta y uno", "thứ hai", "on birinci". By themselves they mean other things. */
const joints = new Set(['the', 'thứ', 'et', 'e', 'y', 'on', 'yirmi', 'otuz']);

/** Looked up word by word: within the larger patterns of titles they would take seconds to prepare. */
const oneOf = (lists: readonly string[]) =>
  new RegExp(`^(?:${lists.join(' ').trim().split(/\s+/).join('|').replaceAll('*', '.*')})$`, 'u');

const numberAfter = oneOf(Object.values(NUMBERS).flat());
const numberBefore = oneOf(Object.values(NUMBERS).map(([, beforeToo]) => beforeToo));

/** Whether small words are nothing but a number that stands on this side of the word for a chapter. */
export function isNumberInWords(words: readonly string[], side: 'after' | 'before'): boolean {
  const number = side === 'after' ? numberAfter : numberBefore;
  return words.some((word) => number.test(word)) && words.every((word) => number.test(word) || joints.has(word));
}
