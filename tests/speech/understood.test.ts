/*
 * Checks that descriptions of voices, moods and sound effects are understood in the language in
 * use. `LISTS` holds words as a translator would enter them, and `inLanguage` attaches them to the
 * program's own English lists and runs a piece of work under that language. Voice descriptions
 * give attributes and the words that were not understood, and moods give names. Effects are first
 * put into English and then read as layers. The last test uses empty tables, to see which words
 * count whatever the language is.
 */
import { expect, test } from 'vitest';
import { readPrompt, soundNames } from '#speech/effects/read-prompt.ts';
import { effectInEnglish, saySound } from '#speech/effects/words.ts';
import { moodsIn } from '#speech/speech/delivery.ts';
import { readDescription } from '#speech/speech/description.ts';
import { inLanguageOf } from '#speech/texts.ts';
// @ts-expect-error Plain JavaScript, since it also runs before anything is installed.
import { speechTexts } from '../../scripts/speech-texts.mjs';

/**
 * The English texts of the program itself, so the tests notice when a list of words is renamed or
 * goes missing.
 */
const texts = speechTexts() as string[];

/** As translators write them, by the first English words of each list. */
const LISTS: Record<string, Record<string, string>> = {
  de: {
    'elderly,': 'alt*, älter*, Greis, Oma, Großmutter',
    'female,': 'weiblich*, Frau, Frauenstimme, Oma, Großmutter',
    'male,': 'männlich*, Mann, Männerstimme',
    'very low pitch,': 'sehr tief*',
    'low pitch,': 'tief*',
    'whisper,': 'flüster*',
    'not,': 'nicht, kein*, ohne',
    'a,': 'ein*, mit, Stimme, der, die, das',
    'happy,': 'glücklich*, fröhlich*',
    'sad,': 'traurig*, unglücklich*',
    'rain,': 'Regen, regnet, Sturm',
    'thunder,': 'Donner, Sturm',
    'a barking dog,': 'ein bellender Hund, Hund*, bell*',
    'distant,': 'fern*, weit weg',
    'on,': 'auf, an',
    'metal,': 'Metall*, Blechdach',
    'then,': 'dann, danach',
  },
  fr: { 'calm,': 'murmur*', 'whisper,': 'murmur*', 'a,': 'le' },
  it: { 'child,': 'bambin*', 'female,': 'bambina' },
  ja: {
    'elderly,': '老人, 老けた, 年配',
    'female,': '女性, 女',
    'low pitch,': '低い, 低く',
    'not,': '* ない, * ではない',
    'a,': 'の, 声, で, は, した',
    'years old,': '歳',
    'rain,': '雨',
  },
  ar: { 'elderly,': 'مسن*, عجوز', 'male,': 'رجل, رجالي*', 'not,': 'ليس, غير', 'low pitch,': 'عميق*', 'calm,': 'هادئ*' },
  vi: { 'male,': 'nam', 'female,': 'nữ', 'years old,': 'tuổi', 'a,': 'giọng, năm' },
  ko: { 'elderly,': '늙은, 노인*', 'female,': '여성*, 여자*', 'low pitch,': '낮은' },
  th: { 'elderly,': 'แก่, ชรา', 'female,': 'ผู้หญิง, หญิง', 'not,': 'ไม่', 'low pitch,': 'ต่ำ' },
  hi: { 'elderly,': 'बूढ़ा, बूढ़ी', 'female,': 'औरत, महिला', 'not,': '* नहीं', 'low pitch,': 'गहरी' },
  tr: { 'elderly,': 'yaşlı', 'female,': 'kadın', 'not,': '* değil', 'whisper,': 'ıslık' },
};

/**
 * Runs the work with the word lists of one language. `LISTS` names each English list only by its
 * beginning, while the table needs the full text as its key, so that is looked up first.
 */
