/*
 * Feeds captions in several dialects, from numbered SRT cues to WebVTT with settings and styles,
 * to one parser that answers with plain text. A cue becomes one line, its own line breaks turned
 * into spaces, with known markup, readings and times gone.
 */
import { expect, test } from 'vitest';
import { parseSrt } from '#page/lib/longform/captions.ts';

const times = '00:00:01,000 --> 00:00:02,000';

// Scrolling captions repeat the line before while a new one grows, so these repeats are merged:
// 'Good morning' comes out once. Four plain cues of 'Yes.' stay four. A bare number is text when
// it stands where a cue's words belong, as '1984' does.
test.each<[what: string, content: string, lines: string[]]>([
  ['cues with numbers', `\ufeff1\r\n${times}\r\nOne\r\nline\r\n\r\n2\r\n${times}\r\nTwo\r\n`, ['One line', 'Two']],
  ['cues without a blank line', `1\n${times}\nOne\n7\n2\n${times} X1:0 Y1:50\nTwo`, ['One 7 Two']],
  ['a number that is said', `1\n${times}\n2\n\n2\n${times}\n1984`, ['2', '1984']],
  ['what no player shows', `1\n00:00:01,000 --> 00:00:01,000\nHidden\n\n2\n${times}\nOne`, ['One']],
  ['damaged times', `1\n${times}\nOne\n\n2\nTwo\n\n3\n00:00:1d,0 --> 00:00:2x\nThree`, ['One', 'Two', 'Three']],
  [
    'times without an arrow, and sounds',
    '00:00:01.8,0:00:06.9\nOne\n\n[Music]\n\n[laughter]\n\n[laughs] [Ann] Two',
    ['One', '(Music)', '[laughter]', '(laughs) [Ann] Two'],
  ],
  [
    'markup and what only looks like it',
    `${times}\n{\\an8}<i>One</i> <font color="#fff">is</font><br/>2 < 3\\N&amp; <b.loud>R&B</b> <s>too</s> <hr>`,
    ['One is 2 < 3 & R&B too <hr>'],
  ],
  [
    'readings above words',
    `${times}\n<ruby>漢<rp>(</rp><rt>kan</rt><rp>)</rp></ruby>字\n\n${times}\n<ruby>東<rt>tō\n\n${times}\n<rt>Three`,
    ['漢字', '東', 'Three'],
  ],
  [
    'WebVTT',
    `WEBVTT - film\nKind: captions\n\nNOTE hidden\n\nSTYLE\n::cue { color: red }\n\nSTYLE\n${times}\n<v Ann>One</v> <00:01.000>is &lt;i&gt;\n\nintro\n${times} align:start\nTwo`,
    ['One is <i>', 'Two'],
  ],
  [
    'captions that scroll',
    `WEBVTT\n\n${times}\n \nGood<00:01.000><c> morning</c>\n\n${times}\nGood morning\n \n\n${times}\nGood morning\nto <c>you</c>\n\n${times}\nto you\n \n\n${times}\nto you\nall.\n\n${times}\nall.`,
    ['Good morning', 'to you', 'all.'],
  ],
  [
    'a line that comes again',
    `${times}\nYes.\n\n${times}\nYes.\n\n${times}\nYes.\n\n${times}\nYes.`,
    Array(4).fill('Yes.'),
  ],
  ['WebVTT whose head goes on', `WEBVTT\n${times}\nOne\n\nNOTED\n${times}\nTwo`, ['One', 'Two']],
])('%s', (_, content, lines) => {
  expect(parseSrt(content).split('\n')).toEqual(lines);
});
