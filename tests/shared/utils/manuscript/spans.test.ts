/*
 * Runs chapter bodies and whole scripts through the parser and compares the spans that come out in
 * a short written form. Tags in a body set voice, speed, pause, emotion and spelling for the text
 * behind them, and each change starts a new span. A script is first cut into chapters at its
 * heading lines, and each chapter's body then gives spans of the same kind.
 */
import { expect, test } from 'vitest';
import { chapterTitle, isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { parseChapterBody, parseScriptToSpans, type RenderSpan } from '#shared/utils/manuscript/spans.ts';

/** "text|Voice|pause|speed|join|emotion", without the last ones that are at their usual value. */
const short = ({ text, voice_id, pause_ms_after, speed, join, emotion }: RenderSpan): string =>
  [text, voice_id, pause_ms_after || '', speed, join, emotion].join('|').replace(/\|+$/, '');

/**
 * Several code points joined into one visible letter: spelling out must put no space inside it.
 */
const family = '👩‍👩‍👧';

// A pause without a number lasts 350 ms and a bare number means milliseconds. Halves go to the
// even neighbour (2.5 gives 2, 3.5 gives 4), and pauses in a row add up to at most 10,000, so 9000
// + 9000 gives 10,000. Without a pause, the join says whether the next span follows on or after a
// blank line. An emotion outlives a pause but ends at a change of voice, and is cut to 200
// letters.
test.each<[body: string, spans: string[]]>([
  ['', []],
  ['Hello [voice:Ann]', ['Hello']],
  ['Hello [voice: Ann ]you [voice:] there', ['Hello', 'you|Ann', 'there']],
  ['[Voice:Ann] hi [pause2] [ok]', ['[Voice:Ann] hi [pause2] [ok]']],
  [
    'a[pause]b[ PAUSE 2.5 ]c[pause 3.5 ms]d[pause 1.5s]e[pause 12 S]',
    ['a||350', 'b||2', 'c||4', 'd||1500', 'e||10000'],
  ],
  ['[pause 1.0005 s][pause]', ['||1350']],
  ['[pause 9000][pause 9000]', ['||10000']],
  ['a[pause][pause]b[pause] [pause]', ['a||700', 'b||350', '||350']],
  ['[slow]Hello[/slow] world', ['Hello|||0.85|continue', 'world']],
  ['[fast]One.[/fast]\n \t\nTwo.', ['One.|||1.15|paragraph', 'Two.']],
  ['One.\n[slow] [/slow]\nTwo. [fast]Three.', ['One.||||paragraph', 'Two.||||continue', 'Three.|||1.15']],
  ['[slow]a[pause]b[/slow]', ['a||350|0.85', 'b']],
  ['[slow]a[Emphasis]b[/slow]c[/emphasis]d', ['a|||0.85|continue', 'bc|||0.92|continue', 'd']],
  [`[spell]U SA ${family}[/spell] e\u0301`, [`U S A ${family}||||continue`, 'e\u0301']],
  ['[emotion:calm] one [pause] two [voice:Bo] three', ['one||350|||calm', 'two|||||calm', 'three|Bo']],
  ['[emotion: very\n  calm ]one [emotion:]two', ['one||||continue|very calm', 'two']],
  [`[emotion:${'é'.repeat(250)}]x`, [`x|||||${'é'.repeat(200)}`]],
  ['[emotion:calm][pause]', ['||350']],
])('%s', (body, spans) => {
  expect(parseChapterBody(body).map(short)).toEqual(spans);
});

test('a line speaks in its own voice and speed where it names no other', () => {
  // A speed tag replaces the default instead of multiplying it: b has 0.85, not 1.2 × 0.85. An
  // empty voice tag leads back to the default voice.
  const spans = parseChapterBody('a[voice:Bo][slow]b[/slow][voice:]c[pause]', {
    defaultVoice: 'Ann',
    defaultSpeed: 1.2,
  });
  expect(spans.map(short)).toEqual(['a|Ann||1.2', 'b|Bo||0.85', 'c|Ann|350|1.2']);
});

// Text before the first heading goes under "Chapter 1", and a chapter that yields no spans is left
// out, like "One" in the case with the empty slow tags. Tags in a heading stay as plain text.
test.each<[script: string | null, chapters: [title: string, ...spans: string[]][]]>([
  [null, []],
  [' \n', []],
  ['Once upon a time.', [['Chapter 1', 'Once upon a time.']]],
  ['## No heading\n#\n#Nor this', [['Chapter 1', '## No heading\n#\n#Nor this']]],
  [
    ' \r\n  #\t One  \r\na\r\r# Two\rb # c',
    [
      ['One', 'a'],
      ['Two', 'b # c'],
    ],
  ],
  [
    'Before\n# One\n[slow][/slow]\n# [voice:Ann] Two\n[pause]',
    [
      ['Chapter 1', 'Before'],
      ['[voice:Ann] Two', '||350'],
    ],
  ],
  // Only a line feed ends a line: a separator that some editors write doesn't.
  ['a\u2028# b', [['Chapter 1', 'a\u2028# b']]],
])('chapters of %j', (script, chapters) => {
  expect(parseScriptToSpans(script).map(({ title, spans }) => [title, ...spans.map(short)])).toEqual(chapters);
});

test.each([
  ['  # The [pause] end ', 'The [pause] end'],
  ['#\tOne', 'One'],
  ['#One', null],
  ['## One', null],
  ['# ', null],
  [undefined, null],
])('%j as a line of a story', (text, title) => {
  expect(isChapterLine(text)).toBe(title !== null);
  // A title is asked for only where the line is a heading, so nothing is settled here about other
  // lines.
  if (title !== null) expect(chapterTitle(text)).toBe(title);
});
