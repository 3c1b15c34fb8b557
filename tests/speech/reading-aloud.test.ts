import { readyForEnglish } from '#speech/speech/by-language/english-text.ts';
import { fliteSounds } from '#speech/speech/flite.ts';
import { readJapanese } from '#speech/speech/by-language/japanese.ts';
import type { LanguageCode } from '#speech/speech/languages.ts';
import { readOut } from '#speech/speech/reading/read-out.ts';
import { asPhones, splitScript } from '#speech/speech/script.ts';
import { readable, soundsOf } from '#speech/speech/synthesizer.ts';
import { readWav } from '#speech/sound/wav.ts';
import { takeIn } from '#tests/support/dub.ts';
import { makeFilm } from '#tests/support/film.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

/** As a newspaper prints it, and as its reader says it. Figures that the voice reads well stay figures. */
const SENTENCES: readonly (readonly [language: LanguageCode, printed: string, said: string])[] = [
  [
    'ar',
    'في 15/3/2027 الساعة ٦:٣٠ دفع د. أحمد ٥٬٠٠٠ دولار. كان ذلك في القرن الـ21، والسرعة 80 كم/س.',
    'في 15 مارس 2027 الساعة السادِسة والنصف دفع الدكتور أحمد 5000 دولار. كان ذلك في القرن الحادي والعشرين، والسرعة 80 كيلومتر في الساعة.',
  ],
  [
    'cmn',
    '2027/3/15上午8:30，王博士付了￥5,000买第2届展的80㎡。气温-5℃，2个人以80km/h走了3.5%，1/2是10-20岁。鲁迅（1881—1936）算5*3。',
    '二零二七年三月十五日上午八点三十分，王博士付了五千元买第二届展的八十平方米。气温零下五摄氏度，两个人以八十公里每小时走了百分之三点五，二分之一是十到二十岁。鲁迅（一八八一到一九三六）算五乘三。',
  ],
  [
    'cmn',
    '2027年3月15日上午8點30分，王博士付了NT$5,000買第2屆展的80㎡。',
    '二零二七年三月十五日上午八點三十分，王博士付了五千元新臺幣買第二屆展的八十平方米。',
  ],
  ['cmn', '你在哪儿还钱？第三行字说：每行驶一公里。', '你在哪而环钱？第三杭字说：每行驶一公里。'],
  [
    'de',
    'Am 15.03.2027 um 18.30 Uhr zahlte Dr. Müller 5.000 € für den 2. Stock, also 80 m². Im 19. Jh. fuhr Ludwig XIV. keine 80 km/h. Mit Wilhelm II. kamen am 24. und 25. Mai $5-10 Mio.',
    'Am fünfzehnten März 2027 um 18 Uhr 30 zahlte Doktor Müller 5000 Euro für den zweiten Stock, also 80 Quadratmeter. Im neunzehnten Jahrhundert fuhr Ludwig der Vierzehnte keine 80 Kilometer pro Stunde. Mit Wilhelm dem Zweiten kamen am vierundzwanzigsten und fünfundzwanzigsten Mai 5 bis 10 Millionen Dollar.',
  ],
  [
    'en-us',
    'On 3/15/2027 at 6:30 p.m., Prof. Smith paid £5,000 for the 2nd floor, approx. 80 m². In the war of 1914–1918 nobody drove at 60 mph. A $3.5-million house, salt, &c., took £20-30m and $2tn.',
    'On March fifteenth twenty twenty-seven at six thirty p.m., Professor Smith paid five thousand pounds for the second floor, approximately eighty square meters. In the war of nineteen fourteen to nineteen eighteen nobody drove at sixty miles per hour. A three point five million dollar house, salt, et cetera, took twenty million to thirty million pounds and two trillion dollars.',
  ],
  [
    'en-us',
    'In the book I read, Napoleon III paid $500 pesos to Henry I of England. To Henry I said nothing of type II.',
    'In the book eye read, Napoleon the third paid five hundred pesos to Henry the first of England. To Henry eye said nothing of type two.',
  ],
  [
    'en-us',
    'At 11.45 p.m. Sgt Pepper, No 1 for 2½ weeks, had 2.1m viewers at 1.5C, 10³ calls to 0800 555 111 and +44 7700 900123, and 2½ kg.',
    'At eleven forty-five p.m. Sergeant Pepper, number one for two and a half weeks, had two point one million viewers at one point five C, ten cubed calls to zero eight zero zero, five five five, one one one and plus four four, seven seven zero zero, nine zero zero one two three, and two point five kilograms.',
  ],
  [
    'es',
    'El 15/03/2027 a las 18.30 h, la Sra. García pagó 5 000 € por el 2.º piso, de 80 m². En los siglos XVIII-XIX, Felipe VI no iba a 80 km/h con 21 personas.',
    'El 15 de marzo de 2027 a las 18:30, la señora García pagó 5000 euros por el segundo piso, de 80 metros cuadrados. En los siglos dieciocho diecinueve, Felipe sexto no iba a 80 kilómetros por hora con veintiuna personas.',
  ],
  [
    'fr',
    "Le 15/03/2027 à 18 h 30, M. Dupont a payé 3 000 € pour le 2e étage, soit 80 m². Au XXe s., Louis XIV n'allait pas à 90 km/h. À 21 h ou 1 h, reste 1 minute.",
    "Le 15 mars 2027 à 18 heures 30, monsieur Dupont a payé 3000 euros pour le deuxième étage, soit 80 mètres carrés. Au vingtième siècle, Louis quatorze n'allait pas à 90 kilomètres par heure. À vingt et une heures ou une heure, reste une minute.",
  ],
  [
    'hi',
    '15/3/2027 को सुबह 8.30 बजे डॉ. शर्मा ने ₹5,000 देकर 2री मंज़िल के 80 m² लिए। -5°C में कोई 80 किमी/घंटा नहीं चला।',
    '15 मार्च 2027 को सुबह आठ तीस बजे डॉक्टर शर्मा ने 5000 रुपये देकर दूसरी मंज़िल के अस्सी वर्ग मीटर लिए। माइनस 5 डिग्री सेल्सियस में कोई अस्सी किलोमीटर प्रति घंटा नहीं चला।',
  ],
  [
    'id',
    'Pada 15/3/2027 pukul 08.30 Dr. Budi membayar Rp5.000-10.000 untuk lantai ke-2, yakni 80 m². Pada abad XIX tidak ada TNI, dll. yang melaju 80 km/jam.',
    'Pada lima belas Maret dua ribu dua puluh tujuh pukul delapan tiga puluh doktor Budi membayar lima ribu sampai sepuluh ribu rupiah untuk lantai ke dua, yakni delapan puluh meter persegi. Pada abad sembilan belas tidak ada te en i, dan lain-lain yang melaju delapan puluh kilometer per jam.',
  ],
  [
    'it',
    'Il 15/03/2027 alle 18.30 il sig. Rossi ha pagato 5 000 € per il 2° piano, di 80 mq. Nel XIX sec. nessuno andava a 80 km/h.',
    'Il 15 marzo 2027 alle 18:30 il signor Rossi ha pagato 5000 euro per il secondo piano, di 80 metri quadrati. Nel diciannovesimo secolo nessuno andava a 80 chilometri orari.',
  ],
  [
    'ja',
    '2027/3/15（月）8:30、ジョン・スミス氏は¥5,000で第2回展の80㎡を借りた。「寒い」は－5℃＆風速10m、10～20人―翔太《しょうた》も来た。5*3は30°F。',
    '二千二十七年三月十五日、月曜日、八時三十分、ジョン スミス氏は五千円で第二回展の八十平方メートルを借りた。寒いワ、マイナス五度アンド風速十メートル、十から二十人、ショータも来た。五カケル三は華氏三十度。',
  ],
  [
    'ko',
    '2027. 3. 15.(월) 8:30, 김 박사는 ₩5,000을 내고 제2회 전시의 80㎡를 봤다. 3명이 -5℃에 80㎞/h로 갔고, 3.5%는 20살이다. 윤동주 (1917-1945).',
    '2027년 3월 15일 월요일 여덟 시 30분, 김 박사는 5000 원을 내고 제2회 전시의 80 제곱미터를 봤다. 세 명이 영하 5 도에 시속 80 킬로미터로 갔고, 3 점 오 퍼센트는 스무 살이다. 윤동주 (1917에서 1945).',
  ],
  [
    'nl',
    'Op 15-03-2027 om 18.30 uur betaalde dhr. Jansen € 5.000 voor de 2e verdieping, d.w.z. 80 m². In de 19e eeuw reed Willem II geen 80 km/u.',
    'Op 15 maart 2027 om 18:30 uur betaalde de heer Jansen 5000 euro voor de tweede verdieping, dat wil zeggen 80 vierkante meter. In de negentiende eeuw reed Willem de tweede geen 80 kilometer per uur.',
  ],
  [
    'pl',
    'Dnia 15.03.2027 r. o godz. 18.30 p. Kowalska zapłaciła 5 tys. zł za 2. piętro, czyli 80 m². W XIX i XX wieku Jan Paweł II nie jechał 80 km/h. Na s. 12 jest 24 i 25 maja.',
    'Dnia piętnastego marca 2000 dwudziestego siódmego roku o godzinie 18:30 pani Kowalska zapłaciła 5 tysięcy złotych za drugie piętro, czyli 80 metrów kwadratowych. W dziewiętnastym i dwudziestym wieku Jan Paweł drugi nie jechał 80 kilometrów na godzinę. Na stronie 12 jest dwudziestego czwartego i dwudziestego piątego maja.',
  ],
  [
    'pt-br',
    'Em 15/03/2027, às 18h30, o Sr. Silva pagou R$ 5.000 pelo 2.º andar, de 80 m². No século XIX, D. João VI não ia a 80 km/h com 22 pessoas.',
    'Em 15 de março de 2027, às 18:30, o senhor Silva pagou 5000 reais pelo segundo andar, de 80 metros quadrados. No século 19, dom João sexto não ia a 80 quilômetros por hora com vinte e duas pessoas.',
  ],
  // Galician is spoken by the same voice.
  [
    'pt-br',
    'O 15/03/2027 ás 18.30, a Sra. Castro pagou 5 000 € polo 2.º andar, de 80 m². No s. XIX, Felipe II non ía a 80 km/h.',
    'O 15 de março de 2027 ás 18:30, a senhora Castro pagou 5000 euros polo segundo andar, de 80 metros quadrados. No século 19, Felipe segundo non ía a 80 quilômetros por hora.',
  ],
  [
    'ru',
    '15.03.2027 г. в 18.30 г-н Иванов заплатил 5 тыс. руб. за 21 главу. В XIX и XX веках на 5-й странице не было 80 км/ч. К 9 мая, 24 и 25 июня было 30 °F.',
    'Пятнадцатого марта 2020 седьмого года в 18:30 господин Иванов заплатил 5 тысяч рублей за двадцать одну главу. В девятнадцатом и двадцатом веках на пятой странице не было 80 километров в час. К девятому мая, двадцать четвёртого и двадцать пятого июня было 30 градусов Фаренгейта.',
  ],
  [
    'sv',
    'Den 15/3 2027 kl. 18.30 betalade dr Svensson 5 000 kr för 2:a våningen, d.v.s. 80 kvm. På 1800-talet körde Karl XII inte 80 km/h den 24 och 25 maj.',
    'Den femtonde mars 2027 klockan 18:30 betalade doktor Svensson 5000 kronor för andra våningen, det vill säga 80 kvadratmeter. På 18 hundratalet körde Karl den tolfte inte 80 kilometer i timmen den tjugofjärde och tjugofemte maj.',
  ],
  [
    'th',
    'เมื่อ 15 มี.ค. 2570 เวลา 08.30 น. ดร.สมชายจ่าย ฿5,000 เป็นครั้งที่ 2 ใน จ.เชียงใหม่ คือ 80 ตร.ม. ที่ -5°C ไม่มีใครขับ 80 กม./ชม. 5*3',
    'เมื่อสิบห้ามีนาคมสองพันห้าร้อยเจ็ดสิบเวลาแปดนาฬิกาสามสิบนาที ด็อกเตอร์ สมชายจ่าย ห้าพันบาท เป็นครั้งที่สองใน จังหวัด เชียงใหม่ คือแปดสิบ ตารางเมตร ที่ลบห้าองศาเซลเซียส ไม่มีใครขับแปดสิบ กิโลเมตร ต่อ ชั่วโมง ห้า คูณ สาม',
  ],
  [
    'tr',
    "15.03.2027 günü saat 18.30'da Dr. Yılmaz 2. kat için 5 000 TL ödedi, yani 80 m². XIX. yüzyılda II. Abdülhamid 80 km/s gitmedi.",
    '15 Mart 2027 günü saat 18:30 da doktor Yılmaz ikinci kat için 5000 lira ödedi, yani 80 metrekare. 10 dokuzuncu yüzyılda ikinci Abdülhamid saatte 80 kilometre gitmedi.',
  ],
  [
    'uk',
    '15.03.2027 року о 18.30 п. Іваненко заплатив 5 тис. грн за 21 главу. У XIX та XX ст. на 5-му поверсі не було 80 км/год. На 9 травня дали $5-10 млн.',
    'Пʼятнадцятого березня дві тисячі 20 сьомого року о 18 30 пан Іваненко заплатив 5 тисяч гривень за 20 одну главу. У девʼятнадцятому та двадцятому столітті на пʼятому поверсі не було 80 кілометрів на годину. На девʼяте травня дали 5–10 мільйонів доларів.',
  ],
  [
    'vi',
    'Ngày 15/3/2027, lúc 8h30, TS. Lan trả 5.000đ cho tầng thứ 4, tức 80 m². Thế kỷ XIX không ai đi 80 km/h ở -5°C.',
    'Ngày mười lăm tháng ba năm hai nghìn không trăm hai mươi bảy, lúc tám giờ ba mươi phút, tiến sĩ Lan trả năm nghìn đồng cho tầng thứ tư, tức tám mươi mét vuông. Thế kỷ mười chín không ai đi tám mươi ki lô mét trên giờ ở âm năm độ C.',
  ],
];

