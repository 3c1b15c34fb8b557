/*
 * Runs each typed number through normalising, checking and naming the country, which all take the
 * text as it was typed.
 */
import { expect, test } from 'vitest';
import { normalizePhone, phoneCountry, phoneProblem } from '#page/lib/calls/phone.ts';

// Columns: typed, dialled, problem, country. A leading 00 becomes a plus, and a bracketed zero is
// dropped except where it belongs to the number. From 8 to 15 digits are accepted: "+49 30 1234"
// has 8 and passes, one digit fewer is invalid, and so are 16. +1 and +7 are shared by several
// countries and name none.
test.each([
  ['+1 555 010 0199', '+15550100199', undefined, undefined],
  ['00 44 20 7946 0142', '+442079460142', undefined, 'United Kingdom'],
  ['+44 (0)20 7946 0142', '+442079460142', undefined, 'United Kingdom'],
  ['(+49)\u00a0(0) 30-901.820', '+4930901820', undefined, 'Germany'],
  ['0049 (0)30 901820', '+4930901820', undefined, 'Germany'],
  // There the zero is a part of the number.
  ['+39 (0)6 6982 0000', '+390669820000', undefined, 'Italy'],
  ['+212 522 000 000', '+212522000000', undefined, 'Morocco'],
  ['+7 495 000 00 00', '+74950000000', undefined, undefined],
  // As address books hand them over: with unseen marks and a dash that doesn't break.
  ['\u202a+1 (555) 010\u20110199\u202c', '+15550100199', undefined, undefined],
  ['\u00a0', '', 'empty', undefined],
  ['555 010 0199', '5550100199', 'missing_plus', undefined],
  ['(020) 7946 0142', '02079460142', 'missing_plus', undefined],
  ['+044 20 7946 0142', '+0442079460142', 'invalid', undefined],
  ['+49 30 123', '+4930123', 'invalid', 'Germany'],
  ['+49 30 1234', '+49301234', undefined, 'Germany'],
  ['+49 1234567890123', '+491234567890123', undefined, 'Germany'],
  ['+49 12345678901234', '+4912345678901234', 'invalid', 'Germany'],
  ['+1 555 CALL NOW', '+1555CALLNOW', 'invalid', undefined],
])('%s is dialled as %s', (typed, dialled, problem, country) => {
  expect(normalizePhone(typed)).toBe(dialled);
  expect(phoneProblem(typed)).toBe(problem);
  expect(phoneCountry(typed, 'en')).toBe(country);
});