async function inLanguage<Result>(code: string, work: () => Result) {
  const lists = Object.entries(LISTS[code]!).map(([start, words]) => {
    // The beginning must match from the first letter, so `male,` does not find the list of
    // `female,`, nor `low pitch,` that of `very low pitch,`.
    const list = texts.find((text) => text.startsWith(`${start} `));
    // A list that is not found raises no error here. Its words end up under a key that nothing
    // asks for, and the tests that need them fail.
    return [list ?? `missing: ${start}`, words];
  });
  return await inLanguageOf(code, { [code]: Object.fromEntries(lists) as Record<string, string> }, work);
}

// The rows cover what makes matching hard. A denied word leaves its attribute at `Auto`, also
// where the denial follows, as in Japanese, Hindi and Turkish. `GROSSMUTTER` must match
// `Großmutter`, `KADIN` must match `kadın` with its dotless letter, and `giong nu` must match
// without any marks. An age counts when written in figures, so `30歳` is a young adult, but `八歳`
// and `thirty years old` give none.
test.each([
  ['de', 'Eine sehr tiefe Frauenstimme, nicht alt', { Gender: 'female', Pitch: 'very low pitch', Age: 'Auto' }],
  ['fr', 'Murmure-le', { Style: 'whisper' }],
  ['it', 'una bambina', { Age: 'child', Gender: 'female' }],
  [
    'de',
    'GROSSMUTTER flüstert, a deep voice',
    { Gender: 'female', Age: 'elderly', Pitch: 'low pitch', Style: 'whisper' },
  ],
  ['ja', '低い声の女性、老人ではない', { Gender: 'female', Pitch: 'low pitch', Age: 'Auto' }],
  ['ja', '30歳の女性', { Gender: 'female', Age: 'young adult' }],
  ['ja', '八歳の女性', { Gender: 'female', Age: 'Auto' }],
  ['de', 'A woman, thirty years old', { Gender: 'female', Age: 'Auto' }],
  ['ar', 'صوت رَجُل وعميق، ليس مسنًا', { Gender: 'male', Pitch: 'low pitch', Age: 'Auto' }],
  ['vi', 'giọng nữ 50 tuổi, năm', { Gender: 'female', Age: 'middle-aged' }],
  ['vi', 'giong nu', { Gender: 'female' }],
  ['ko', '늙은 여성의 낮은 목소리', { Gender: 'female', Age: 'elderly', Pitch: 'low pitch' }],
  ['th', 'เสียงผู้หญิงไม่แก่ เสียงต่ำ', { Gender: 'female', Age: 'Auto', Pitch: 'low pitch' }],
  ['hi', 'औरत की गहरी आवाज़, बूढ़ी नहीं', { Gender: 'female', Age: 'Auto', Pitch: 'low pitch' }],
  ['tr', 'Yaşlı değil, KADIN', { Gender: 'female', Age: 'Auto' }],
])('a voice is described in the words of its language: %s, %s', async (code, text, details) => {
  // Only the attributes named in a row are compared; others may have any value.
  expect((await inLanguage(code, () => readDescription(text))).attrs).toMatchObject(details);
});

test('what is not understood, or is not wanted, is told in the words that somebody wrote', async () => {
  // Filler such as `Eine Stimme` is passed over in silence, but the same word after `ohne` is
  // reported. `nicht alt` is understood and still listed, since no attribute can express it.
  const { unmatched } = await inLanguage('de', () => readDescription('Eine Stimme, knarzig, nicht alt, ohne Stimme'));
  expect(unmatched).toEqual(['knarzig', 'nicht alt', 'ohne Stimme']);
  expect((await inLanguage('hi', () => readDescription('औरत। खुरदरी।'))).unmatched).toEqual(['खुरदरी']);
  // The ending `した` is one of the filler words in the Japanese list, so only `のんびり` is left to
  // report.
  const { unmatched: whole } = await inLanguage('ja', () => readDescription('のんびりした女性、老人ではない'));
  expect(whole).toEqual(['のんびり', '老人ではない']);
});

