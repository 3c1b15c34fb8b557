import { fromRoman } from '#shared/utils/from-roman.ts';
import { ROMAN } from './roman.ts';
import type { Rule } from './table.ts';
import { atStartToo } from './words.ts';

/** Those that the voice knows, so that it takes an "I" behind them for a number. */
const NUMBERED = 'section|chapter|part|phrase|verse|scene|act|book|volume|war';
const ALSO_NUMBERED =
  'type|class|phase|level|stage|tier|grade|group|division|title|article|appendix|canto|figure|table|mark|episode|season|' +
  'unit|lesson|factor|schedule|category|exhibit|annex|psalm';
/** Beside the ones that it knows, such as Henry and Louis. */
const RULERS =
  'Napoleon|Leopold|Ramesses|Ramses|Benedict|Innocent|Clement|Urban|Alexander|Francis|Ferdinand|Joseph|Rudolf|Otto|Sixtus|' +
  'Julius|Mehmed|Murad|Selim|Margaret|Haakon|Harald|Gustav|Christian|Wilhelm|Umberto|Emmanuel|Xerxes|Darius|Thutmose|' +
  'Amenhotep|Constantine|Justinian|Theodosius|Albert|Baldwin|Isabella|Abdullah';

/** Before a word that has no number behind it. */
const DETERMINERS =
  'the|this|that|a|an|every|each|any|another|one|no|which|what|whatever|my|your|his|her|its|our|their';
const RANKS = 'first|second|third|last|next|only|new|old|other|same|best|whole|final|previous';

const ENDINGS: Partial<Record<Intl.LDMLPluralRule, string>> = { one: 'st', two: 'nd', few: 'rd' };
const ordinals = new Intl.PluralRules('en', { type: 'ordinal' });
const ordinal = (number: number) => `${number}${ENDINGS[ordinals.select(number)] ?? 'th'}`;

const END = String.raw`(?![\p{L}\d'’-])`;

export const englishRomans: readonly Rule[] = [
  [
    new RegExp(String.raw`(?<=(?<!\p{L})(?:${atStartToo(ALSO_NUMBERED)})\s)(?=[IVX]{2})(${ROMAN})${END}`, 'gu'),
    (roman) => String(fromRoman(roman!)),
  ],
  [/(?<=Super Bowl\s)[IVXL]+(?!\p{L})/gu, (roman) => String(fromRoman(roman!))],
  [
    new RegExp(String.raw`(?<=(?<!\p{L})(?:${RULERS})\s)(?=[IVX]{2})(${ROMAN})${END}`, 'gu'),
    (roman) => `the ${ordinal(fromRoman(roman!))}`,
  ],
  // "The book I read" and "To Henry I said nothing" have nobody's number, but "Act I ends" has. A small letter is never
  // taken for one.
  [
    new RegExp(
      String.raw`(?<=(?<!\p{L})(?:${atStartToo(DETERMINERS)})\s(?:(?:${RANKS})\s)?(?:${NUMBERED})\s)I(?=['’](?!s)|\s(?!(?:of|to|and|or|in|on|is|has)(?!\p{L}))\p{L})`,
      'gu',
    ),
    'i',
  ],
  [
    /(?<=(?<!\p{L})(?:To|With|For|Like|Unlike|Without)\s\p{Lu}\p{Ll}+\s)I(?=['’]|\s(?!(?:of|to|and|or|in|as|at|his|began|belonged|died)(?!\p{L}))\p{Ll})/gu,
    'i',
  ],
];