/** As the voice of the language says it, without vowels: those of words and figures differ slightly. */
async function consonantsOf(text: string, language: LanguageCode): Promise<string> {
  const sounds =
    language === 'en-us'
      ? (await fliteSounds([readyForEnglish(text)!.text])).flat()
      : await soundsOf(await readable(language === 'ja' ? await readJapanese(text) : text, language), language);
  return sounds.join('').replaceAll(/[^bdfghklmnprstvzBDGHNQRSTXZ()]/g, '');
}

test.each(SENTENCES)('%s: a newspaper is read aloud as its readers do', async (language, printed, said) => {
  const sounds = await consonantsOf(readOut(printed, language), language);
  expect(sounds).toBe(await consonantsOf(said, language));
  // The synthesizer says so where it falls back to English.
  expect(sounds).not.toContain('(');
});

test('a title ends no sentence, but an abbreviation may', () => {
  const stretches = (text: string) => splitScript(readOut(text, 'fr'), [], true).map(({ words }) => words);
  expect(stretches('Voici la maison de la famille de M. Dupont.')).toEqual([
    'Voici la maison de la famille de monsieur Dupont.',
  ]);
  expect(readOut('Он заплатил 5 руб. Потом 6 руб. и ушёл.', 'ru')).toBe('Он заплатил 5 рублей. Потом 6 рублей и ушёл.');
});

