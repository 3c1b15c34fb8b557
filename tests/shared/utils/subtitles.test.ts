/*
 * Reads subtitles in the many shapes that other programs write and compares times, words and the
 * count of damaged entries. The first test is a table of such texts, the second bounds the time
 * that awkward input may take. The last one checks the step before parsing, where bytes become
 * text.
 */
import { readTextBytes } from '#shared/utils/guess-encoding.ts';
import { parseSubtitles } from '#shared/utils/subtitles.ts';
import { expect, test } from 'vitest';

test('subtitles are read however other programs have written them', () => {
  // Each case holds a name, the text, the expected cues as start, end and words in seconds, and
  // the number of malformed entries if there are any. A number right above a time line is the
  // entry's number and is dropped, while "1984" below a time is its words. Two times with a comma
  // between them can be a time line or mere words, as the case with "10:30, 11:15" shows.
  const cases: [string, string, (readonly [number, number, string])[], number?][] = [
    [
      'line ends of old computers',
      '1\r00:00:01.000 --> 00:00:02.000\rOne\rmore\r\r2\r00:00:03,5 --> 00:00:04\rTwo',
      [
        [1, 2, 'One more'],
        [3.5, 4, 'Two'],
      ],
    ],
    [
      'no numbers and no hours',
      '01:02.5 --> 01:03.25\nOne\n\n01:04.000 --> 01:05.000\nTwo\n',
      [
        [62.5, 63.25, 'One'],
        [64, 65, 'Two'],
      ],
    ],
    [
      'no blank lines, and an entry taken out',
      '1\n00:00:01,000 --> 00:00:02,000\nOne\n3\n00:00:03,000 --> 00:00:04,000\n1984\n4\n0:05 --> 0:06\nFour\n',
      [
        [1, 2, 'One'],
        [3, 4, '1984'],
        [5, 6, 'Four'],
      ],
    ],
    ['commas for arrows', '0:00:01.5,0:00:02.5\nOne\n10:30, 11:15\n', [[1.5, 2.5, 'One 10:30, 11:15']]],
    [
      'a blank line after each line',
      '1\n\n00:00:01,000 --> 00:00:02,000\n\nOne\n\n2\n\n00:00:03,000 --> 00:00:04,000\n\nTwo\n',
      [
        [1, 2, 'One'],
        [3, 4, 'Two'],
      ],
    ],
    ['a blank line within the words', '1\n00:00:01,000 --> 00:00:02,000\nOne\n\nmore\n', [[1, 2, 'One more']]],
    [
      'markup',
      '1\n00:00:01,000 --> 00:00:02,000 X1:0 Y1:9\n<font color="#f00">{\\an8}A &lt; B</font>\\Nif x<3 &amp; y\n',
      [[1, 2, 'A < B if x<3 & y']],
    ],
    [
      'letters by name, and readings above words',
      '1\n00:00:01,000 --> 00:00:02,000\nCaf&eacute; &mdash; <ruby>漢字<rt>かんじ</rt></ruby>&lrm; <em>&#x41;</em>\n',
      [[1, 2, 'Café — 漢字 A']],
    ],
    [
      'a damaged and a missing time',
      '1\n00:00:01,000 --> 00:00:0d,000\nOne\n\n2\nTwo\n\n3\n00:00:05,000 --> 00:00:06,000\nThree\n',
      [[5, 6, 'Three']],
      2,
    ],
    [
      'a damaged time right below the words before',
      '1\n00:00:01,000 --> 00:00:02,000\nOne\n2\n00:00:0d,000 --> 00:00:03,000\nTwo\n',
      [[1, 2, 'One']],
      1,
    ],
    [
      'entries without words or length',
      '1\n00:00:01,000 --> 00:00:02,000\n\n2\n00:00:03,000 --> 00:00:03,000\nx\n',
      [],
      1,
    ],
    [
      'remarks and styles',
      'WEBVTT - a\n\nSTYLE\n::cue { color: red }\n\n::cue(b) { color: blue }\n\nNOTE\nfor us\n\nNOTE\n00:00.000 --> 00:01.000\nshown\n\nNOTE\nfor us\n\nid\n00:01.000 --> 00:02.000 line:0\n<v Ann>Hi <00:01.500>you\n',
      [
        [0, 1, 'shown'],
        [1, 2, 'Hi you'],
      ],
    ],
  ];
  // Cases that name no count expect 0, so an entry wrongly taken for damaged fails them as well.
  for (const [name, text, cues, malformed = 0] of cases) {
    const read = parseSubtitles(text);
    expect(
      read.cues.map(({ start, end, text: words }) => [start, end, words]),
      name,
    ).toEqual(cues);
    expect(read.malformed, name).toBe(malformed);
  }
  // Relies on the WebVTT case staying last in the table, with the cue spoken by Ann at its end.
  const ann = parseSubtitles(cases.at(-1)![1]).cues.at(-1);
  // The source keeps the tags and the inner time that the words have lost, so nothing of the
  // original line goes missing.
  expect(ann).toMatchObject({ speaker: 'Ann', settings: 'line:0', source: '<v Ann>Hi <00:01.500>you' });
});

test('a subtitle file cannot keep its reader busy', () => {
  // Long runs of blanks inside an unclosed tag or behind the times are where a pattern that tries
  // every split would need time by the square of the length.
  const blanks = ' '.repeat(50_000);
  const began = performance.now();
  for (const [settings, words] of [
    ['', `<v${blanks}One`],
    [` a${blanks}\u2028b`, 'One'],
  ])
    expect(parseSubtitles(`0:01 --> 0:02${settings}\n${words}`).cues).toHaveLength(1);
  // Both texts together get one second, far more than a single pass over 50,000 letters needs.
  expect(performance.now() - began).toBeLessThan(1000);
});

test('letters of four bytes each are read', () => {
  const text = '1\n00:00:01,000 --> 00:00:02,000\nЖ 😀';
  // Array.from goes by code points, so the emoji is one entry here and not two halves.
  const letters = Array.from(text, (letter) => letter.codePointAt(0)!);
  const view = new DataView(new ArrayBuffer(4 + letters.length * 4));
  // The byte order mark goes first, and setUint32 writes the high byte first unless told
  // otherwise, so this is big-endian UTF-32.
  for (const [at, code] of [0xfeff, ...letters].entries()) view.setUint32(at * 4, code);
  expect(readTextBytes(new Uint8Array(view.buffer), 'en')).toBe(text);
});