test('moods and sound effects are understood in the words of their language', async () => {
  await inLanguage('de', async () => {
    // The word contains `glücklich`, which stands for happy. Only the longer word may count.
    expect((await moodsIn('unglücklich')).map(({ name }) => name)).toEqual(['sad']);
    // `asWritten` leads from a piece of the English prompt back to the words that were typed, so
    // an unknown sound can be named as its author wrote it.
    const { english, asWritten } = await effectInEnglish('Regen auf einem Blechdach, dann ferner Donner, ein Drache');
    const { layers, unknown, turns } = readPrompt(english);
    // `dann` opens a second turn, so the rain has turn 0 and the thunder turn 1. The roof is no
    // sound of its own but the ground of the rain.
    expect(layers).toMatchObject([
      { sound: { name: 'rain' }, ground: 'metal', turn: 0 },
      { sound: { name: 'thunder' }, isFar: true, turn: 1 },
    ]);
    expect([turns, unknown.map(asWritten)]).toEqual([2, ['ein Drache']]);
    // A translated list serves for display too: its first entry is the name that is shown.
    expect(saySound('a barking dog')).toBe('ein bellender Hund');
  });
  const { english } = await inLanguage('ja', () => effectInEnglish('激しい雨'));
  // Japanese puts no blanks between words, so the rain has to be found inside the string.
  expect(readPrompt(english).layers).toHaveLength(1);
});

test('a mood or sound that is denied is not heard', async () => {
  const moodsOf = async (text: string) => (await moodsIn(text)).map(({ name }) => name);
  const soundsOf = async (text: string) =>
    readPrompt((await effectInEnglish(text)).english).layers.map(({ sound }) => sound.name);
  expect(await moodsOf('calm, not angry')).toEqual(['calm']);
  // One denial covers both words joined by `or`, whereas `but` in the next line ends it.
  expect(await moodsOf("Sad without anger or fear, don't shout")).toEqual(['sad']);
  expect(await moodsOf('not sad but happy')).toEqual(['happy']);
  // `kind of` is a turn of phrase and `not unkind` a denial, so neither may disturb the result.
  // The moods do not come in the order of the text, where `friendly` is first.
  expect(await moodsOf('friendly, kind of sad, not unkind')).toEqual(['sad', 'warm']);
  // The denial holds for the thunder alone; the birds after `then` are heard again.
  expect(await soundsOf('rain without thunder, then birds')).toEqual(['rain', 'birds']);
  expect(readPrompt('birds without an echo').room).toBe(0);
  await inLanguage('de', async () => {
    expect(await moodsOf('nicht traurig, fröhlich')).toEqual(['happy']);
    expect(await soundsOf('Regen ohne Donner')).toEqual(['rain']);
  });
});

test('every sound has words to translate, of which the first is its name', () => {
  // Comparing with an empty list shows the names that lack words. The comma and blank keep a name
  // from matching a longer one that merely begins with it.
  expect(soundNames.filter((name) => !texts.some((text) => text.startsWith(`${name}, `)))).toEqual([]);
});

test('words of another language than the one in use mean what they always did, and English ones nothing else', async () => {
  // Reads the same text as a voice and as a mood, so one comparison covers both.
  const read = async (text: string) => [
    (await readDescription(text)).attrs,
    (await moodsIn(text)).map(({ name }) => name),
  ];
  for (const code of ['en', 'ar', 'pt'])
    await inLanguageOf(code, {}, async () => {
      // Neither German nor Spanish is in use here and the tables are empty, yet both sentences
      // must give the same attributes and the same mood.
      for (const text of ['Eine traurige alte Frau mit tiefer Stimme', 'Una mujer vieja y triste con voz grave'])
        expect(await read(text), `${code}: ${text}`).toMatchObject([
          { Gender: 'female', Age: 'elderly', Pitch: 'low pitch' },
          ['sad'],
        ]);
      // `Auto` shows that no word of this English sentence was mistaken for a pitch in some other
      // language.
      expect(await read('An angry pirate, hello there')).toMatchObject([{ Pitch: 'Auto' }, ['angry']]);
    });
  // Portuguese knows two of these words by themselves.
  await inLanguageOf('es', {}, async () => {
    expect(await read('De mediana edad')).toMatchObject([{ Age: 'middle-aged', Pitch: 'Auto' }, []]);
  });
});
