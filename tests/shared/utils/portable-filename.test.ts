/*
 * Checks that any name becomes one that common file systems accept, with its extension kept where
 * possible.
 */
import { expect, test } from 'vitest';
import { portableFilename } from '#shared/utils/portable-filename.ts';

// The limit is 200 bytes of UTF-8, not letters: 98 × 2 for the é plus 4 for ".wav", or 50 emoji of
// 4 bytes. Names reserved by Windows get an underscore even with an extension.
test.each([
  ['CON.txt', '_CON.txt'],
  ['con.tar.gz', '_con.tar.gz'],
  ['COM0.txt', 'COM0.txt'],
  ['   ', 'file'],
  ['...', 'file'],
  ['___.wav', 'file.wav'],
  ['.wav', 'wav'],
  ['....m4b', 'file.m4b'],
  ['a<b>c.wav', 'a_b_c.wav'],
  ['../../etc/passwd', 'file._etc_passwd'],
  ['take 1. .mp3', 'take 1.mp3'],
  ['é'.repeat(300) + '.wav', 'é'.repeat(98) + '.wav'],
  [`name.${'x'.repeat(17)}`, `name.${'x'.repeat(17)}`],
  ['😀'.repeat(60), '😀'.repeat(50)],
])('%j becomes %j', (name, portable) => {
  expect(portableFilename(name)).toBe(portable);
});