test('an amount is said in full, and a sentence ends where it did', () => {
  for (const [written, read, language] of [
    [
      'He is 6 ft. tall and has € 5-10, or $5.50-6.50.',
      'He is 6 feet tall and has 5 to 10 euros, or 5 dollars 50 cents to 6 dollars 50 cents.',
      'en-us',
    ],
    [
      'Dat kost 5 mln. Toen kwamen 5 mln. Nederlanders.',
      'Dat kost 5 miljoen. Toen kwamen 5 miljoen Nederlanders.',
      'nl',
    ],
    ['Lies S. 12-15. Kapitel 3 rechnet 5*3.', 'Lies Seite 12 bis 15. Kapitel 3 rechnet 5 mal 3.', 'de'],
    ['عام 1990م. ثم سافر.', 'عام 1990 ميلادية. ثم سافر.', 'ar'],
    [
      'Дали 5 тыс. Это было 03.05.2027 г. В мае, как в 30-х гг. XX века.',
      'Дали 5 тысяч. Это было третьего мая 2020 седьмого года. В мае, как в тридцатых годах двадцатого века.',
      'ru',
    ],
    ['She earns $100k, €1.5M or 2,500k £.', 'She earns 100,000 dollars, 1,500,000 euros or 2,500,000 pounds.', 'en-us'],
    [
      'Prezzo € 5,50 Peso netto 2 kg, o $500 peso.',
      'Prezzo 5 euro e 50 centesimi Peso netto 2 chili, o 500 peso.',
      'it',
    ],
    ['It costs $5USD.', 'It costs $5USD.', 'en-us'],
    [
      'Er las u. a. Bücher. Nach 5 Std. Arbeit kam er.',
      'Er las unter anderem Bücher. Nach 5 Stunden Arbeit kam er.',
      'de',
    ],
    ['Das dauert 5 Std. Dann kam er.', 'Das dauert 5 Stunden. Dann kam er.', 'de'],
  ] as const)
    expect(readOut(written, language)).toBe(read);
});

