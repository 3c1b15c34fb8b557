import { readAroundPhones } from '../phones.ts';
import { thaiNumbers } from './thai-numbers.ts';
import { soundsOfWord } from './thai-syllables.ts';

/** An abbreviation is read by the names of its letters. */
const ABBREVIATION = /(?<!\p{Script=Thai})(?:[ก-ฮ]{1,4}\.)+/gu;
/** Between two words of Thai a blank is what a comma is elsewhere. */
const PAUSE = /(?<!ๆ)(?<=\p{Script=Thai}) +(?=[ก-ไ])/gu;
const REPEAT = 'ๆ';

const words = new Intl.Segmenter('th', { granularity: 'word' });

/** A Thai text as the synthesizer can speak it: the words, which have no blanks between them, by their sounds. */
export const readThai = (text: string): string => readAroundPhones(text, inSounds);

const THAI = /\p{Script=Thai}/u;
/** No syllable begins with a silent letter, and hardly any word has but one. */
const UNBEGUN = /^(?:[ก-ฮ]{1,2}[ิุ]?์|(?!ณ)[ก-ฮ]$)/;
const UNENDED = /.็อ?$/;

/** Foreign words aren't in the dictionary and get cut inside of syllables. */
function wordsOf(text: string): string[] {
  const found: string[] = [];
  for (const { segment } of words.segment(text)) {
    const before = found.at(-1) ?? '';
    const isRest = UNBEGUN.test(segment) || (UNENDED.test(before) && before !== 'ก็');
    if (THAI.test(before) && THAI.test(segment) && isRest) found[found.length - 1] += segment;
    else found.push(segment);
  }
  return found;
}

function inSounds(text: string) {
  const written = text
    .normalize('NFC')
    .replaceAll('ํา', 'ำ')
    .replaceAll('ฯลฯ', 'และอื่นๆ')
    .replaceAll('ฯ', '')
    .replaceAll(/ *ๆ/g, REPEAT)
    .replaceAll(PAUSE, ', ')
    .replaceAll(/:(?=[ก-ไ])/g, ': ');
  const spoken = thaiNumbers(written).replaceAll(ABBREVIATION, (letters) =>
    letters.replaceAll('.', '').replaceAll(/./gu, '$&อ '),
  );
  let last = '';
  return wordsOf(spoken)
    .map((segment) => {
      if (!THAI.test(segment)) return segment.replaceAll('\u200b', '');
      const word = segment.replaceAll(REPEAT, '');
      if (word) last = soundsOfWord(word) ?? '';
      if (!last) return segment;
      const times = segment.length - word.length + (word ? 1 : 0);
      return ` [[${last}]] `.repeat(times);
    })
    .join('');
}
