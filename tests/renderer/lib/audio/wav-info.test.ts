/*
 * Builds small RIFF files in memory, byte by byte, and compares what readWavInfo says of them with
 * the expected facts, or with null where nothing can be said.
 */
import { expect, test } from 'vitest';
import { readWavInfo } from '#page/lib/audio/wav-info.ts';

const bytes = (text: string) => [...new TextEncoder().encode(text)];
/**
 * Least significant byte first, as RIFF wants its numbers: 24_000 is 0x5DC0, so number(24_000, 4)
 * gives [192, 93, 0, 0].
 */
const number = (value: number, width: number) => Array.from({ length: width }, (_, at) => (value >> (8 * at)) & 255);

/**
 * The size can be made to contradict the body, which is how the files that end early come about:
 * format(1) has 16 bytes and is declared with 18. A body of odd length gets a zero byte after it
 * that the size doesn't count.
 */
const chunk = (id: string, body: number[], size = body.length) => [
  ...bytes(id),
  ...number(size, 4),
  ...body,
  ...(body.length % 2 ? [0] : []),
];
const format = (code: number, bits = 16, extension: number[] = []) => [
  ...number(code, 2),
  ...number(1, 2),
  ...number(24_000, 4),
  ...number(48_000, 4),
  ...number(2, 2),
  ...number(bits, 2),
  ...extension,
];
/**
 * The code that counts stands in the extension here, behind 0xfffe. The first number, 22, is the
 * length of what follows it: 2 + 4 + 2 + 14 bytes.
 */
const extended = (code: number) =>
  format(0xfffe, 24, [
    ...number(22, 2),
    ...number(24, 2),
    ...number(4, 4),
    ...number(code, 2),
    ...Array<number>(14).fill(0),
  ]);
const wav = (...chunks: number[][]) =>
  new Uint8Array([...bytes('RIFF'), 0, 0, 0, 0, ...bytes('WAVE'), ...chunks.flat()]).buffer;

const facts = { channels: 1, sampleRate: 24_000, bits: 16, encoding: 'PCM' };

test.each([
  ['the usual head', wav(chunk('fmt ', format(1)), chunk('data', [1, 2])), facts],
  ['floating point', wav(chunk('fmt ', format(3, 32))), { ...facts, bits: 32, encoding: 'float' }],
  ['an odd note before it', wav(chunk('LIST', [1, 2, 3]), chunk('fmt ', format(1))), facts],
  ['the extensible form', wav(chunk('fmt ', extended(3))), { ...facts, bits: 24, encoding: 'float' }],
  ['the extensible form without its end', wav(chunk('fmt ', format(0xfffe))), null],
  ['another encoding', wav(chunk('fmt ', format(85))), null],
  ['a format that ends early', wav(chunk('fmt ', format(1), 18)), null],
  ['sound that ends early', wav(chunk('data', [1, 2], 0xffff_fff0), chunk('fmt ', format(1))), null],
  ['no sound', new TextEncoder().encode('RIFF, but a text').buffer, null],
  ['too little', new ArrayBuffer(11), null],
])('reads %s', (_what, file, info) => {
  expect(readWavInfo(file)).toEqual(info);
});