test('a half behind a number makes no larger number of it, and a raised one is its power', () => {
  for (const [language, written, read] of [
    ['ja', '会議は2½時間です。', '会議は2.5時間です。'],
    ['fr', 'Après 2½ heures, 10³ cellules.', 'Après 2,5 heures, 10 puissance 3 cellules.'],
    ['de', '2½ Stunden, 2½ kg, 10⁻³.', '2½ Stunden, 2,5 Kilogramm, 10 hoch minus 3.'],
    ['en-us', 'No 2 snowflakes fell in 1999².', 'No 2 snowflakes fell in 1999².'],
    // The voice says nothing for some of these, and others in English.
    ['es', '¾ de taza y 3⅓ vasos.', 'tres cuartos de taza y 3 y un tercio vasos.'],
    ['ko', '3⅓', '3하고 3분의 1'],
  ] as const)
    expect(readOut(written, language)).toBe(read);
});

test('English words that only look like numbers, millions or nobody’s number keep their meaning', () => {
  for (const [written, read] of [
    ['No 18-year-old, and no 5. "No 5 minutes passed," he said. He said No 3 times. They voted No 55% to 45%.'],
    ['She left No 10. No 10 said so.', 'She left number 10. number 10 said so.'],
    [
      "At 2,000m visitors of the 100m women's final see it.",
      "At 2,000 meters visitors of the 100 meters women's final see it.",
    ],
    ['From 300m passengers saw it.', 'From 300 meters passengers saw it.'],
    ['The 2.1m people in 5m homes.', 'The 2.1 million people in 5 million homes.'],
    ['He says that in act I Hamlet meets a ghost, and world war I ended.'],
    ['8½d. and 8½ pounds', '8 and a half d. and 8 and a half pounds'],
    ['I`ll go if she`ll `come`.', "I'll go if she'll come."],
  ] as const)
    expect(readOut(written, 'en-us')).toBe(read ?? written);
});

