import { readyForEnglish } from '#speech/speech/english-text.ts';
import { fliteSounds } from '#speech/speech/flite.ts';
import type { LanguageCode } from '#speech/speech/languages.ts';
import { readOut } from '#speech/speech/reading/read-out.ts';
import { asPhones, splitScript } from '#speech/speech/script.ts';
import { readable, soundsOf } from '#speech/speech/synthesizer.ts';
import { readWav } from '#speech/speech/wav.ts';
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
    'de',
    'Am 15.03.2027 um 18.30 Uhr zahlte Dr. Müller 5.000 € für den 2. Stock, also 80 m². Im 19. Jh. fuhr Ludwig XIV. keine 80 km/h.',
    'Am fünfzehnten März 2027 um 18 Uhr 30 zahlte Doktor Müller 5000 Euro für den zweiten Stock, also 80 Quadratmeter. Im neunzehnten Jahrhundert fuhr Ludwig der Vierzehnte keine 80 Kilometer pro Stunde.',
  ],
  [
    'en-us',
    'On 3/15/2027 at 6:30 p.m., Prof. Smith paid £5,000 for the 2nd floor, approx. 80 m². In the war of 1914–1918 nobody drove at 60 mph.',
    'On March fifteenth twenty twenty-seven at six thirty p.m., Professor Smith paid five thousand pounds for the second floor, approximately eighty square meters. In the war of nineteen fourteen to nineteen eighteen nobody drove at sixty miles per hour.',
  ],
  [
    'es',
    'El 15/03/2027 a las 18.30 h, la Sra. García pagó 5 000 € por el 2.º piso, de 80 m². En el siglo XIX, Felipe VI no iba a 80 km/h con 21 personas.',
    'El 15 de marzo de 2027 a las 18:30, la señora García pagó 5000 euros por el segundo piso, de 80 metros cuadrados. En el siglo diecinueve, Felipe sexto no iba a 80 kilómetros por hora con veintiuna personas.',
  ],
  [
    'fr',
    "Le 15/03/2027 à 18 h 30, M. Dupont a payé 3 000 € pour le 2e étage, soit 80 m². Au XXe s., Louis XIV n'allait pas à 90 km/h.",
    "Le 15 mars 2027 à 18 heures 30, monsieur Dupont a payé 3000 euros pour le deuxième étage, soit 80 mètres carrés. Au vingtième siècle, Louis quatorze n'allait pas à 90 kilomètres par heure.",
  ],
  [
    'it',
    'Il 15/03/2027 alle 18.30 il sig. Rossi ha pagato 5 000 € per il 2° piano, di 80 mq. Nel XIX sec. nessuno andava a 80 km/h.',
    'Il 15 marzo 2027 alle 18:30 il signor Rossi ha pagato 5000 euro per il secondo piano, di 80 metri quadrati. Nel diciannovesimo secolo nessuno andava a 80 chilometri orari.',
  ],
  [
    'nl',
    'Op 15-03-2027 om 18.30 uur betaalde dhr. Jansen € 5.000 voor de 2e verdieping, d.w.z. 80 m². In de 19e eeuw reed Willem II geen 80 km/u.',
    'Op 15 maart 2027 om 18:30 uur betaalde de heer Jansen 5000 euro voor de tweede verdieping, dat wil zeggen 80 vierkante meter. In de negentiende eeuw reed Willem de tweede geen 80 kilometer per uur.',
  ],
  [
    'pl',
    'Dnia 15.03.2027 o godz. 18.30 p. Kowalska zapłaciła 5 tys. zł za 2. piętro, czyli 80 m². W XIX w. Jan Paweł II nie jechał 80 km/h.',
    'Dnia piętnastego marca 2000 dwudziestego siódmego roku o godzinie 18:30 pani Kowalska zapłaciła 5 tysięcy złotych za drugie piętro, czyli 80 metrów kwadratowych. W dziewiętnastym wieku Jan Paweł drugi nie jechał 80 kilometrów na godzinę.',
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
    '15.03.2027 в 18.30 г-н Иванов заплатил 5 тыс. руб. за 21 главу. В XIX в. на 5-й странице не было 80 км/ч.',
    'Пятнадцатого марта 2020 седьмого года в 18:30 господин Иванов заплатил 5 тысяч рублей за двадцать одну главу. В девятнадцатом веке на пятой странице не было 80 километров в час.',
  ],
  [
    'sv',
    'Den 15/3 2027 kl. 18.30 betalade dr Svensson 5 000 kr för 2:a våningen, d.v.s. 80 kvm. På 1800-talet körde Karl XII inte 80 km/h.',
    'Den femtonde mars 2027 klockan 18:30 betalade doktor Svensson 5000 kronor för andra våningen, det vill säga 80 kvadratmeter. På 18 hundratalet körde Karl den tolfte inte 80 kilometer i timmen.',
  ],
  [
    'tr',
    "15.03.2027 günü saat 18.30'da Dr. Yılmaz 2. kat için 5 000 TL ödedi, yani 80 m². XIX. yüzyılda II. Abdülhamid 80 km/s gitmedi.",
    '15 Mart 2027 günü saat 18:30 da doktor Yılmaz ikinci kat için 5000 lira ödedi, yani 80 metrekare. 10 dokuzuncu yüzyılda ikinci Abdülhamid saatte 80 kilometre gitmedi.',
  ],
  [
    'uk',
    '15.03.2027 о 18.30 п. Іваненко заплатив 5 тис. грн за 21 главу. У XIX ст. на 5-му поверсі не було 80 км/год.',
    'Пʼятнадцятого березня дві тисячі 20 сьомого року о 18 30 пан Іваненко заплатив 5 тисяч гривень за 20 одну главу. У девʼятнадцятому столітті на пʼятому поверсі не було 80 кілометрів на годину.',
  ],
];

/** As the voice of the language says it, without vowels: those of words and figures differ slightly. */
async function consonantsOf(text: string, language: LanguageCode): Promise<string> {
  const sounds =
    language === 'en-us'
      ? (await fliteSounds([readyForEnglish(text)!.text])).flat()
      : await soundsOf(await readable(text, language), language);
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

test('thousands are one number, and a telephone number stays as it is', () => {
  for (const [written, read] of [
    ['5 000', '5000'],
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
