/*
 * Checks how Thai text becomes written sounds, and how these sounds come out as audio. The first
 * tests compare the notation from `readThai` with expected strings, for single words and for whole
 * phrases. The later ones speak short syllables and measure the samples: their length, their
 * strength between two pitches, and their melody. Nearly all measurements set one syllable against
 * another, or its end against its beginning, so they need no exact figures of the voice.
 */
import { speakStretch } from '#speech/speech/speak-stretch.ts';
import { melodyOf } from '#speech/sound/sound.ts';
import { BINS, Spectrogram } from '#speech/sound/spectrogram.ts';
import { readThai } from '#speech/speech/by-language/thai.ts';
import { expect, test } from 'vitest';

const soundsOf = (text: string) =>
  readThai(text)
    .replaceAll(/\[\[|\]\]/g, '')
    .replaceAll(/\s+/g, ' ')
    .trim();

/** Each word with its sounds, and the number of its tone: rising, low, middle, high, falling. */
const WORDS = `
สวัสดี sa2wat2di:3 | ครับ k_h*ap4 | ค่ะ k_ha5 | ขอโทษ k_hO:1t_ho:t5 | ขอบคุณ k_hO:p2k_hun3
แม่ mE:5 | พ่อ p_hO:5 | ลูก lu:k5 | เด็ก dek2 | เพื่อน p_hyan5 | ครู k_h*u:3 | หมอ mO:1 | คน k_hon3
ข้าว k_ha:w5 | น้ำ na:m4 | ปลา pla:3 | ไข่ k_haj2 | ส้ม som5 | กล้วย kluaj5 | เงิน N@n3
บ้าน ba:n5 | โรงเรียน *o:N3*ian3 | รถไฟ *ot4faj3 | ถนน t_ha2non1 | ตลาด ta2la:t2 | ห้องน้ำ hO:N5na:m4
เช้า tS;ha:w4 | เย็น jen3 | ใหญ่ jaj2 | เล็ก lek4 | สวย suaj1 | เร็ว *ew3 | ร้อน *O:n4 | หนาว na:w1 | สนุก sa2nuk2
เดิน d@:n3 | วิ่ง wiN5 | เขียน k_hian1 | พูด p_hu:t5 | เห็น hen1 | รัก *ak4 | อยาก ja:k2 | อยู่ ju:2 | สร้าง sa:N5
เพราะ p_h*O4 | เกาะ kO2 | เยอะ j@4 | เหมือน myan1 | ข้อความ k_hO:5k_hwa:m3 | ตัวอย่าง tua3ja:N2 | จริง tS;iN3 | ทราบ sa:p5
จันทร์ tS;an3 | ศุกร์ suk2 | อังกฤษ ?aN3k*it2 | ประเทศ p*a2t_he:t5 | ธรรมชาติ t_ham3ma4tS;ha:t5 | บัตร bat2
มหาวิทยาลัย ma4ha:1wit4t_ha4ja:3laj3 | โทรศัพท์ t_ho:3*a4sap2
`;

test('everyday words have their vowels, endings and tones', () => {
  // Entries are parted at line breaks and bars, then word and sounds at the blank. The sounds must
  // hold no blank of their own, or the pair gets a third part and the comparison fails.
  const pairs = WORDS.trim()
    .split(/\n|\|/)
    .map((pair) => pair.trim().split(' ') as [string, string]);
  expect(pairs.map(([word]) => [word, soundsOf(word)])).toEqual(pairs);
});