test('gaps to fill in and marks around words are not spoken', () => {
  for (const [written, read] of [
    ['They fall as ________.', 'They fall as.'],
    ['Name: ______ Date: ______', 'Name:,  Date:'],
    ['The ____ falls.\n_ _ _ _', 'The,  falls.\n'],
    ['5__3', '5, 3'],
    ['## The **Water** cycle\n* _Rain_ and *snow*\n* * *\n***Hail***', 'The Water cycle\nRain and snow\n\nHail'],
    ['**Rain *and* snow**, *hail **and** ice*, `fog`, ~~mist~~', 'Rain and snow, hail and ice, fog, mist'],
    ['2 * 3, a*b*c, 2**3 + 4**5, snake_case, _my_name, *.txt'],
  ] as const)
    expect(readOut(written, 'el')).toBe(read ?? written);
  for (const signs of ['_', '* ', '**a ', '_a ', '** ', '`a', '#', ' '])
    expect(readOut(signs.repeat(100_000), 'el').length).toBeLessThanOrEqual(400_000);
});

test('a long line without a blank keeps nobody waiting', () => {
  for (const [language] of SENTENCES) expect(readOut(`я中${'1'.repeat(300_000)}`, language)).toHaveLength(300_002);
});

test('whoever listens already hears whole numbers and sentences', () => {
  const stretches = (text: string) => splitScript(text, [], true).map(({ words }) => words);
  const long = 'And then, after a long winter, we saw';
  expect(stretches(`${long} 3.5 m of snow.`)).toEqual([`${long} 3.5 m of snow.`]);
  expect(stretches('वह बहुत देर तक वहीं खड़ा रहा। फिर वह धीरे-धीरे घर चला गया।')).toHaveLength(2);
});

