import { canBeDialled } from '#shared/utils/phone-number.ts';
import { regionName } from '../languages/region-name.ts';

/** Calling codes and their regions, as far as the page names the country that is called. */
const REGIONS: Record<string, string> = Object.fromEntries(
  (
    '971AE 966SA 880BD 852HK 886TW 972IL 353IE 351PT 358FI 380UA 420CZ 234NG 254KE 212MA 20EG 27ZA 30GR 31NL 32BE ' +
    '33FR 34ES 36HU 39IT 40RO 41CH 43AT 44GB 45DK 46SE 47NO 48PL 49DE 51PE 52MX 54AR 55BR 56CL 57CO 60MY 61AU 62ID ' +
    '63PH 64NZ 65SG 66TH 81JP 82KR 84VN 86CN 90TR 91IN 92PK'
  )
    .split(' ')
    .map((row) => [row.slice(0, -2), row.slice(-2)]),
);
const LONGEST_CODE = 3;

/** White space, dashes, dots, and the marks without a width that copied numbers bring along. */
const SPACING = /[\s.\p{Pd}\p{Cf}]/gu;
/** Dialled only within the country, and written as a help to people there. In Italy it belongs to the number. */
const TRUNK_ZERO = /^(\(?(?:\+|00)\(?(?!39)\d{1,3}\)?)\(0\)/;

/** The number as it will be dialled. Signs that no number has stay, so that it is found invalid. */
export const normalizePhone = (typed: string): string =>
  typed.replace(SPACING, '').replace(TRUNK_ZERO, '$1').replace(/[()]/g, '').replace(/^00/, '+');

export type PhoneProblem = 'empty' | 'missing_plus' | 'invalid';

export function phoneProblem(typed: string): PhoneProblem | undefined {
  const number = normalizePhone(typed);
  if (!number) return 'empty';
  if (/^\d+$/.test(number)) return 'missing_plus';
  return canBeDialled(number) ? undefined : 'invalid';
}

function phoneRegion(typed: string): string | undefined {
  const number = normalizePhone(typed);
  if (!number.startsWith('+')) return undefined;
  for (let length = LONGEST_CODE; length > 1; length -= 1) {
    const region = REGIONS[number.slice(1, 1 + length)];
    if (region) return region;
  }
  return undefined;
}

/** The country that is called, in the given language. */
export function phoneCountry(typed: string, interfaceLanguage: string): string | undefined {
  const region = phoneRegion(typed);
  return region && regionName(region, interfaceLanguage);
}

/** A number within a sentence: in one from right to left its plus would change sides. */
export const phoneInText = (number: string, direction: 'ltr' | 'rtl'): string =>
  direction === 'rtl' ? `\u2066${number}\u2069` : number;