// The figure 1 shows the rules for numbers: at the end of 2511 it follows a ten and is `?et2`, but
// in `02-19` the figures are read one by one and it is `nyN2`. The hyphen there becomes a pause,
// written as a comma.
test.each([
  ['วันนี้อากาศดีมากเราไปตลาดกันเถอะ', 'wan3 ni:4 ?a:3ka:t2 di:3 ma:k5 *aw3 paj3 ta2la:t2 kan3 t_h@2'],
  // A blank is a pause, but not around the sign that repeats a word.
  ['เด็ก ๆ ชอบเล่น แม่รักลูก', 'dek2 dek2 tS;hO:p5 len5 , mE:5 *ak4 lu:k5'],
  // Figures of both scripts, times, prices, telephone numbers and abbreviations.
  ['พ.ศ. ๒๕๑๑', 'p_hO:3 sO:1 sO:N1 p_han3 ha:5 *O:j4 sip2 ?et2'],
  ['10.30 น. ฿21 5%', 'sip2 na:3li4ka:3 sa:m1 sip2 na:3t_hi:3 ji:5 sip2 ?et2 ba:t2 ha:5 p@:3sen3'],
  ['02-19', 'su:n1 sO:N1 , nyN2 ka:w5'],
  // The dictionary cuts foreign words in the middle of a syllable.
  ['แบ็กเอนด์กับเดสก์ท็อป', 'bEk2 ?e:n3 kap2 de:t2t_hOp4'],
  // Other words stay as they are, and so do taught sounds.
  ['ใช้ iPhone [[h@l]]', 'tS;haj4 iPhone h@l'],
])('%s is read as it is spoken', (text, sounds) => {
  expect(soundsOf(text)).toBe(sounds);
});

/**
 * Everything but text and accent is fixed, so a difference between two results comes from these
 * alone.
 */
const speak = async (text: string, accent?: string) => {
  const voice = { variant: 'f2', pitch: 50, rate: 1, accent };
  const { samples } = await speakStretch({ text, language: 'th', voice, speed: 1, recorded: true });
  return samples;
};
const RATE = 24_000;

test('long and short vowels, their colours and the tones can be heard apart', async () => {
  // 0.07 of 24,000 samples is 1680, so the long vowel must last at least 70 milliseconds longer
  // than the short one.
  expect((await speak('กาด')).length - (await speak('กัด')).length).toBeGreaterThan(0.07 * RATE);

  /** How much of a vowel lies between two pitches. */
  const shareIn = async (text: string, from: number, to: number) => {
    const { real, imaginary } = new Spectrogram(await speak(text));
    const strength = (low: number, high: number) =>
      real.reduce((sum, value, at) => {
        // The values lie frame after frame with `BINS` in each, so the remainder is the place
        // within a frame. Place 0 stands for 0 Hz and the last one for half the rate, 12,000 Hz.
        const hertz = ((at % BINS) * RATE) / 2 / (BINS - 1);
        return hertz >= low && hertz < high ? sum + value ** 2 + imaginary[at]! ** 2 : sum;
      }, 0);
    // Dividing by the whole strength makes syllables of different loudness and length comparable.
    return strength(from, to) / strength(0, RATE / 2);
  };
  expect(await shareIn('อา', 700, 1800)).toBeGreaterThan(3 * (await shareIn('อี', 700, 1800)));
  expect(await shareIn('อี', 1800, 3500)).toBeGreaterThan(3 * (await shareIn('อู', 1800, 3500)));

  /** How high a syllable begins and ends. */
  const melody = async (text: string) => {
    const voiced = melodyOf(await speak(text), RATE, 0.02).filter((hertz) => hertz > 0);
    const first = voiced.slice(0, voiced.length / 2).sort();
    // The end is the last but one voiced value, so one stray reading at the very end does not
    // count.
    return [first[first.length >> 1]!, voiced.at(-2)!] as const;
  };
  const [middle, rising, high, falling] = await Promise.all(['มา', 'หมา', 'ม้า', 'ม่า'].map(melody));
  // A rising syllable that begins at 200 Hz must end above 210 Hz, and a falling one below 180 Hz.
  // The high tone is measured by its end against that of the middle tone.
  expect(rising![1]).toBeGreaterThan(1.05 * rising![0]);
  expect(falling![1]).toBeLessThan(0.9 * falling![0]);
  expect(high![1]).toBeGreaterThan(1.03 * middle![1]);
});

test('a voice with an English accent speaks Thai as well', async () => {
  // The samples must be equal one by one, which also requires that the same text gives the same
  // sound twice.
  expect(await speak('สวัสดีครับ', 'en-gb-x-rp')).toEqual(await speak('สวัสดีครับ'));
});