test('thousands are one number, and a telephone number stays as it is', () => {
  for (const [written, read] of [
    ['5 000', '5000'],
    ['5 000-10 000 €', '5000–10000 €'],
    ['1\u{A0}250\u{202F}000,50', '1250000,50'],
    ['8 800 555 35 35'],
    ['+34 612 345 678'],
    ['612 345 678'],
    ['2027 500'],
  ] as const)
    expect(readOut(written, 'el')).toBe(read ?? written);
});

test('what was taught keeps its sound, and a mark its meaning', () => {
  const taught = asPhones('2 km');
  expect(readOut(`M. ${taught} [pause 2 s] [à 2 m]`, 'fr')).toBe(`monsieur ${taught} [pause 2 s] [à 2 mètres]`);
});

test('a take, a chapter and a line of a dub say it so, also before a taught name', async () => {
  const speech = await startSpeech();
  await speech.post('/pronunciation', { term: 'Dupont', replacement: 'dypɔ̃', type: 'ipa', language: 'fr' });
  const wish = { language: 'French', seed: '7', num_step: '1' };
  const soundOf = async (answer: Response) => {
    const file = new Uint8Array(await answer.arrayBuffer());
    if (answer.status !== 200) throw new Error(new TextDecoder().decode(file));
    const wav = readWav(file)!;
    return Buffer.from(file.subarray(wav.start, wav.start + wav.length)).toString('base64');
  };
  const { film } = await makeFilm(speech, [['Ada', 'Good morning. Did you sleep well?']]);
  const { id } = await takeIn(speech, film);
  const ways: Record<string, (text: string) => Promise<Response>> = {
    take: (text) => speech.post('/generate', formOf({ ...wish, text })),
    async chapter(text) {
      const preview = await speech.post('/audiobook/preview', {
        ...wish,
        text,
        chapter_index: 0,
        num_step: 1,
        seed: 7,
      });
      const { output } = (await preview.json()) as { output: string };
      return speech.fetch(`/audio/${encodeURIComponent(output)}`);
    },
    line: (text) => speech.post(`/dub/preview-segment/${id}`, { segment_id: '1', text, language: 'French' }),
  };
  for (const [way, say] of Object.entries(ways)) {
    const printed = await soundOf(await say('À 18 h 30, M. Dupont doit 5 000 €.'));
    expect(printed, way).toBe(await soundOf(await say('À 18 heures 30, monsieur Dupont doit 5000 euros.')));
  }
});
