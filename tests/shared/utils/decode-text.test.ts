import { expect, test } from 'vitest';
import { decodeTextBytes } from '#shared/utils/decode-text.ts';

test('text is read in the encoding it was written in', () => {
  const wide = (text: string) => [...Buffer.from(text, 'utf16le')];
  const cases: [bytes: number[], text: string][] = [
    [[0xef, 0xbb, 0xbf, 0x61, 0xff], 'a\uFFFD'],
    [[0xff, 0xfe, 0x61, 0x00], 'a'],
    [[0xfe, 0xff, 0x00, 0x61], 'a'],
    [[0xc3, 0xa9], 'é'],
    [[0x81, 0xe9, 0x80], '\u0081é€'],
    // A stray zero makes no other encoding of it.
    [[...Buffer.from('One zero in a line of letters\0')], 'One zero in a line of letters\0'],
    ...['Hello there, my friend.', 'Привет, как дела?', '一つの話。\n　それは遠い昔のことだった。\n'].flatMap(
      (text): [number[], string][] => [
        [wide(text), text],
        [[...Buffer.from(wide(text)).swap16()], text],
      ],
    ),
  ];
  for (const [bytes, text] of cases) expect(decodeTextBytes(new Uint8Array(bytes))).toBe(text);
});
