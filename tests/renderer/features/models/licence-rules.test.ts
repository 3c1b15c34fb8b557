/*
 * Checks the plain rules behind the licence display without drawing a page: the verdict for each
 * kind of use, shortened digests, readable dates, and whether an engine has to ask for its terms.
 * Input that cannot be interpreted leads to a fallback value, not to an exception.
 */
import { expect, test } from 'vitest';
import { licensedEngine } from '#page/features/models/terms/engine-licences.ts';
import { formatLicenceDate, shortHash } from '#page/features/models/terms/licence-texts.ts';
import { licenceVerdicts } from '#page/features/models/terms/verdicts.ts';

test.each([
  [{ license_category: 'commercial' }, 'allowed', 'not_verified'],
  [{ license_category: 'commercial', commercial_inference: 'noncommercial_only' }, 'not_allowed', 'not_verified'],
  [{ license_category: 'conditions', commercial_outputs: 'restricted' }, 'conditions', 'not_allowed'],
  [{ license_category: 'noncommercial' }, 'not_allowed', 'not_allowed'],
  [undefined, 'not_verified', 'not_verified'],
])('%o: the model is %s, its audio %s', (info, model, outputs) => {
  expect(licenceVerdicts(info)).toEqual({ model, outputs, redistribution: 'not_verified', voice: 'yours' });
});

test('digests are cut to what the eye can compare, and dates that cannot be read stay', () => {
  // The 14 characters without a prefix stay whole. The longer digest keeps its prefix, the first
  // six and the last four characters of its second part, and loses what follows the second colon.
  expect(['', 'abcdef01234567', 'sha256:0123456789abcdef:x'].map(shortHash)).toEqual([
    '',
    'abcdef01234567',
    'sha256:012345…cdef',
  ]);
  expect(formatLicenceDate('some day', 'en')).toBe('some day');
  expect(formatLicenceDate('', 'en')).toBeUndefined();
  expect(formatLicenceDate('2026-03-04T05:06:07Z', 'not a locale')).toBe('2026-03-04T05:06:07.000Z');
});

test('an engine asks for its terms only when it has some that are required and not accepted', () => {
  expect(licensedEngine('supertonic3', true, undefined)).toBe('supertonic3');
  expect(licensedEngine('supertonic3', true, true)).toBeUndefined();
  expect(licensedEngine('pockettts', 1, undefined)).toBeUndefined();
  // Plain objects inherit `toString`, so an inherited property must not pass for an engine with
  // terms.
  expect(licensedEngine('toString', true, undefined)).toBeUndefined();
});
