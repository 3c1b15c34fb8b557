/*
 * Checks how Burmese script is read as phonemes with vowels and tones, digits included, and that a
 * short sentence comes out of the synthesizer with a plausible length.
 */
import { readBurmese } from '#speech/speech/by-language/burmese.ts';
import { synthesize } from '#speech/speech/synthesizer.ts';
import { expect, test } from 'vitest';

/**
 * Takes off the [[ ]] marks and folds whitespace, so that the expectations compare sounds and not
 * layout.
 */
const soundsOf = (text: string) =>
  readBurmese(text)
    .replaceAll(/\[\[|\]\]/g, '')
    .replaceAll(/\s+/g, ' ')
    .trim();

test.each([
  ['မင်္ဂလာပါ', 'miN2 g@3la:2 ba:2'],
  ['ကျေးဇူးတင်ပါတယ်', 'tS;e:4 zu:4 tiN2 ba:2 dE:2'],
  ['ကျွန်တော် သောက်ချင်တယ်။', 'tS;uN2 tO:2 Taw?4 tS;hiN2 dE:2 .'],
  ['ရန်ကုန်မြို့ ဆရာ ထမင်း', 'jaN2 kowN2 mjo5 s@3ja:2 t_h@3miN4'],
  ['၁၂၅ ကျပ်', 'ti?4 ja:2 hni?4 sE:2 Na:4 tS;a?4'],
])('%s is read with its vowels and tones', (text, sounds) => {
  expect(soundsOf(text)).toBe(sounds);
});

test('a Burmese sentence takes as long as its syllables', async () => {
  const { samples, sampleRate } = await synthesize('နေကောင်းလား', 'my', { variant: 'f2', pitch: 50, rate: 1 }, 1);
  const seconds = samples.length / sampleRate;
  expect(seconds).toBeGreaterThan(0.6);
  expect(seconds).toBeLessThan(2);
});
