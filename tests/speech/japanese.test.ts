/*
 * Checks how Japanese text becomes the kana that are spoken, and how the result sounds. Two tables
 * compare readings as text, the first with readJapanese alone, the second with readOut before it.
 * The last two tests go on to the sound: one compares whole takes from the service byte by byte,
 * the other measures how long the synthesizer speaks.
 */
import { readJapanese } from '#speech/speech/by-language/japanese.ts';
import { readOut } from '#speech/speech/reading/read-out.ts';
import { synthesize } from '#speech/speech/synthesizer.ts';
import { readWav } from '#speech/sound/wav.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

// The particles は, へ and を change or keep their sound by their role: 東京へ ends in エ, and 母は笑った has
// one ハハ and one ワ. A mere row of は is left as it is.
test.each([
  // Particles as they are spoken, long vowels, and blanks where a reader would hear one.
  [
    '今日は良い天気ですね。東京へ行って、本を買おう。',
    'キョーワ ヨイ テンキデスネ。トーキョーエ イッテ、ホンヲ カオー。',
  ],
  ['先生は「何ですか？」と聞いた。', 'センセーワ「ナンデスカ?」ト キイタ。'],
  ['母は笑った。ははははは', 'ハハワ ワラッタ。ははははは'],
  // Numbers sound by what is counted.
  ['3人で本を1冊と鉛筆を3本', 'サンニンデ ホンヲ イッサツト エンピツヲ サンボン'],
  ['2024年10月1日、9時4分', 'ニセンニジューヨネン ジューガツ ツイタチ、クジ ヨンプン'],
  ['１つ1,680円、20日で8%', 'ヒトツ センロッピャクハチジューエン、ハツカデ ハチパーセント'],
  ['03-1234', 'レーサンノ イチニサンヨン'],
  // What was taught, names, and other alphabets.
  ['髙橋さんとプロキシへ', 'タカハシサント プロキシエ'],
  ["AIの[[h@l'oU3]]は10平方メートルです", "AIノ[[h@l'oU3]]ワ ジューヘーホーメートルデス"],
  ['constructorは便利', 'constructorワ ベンリ'],
])('the synthesizer gets %s as it is spoken', async (text, spoken) => {
  expect(await readJapanese(text)).toBe(spoken);
});

// Signs become words or pauses: 10～20人 is read as "from ten to twenty people", 9時00分 loses its
// minutes, and a reading in 《》 takes the place of the kanji before it.
test.each([
  ['ジョン・スミス・Jr、国語・数学―どちらも', 'ジョン スミス、Jr、コクゴ、スーガク、ドチラモ'],
  [
    '――10～20人、5-6本、3月1日〜5日、す〜ごい',
    'ジューカラ ニジューニン、ゴカラ ロッポン、サンガツ ツイタチカラ イツカ、スゴイ',
  ],
  [
    'A＆B、2027/3/15、3/15（月・祝）',
    'A アンド B、ニセンニジューナナネン サンガツ ジューゴニチ、サンガツ ジューゴニチ(ゲツヨービ、シュクジツ)',
  ],
  ['8:30、18:05、9時00分、−5℃', 'ハチジ サンジュップン、ジューハチジ ゴフン、クジ、マイナス ゴド'],
  ['「雪」は(笑)は', '「ユキ」ワ(ワライ)ワ'],
  ['翔太《しょうた》は｜行《い》く。辛《つら》い', 'ショータワ イク。ツライ'],
])('nobody hears the signs of %s', async (text, spoken) => {
  expect(await readJapanese(readOut(text, 'ja'))).toBe(spoken);
});

test('a take in kanji sounds as the same in kana, and taught words as they were taught', async () => {
  const speech = await startSpeech();
  const take = async (text: string) => {
    // The same seed and number of steps make two takes comparable, so a difference in sound comes
    // from the reading.
    const answer = await speech.post('/generate', formOf({ text, language: 'Japanese', num_step: '1', seed: '7' }));
    expect(answer.status).toBe(200);
    // Beside its sound, the file notes the text as it was written.
    const file = new Uint8Array(await answer.arrayBuffer());
    const wav = readWav(file)!;
    // Takes out the sound alone; the rest of the file differs with the spelling.
    return Buffer.from(file.subarray(wav.start, wav.start + wav.length)).toString('base64');
  };
  expect(await take('明日は東京へ行きます。')).toEqual(await take('アシタワ トーキョーエ イキマス。'));
  // The へ at the start of the taught word keeps its sound, while the one that follows the term is
  // a particle and becomes エ.
  await speech.post('/pronunciation', { term: '東雲', replacement: 'へいわじま', language: 'Japanese' });
  expect(await take('東雲へ行きます。')).toEqual(await take('ヘイワジマエ イキマス。'));
});

test('English words in a Japanese text are read as words', async () => {
  const voice = { variant: 'f2', pitch: 50, rate: 1 };
  // Samples divided by the rate give seconds: 48,000 samples at 24,000 a second last two.
  const secondsOf = async (text: string, language: string) => {
    const { samples, sampleRate } = await synthesize(text, language, voice, 1);
    return samples.length / sampleRate;
  };
  // Both parts are spoken alone, each in its own language, and their sum is the measure. The mixed
  // text may take up to 30 percent longer.
  const alone = (await secondsOf('constructor & window', 'en-us')) + (await secondsOf('コレワ', 'ja'));
  // Letter by letter it takes three times as long.
  expect(await secondsOf('コレワconstructor & window', 'ja')).toBeLessThan(1.3 * alone);
});
