import { TELEPHONE } from './telephone-number.ts';

const DIGITS = ['ศูนย์', 'หนึ่ง', 'สอง', 'สาม', 'สี่', 'ห้า', 'หก', 'เจ็ด', 'แปด', 'เก้า'];
const UNITS = ['', 'สิบ', 'ร้อย', 'พัน', 'หมื่น', 'แสน'];
const MILLION = 'ล้าน';
const LONGEST = 12;
/** The time of day, which ends with an abbreviation as a rule. */
const CLOCK = /(?<![\d:.])(\d{1,2})(?::([0-5]\d)(?:\s*น\.)?|\.([0-5]\d)\s*น\.)(?!\d)/g;
const FIGURES = /(\d{1,3}(?:,\d{3})+|\d+)(?:\.(\d+))?/g;
/** Words of their own, so that none melts into the letters around it. */
const apart = (words: readonly string[]) => ` ${words.join(' ')} `;

const eachDigit = (digits: string) => Array.from(digits, (digit) => DIGITS[Number(digit)]!);

/** Up to six digits. */
function group(digits: string, isAlone: boolean): string[] {
  return Array.from(digits).flatMap((digit, at) => {
    const place = digits.length - 1 - at;
    if (digit === '0') return [];
    if (place === 1 && digit === '1') return ['สิบ'];
    if (place === 1 && digit === '2') return ['ยี่', 'สิบ'];
    if (place === 0 && digit === '1' && (!isAlone || digits.length > 1)) return ['เอ็ด'];
    return [DIGITS[Number(digit)]!, UNITS[place]!].filter(Boolean);
  });
}

function whole(digits: string): string[] {
  // Nobody counts with a zero in front: that is a telephone number or a code.
  if (digits.length > LONGEST || /^0./.test(digits)) return eachDigit(digits);
  const millions = digits.slice(0, -UNITS.length);
  const said = [
    ...(millions ? [...group(millions, true), MILLION] : []),
    ...group(digits.slice(-UNITS.length), !millions),
  ];
  return said.length > 0 ? said : [DIGITS[0]!];
}

/** Numbers in words, as they are spoken. */
export const thaiNumbers = (text: string): string =>
  text
    .replaceAll(/[๐-๙]/g, (digit) => String(digit.charCodeAt(0) - 0x0e50))
    .replaceAll(/฿\s*(\d[\d,.]*)/g, '$1 บาท ')
    .replaceAll(TELEPHONE, (number) =>
      number
        .split('-')
        .map((digits) => apart(eachDigit(digits)))
        .join(','),
    )
    .replaceAll(
      CLOCK,
      (_, hour: string, minute?: string, other = minute) =>
        `${Number(hour)} นาฬิกา ${Number(other) ? `${Number(other)} นาที ` : ''}`,
    )
    .replaceAll(/(?<=\d)\s*%/g, ' เปอร์เซ็นต์ ')
    .replaceAll(FIGURES, (_, count: string, rest?: string) =>
      apart([...whole(count.replaceAll(',', '')), ...(rest ? ['จุด', ...eachDigit(rest)] : [])]),
    );
