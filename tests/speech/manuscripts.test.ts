/*
 * Feeds small books, mostly built in memory, to the readers for EPUB, Markdown, plain text and PDF
 * and compares the text that comes out. In that text an empty line parts the blocks, and a block
 * that begins with "# " opens a chapter. Plain text gets its chapters in two steps: withChapters
 * marks the lines that are headings, then scriptChapters reads the titles back from the marks. The
 * last test sends files to a started service, so it also covers statuses, encodings and the
 * reasons given for a refusal.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { deflateSync } from 'node:zlib';
import { withChapters } from '#shared/utils/manuscript/chapter-lines.ts';
import { readEpub } from '#speech/documents/epub.ts';
import { scriptChapters } from '#shared/utils/manuscript/chapters.ts';
import { readMarkdown } from '#shared/utils/manuscript/markdown.ts';
import { isInflated } from '#speech/documents/inflation.ts';
import { readPdf } from '#speech/documents/pdf.ts';
import { readTextFile } from '#shared/utils/manuscript/read-text-file.ts';
import { withoutReadings } from '#shared/utils/manuscript/readings.ts';
import { bookOf, pdfOf, pdfWith } from '#tests/support/books.ts';
import { formOf, startSpeech } from '#tests/support/speech.ts';
import { expect, test } from 'vitest';

const textOf = (book: Buffer) => readEpub(book).text;
/**
 * 300 sentences of 11 characters with the last blank trimmed make 3299 characters, enough to show
 * that a long paragraph comes through whole.
 */
const LONG = 'It rained. '.repeat(300).trim();

test('the chapters of a book begin with a heading line, and its list of contents is left out', () => {
  // Pages are named by their place counted from 0, so 1.html is the second entry of the array
  // below and 2.html#b is the heading with that id in the third.
  const contents = `<h2>Contents</h2><ol>
    <li><a href="1.html">The Ferry</a></li><li><a href="2.html#b">The Storm</a></li><li><a href="2.html#c">Home</a></li>
  </ol>`;
  const pages = [
    `<head><title>Never read</title></head><h1>The Harbour</h1><p>by <b>Nora</b> Lind</p>${contents}`,
    `<h1>The Harbour</h1><hgroup><h2>I</h2><p>The Ferry</p></hgroup>
     <p>It left<a epub:type="noteref" href="#n1">1</a> at <ruby>nine<rt>9</rt></ruby>.</p><canvas>No canvas here</canvas><!-- a > b --><p># 5 Mill Lane</p>`,
    `<h2 id="b">The<br/>Storm</h2><div>Caf&eacute; &amp; bar<br/>closed.</div><h2 id="c">Home</h2><h3>Late</h3><p>No one.</p>`,
  ];
  // The title stands on two pages but is expected once. A number and a name within one hgroup join
  // as "I: The Ferry". The paragraph "# 5 Mill Lane" loses its blank, since it would otherwise
  // read as a heading line, and the h3 becomes an ordinary block.
  expect(textOf(bookOf(pages))).toBe(
    [
      '# The Harbour',
      'by Nora Lind',
      '# I: The Ferry',
      'It left at nine.',
      '#5 Mill Lane',
      '# The Storm',
      'Café & bar\nclosed.',
      '# Home',
      'Late',
      'No one.',
    ].join('\n\n'),
  );
});

// The three lists link to the same pages and differ in what the links say. In the last one each
// link repeats the heading of its target, as "Part 2" does for 1.html, so the whole table goes,
// numbers included. The bare "2" beside "a sailor" does not, so those rows stay.
test.each([
  [
    'choices',
    `<ul><li>Open the red door: turn to <a href="1.html">2</a></li><li><a href="2.html">Wait for the ferry</a></li>
     <li><a href="3.html">Turn to 4</a></li></ul>`,
    ['Open the red door: turn to 2', 'Wait for the ferry', 'Turn to 4'],
  ],
  [
    'persons',
    `<table>${['2', '3', '4'].map((name, at) => `<tr><td><a href="${at + 1}.html">${name}</a></td><td>a sailor</td></tr>`).join('')}</table>`,
    ['2', 'a sailor', '3', 'a sailor', '4', 'a sailor'],
  ],
  [
    'contents',
    `<table>${[2, 3, 4].map((name) => `<tr><td>${name}.</td><td><a href="${name - 1}.html">Part ${name}</a></td><td>1${name}</td></tr>`).join('')}</table>`,
    [],
  ],
])('of lists with links only those of contents are left out: %s', (_, list, kept) => {
  const chapters = ['2', '3', '4'].map((number) => `<h1>Part ${number}</h1><p>Late.</p>`);
  const text = textOf(bookOf([`<p>Begin.</p>${list}`, ...chapters]));
  // Keeps what stands before the first chapter and drops "Begin." from it. Without that paragraph
  // a text whose list was left out would start with "# ", and the split would find no empty line
  // to cut at.
  expect(text?.split('\n\n# ')[0]!.split('\n\n').slice(1)).toEqual(kept);
});

test('what a book marks as telling of its edition is left out, and that is told', () => {
  const imprint = '<section epub:type="imprint"><h2>Imprint</h2><p>Made by hand.</p></section>';
  // The heading holds the word "Imprint" without the epub:type mark, so it must stay: the mark
  // decides, not the word. Alone, this story must also report that nothing was left out.
  const story = '<h1>Imprint of a Boot</h1><p>Late.</p>';
  const text = '# Imprint of a Boot\n\nLate.';
  expect(readEpub(bookOf([imprint, story]))).toEqual({ text, lacksImprint: true });
  expect(readEpub(bookOf([story]))).toEqual({ text, lacksImprint: false });
});

test('the terms around a free book are left out with what its makers add, and nothing of the book', () => {
  const start = '*** START OF THE FREE EBOOK HARBOUR ***';
  const end = 'End of the Free EBook of Harbour, by Nora Lind';
  // Puts a book between its terms with Windows line ends. The credit and the closing marker each
  // run over two lines, and a further "*** START" follows the end, which must not open a second
  // book.
  const around = (book: string) =>
    `Copy this book.\r\n\r\n${start}\r\n\r\nProduced by Ann\r\nand Bo.\r\n\r\n${book}\r\n\r\n${end}\r\n\r\n***END OF THIS FREE EBOOK\r\nHARBOUR***\r\n\r\n*** START: TERMS ***\r\n\r\n1. Ask.`;
  const read = (text: string, name: string) => readTextFile(Buffer.from(text), name, 'en');
  // The first book has a sentence that starts like the credit and another that starts like the end
  // line; both must survive. It names no expected text, so it has to come back unchanged, line
  // ends included, while the Markdown one is rewritten.
  for (const [book, name, text] of [
    ['Produced by a storm, it rained.\r\n\r\nEnd of the storm.', 'a.txt'],
    ['## One\r\n\r\nLate.', 'a.md', '# One\n\nLate.'],
  ] as const)
    expect(read(around(book), name)).toEqual({ text: text ?? book, lacksImprint: true });
  const pages = [
    `<h1>Terms</h1><p>${start}</p>`,
    '<h1>One</h1><p>Late.</p>',
    `<p>${end} *** END OF THE FREE EBOOK</p>`,
  ];
  expect(readEpub(bookOf(pages))).toEqual({ text: '# One\n\nLate.', lacksImprint: true });
  // Markers of the same shape that speak of a message and not of an ebook belong to the story.
  const story = 'It said:\n\n*** START OF THE MESSAGE ***\n\nCome.\n\n*** END OF THE MESSAGE ***\n\nWe went.';
  expect(read(story, 'a.txt')).toEqual({ text: story, lacksImprint: false });

  // Two wrapped books in one file: the terms between them go and both texts stay. The second
  // begins with "Produced by" as well, but as a full sentence of the book, so it is no credit.
  const film = 'Produced by the BBC in 1950, the film was lost.\n\nNobody knew.';
  expect(
    read(`${around('Late.')}\n\n${start}\n\n${film}\n\n${end}\n\n*** END OF THE FREE EBOOK ***`, 'a.txt').text,
  ).toBe(`Late.\n\n${film}`);
  // An end marker with no start before it cuts nothing off, or a book that quotes one would lose
  // its second half.
  const quoted = 'One.\n\n*** END OF THE FREE EBOOK ***\n\nTwo.';
  expect(read(quoted, 'a.txt')).toEqual({ text: quoted, lacksImprint: false });
});

test('a page is read however its markup is written, and a book without one of its pages is not', () => {
  // Holds ">" in places where it closes no tag: inside the DOCTYPE, inside an attribute and inside
  // CDATA. Cutting at the first ">" would leak bits of markup into the text.
  const page = `<!DOCTYPE html [ <!ENTITY a "b"> ]><p title='a'>From <img alt="Rome -> Paris"/>here<![CDATA[ & <there>]]>.</p>`;
  expect(textOf(bookOf([page, '<p class="a>Broken.</p><p>Whole.</p>']))).toBe(
    'From here & <there>.\n\nBroken.\n\nWhole.',
  );
  // With latin1 each \x escape becomes exactly one byte, so the page really is in the encoding
  // that its XML declaration names, and reading it as UTF-8 would garble it.
  const russian = Buffer.from(
    '<?xml version="1.0" encoding="windows-1251"?><p>\xcf\xee\xe7\xe4\xed\xee.</p>',
    'latin1',
  );
  expect(textOf(bookOf([russian]))).toBe('Поздно.');
  expect(textOf(bookOf(['<p>Late.</p>'], [0], '100%'))).toBe('Late.');
  // A listed page that is absent makes the whole text undefined, so a listener is not given a book
  // with a silent gap.
  expect(textOf(bookOf(['<p>Late.</p>', undefined]))).toBeUndefined();
});

test('nothing of the marks of a Markdown text is spoken, and what the manuscript itself knows stays', () => {
  const source = `---
title: Harbour
---
# Part One

## The *Ferry* ##

${LONG}

> She said **no**, and [left](https://example.org "x").[^1]
![the pier](pier.png)

* * *

- 2 * 3 * 4 is a_b_c
- \\*not marked\\*

The Storm
---------
[voice:Ann] Wait. [pause 2s] \`Now\`, <em>Tom</em> &amp; Jim.

[^1]: For good.
`
    .replaceAll('\\`', '`')
    .replaceAll('\\\\', '\\');
  // Two headings with nothing between them join into one chapter line. The header, the image and
  // the rule vanish, the items of a list are parted by a single line break, and the note moves to
  // the end as a block of its own. Stars between blanks and underscores within a word are no
  // emphasis, and cues in brackets stay.
  expect(readMarkdown(source).split('\n\n')).toEqual([
    '# Part One: The Ferry',
    LONG,
    'She said no, and left.',
    '2 * 3 * 4 is a_b_c\n*not marked*',
    '# The Storm',
    '[voice:Ann] Wait. [pause 2s] Now, Tom & Jim.',
    'For good.',
  ]);
});

// A row whose second value is undefined must come back as it went in, through the default of the
// parameter below. "[Anna]: Yes/no." has the form of a link definition and "[sigh](softly)" that
// of a link, yet both stay. Labels of real links match whatever their case: [fog] finds [FOG].
test.each([
  ['[Anna]: Hello there.', '[Anna]: Hello there.'],
  ['[Anna] Hi.\n[Anna]: Yes/no.', '[Anna] Hi.\n[Anna]: Yes/no.'],
  ['[voice:My_old_Ann][slow]Hello[/slow] there. [pause 1s][voice:Otto] Yes![Sigh][laughter]', undefined],
  ['[sigh](softly) [Anna][sad]', undefined],
  [
    'The [old pier][1], the [Sea][] and [fog].\n\n[1]: pier.html "The pier"\n[sea]: <https://sea.example>\n[FOG]: #fog',
    'The old pier, the Sea and fog.',
  ],
  ['It rained.\n\n[//]: # (Check this.)', 'It rained.'],
])('of the brackets in %j only links are taken for marks', (source, text = source) => {
  expect(readMarkdown(source)).toBe(text);
});

// Inputs on which a backtracking pattern would take quadratic time or worse, such as 100,000
// openings that are never closed. There is no explicit clock: a slow reader fails by the time
// limit of the test.
test.each([
  ['an unfinished header', `---\n${'- : x\n'.repeat(45)}!`, /x\n!$/],
  ['blanks in a heading', `# a${' '.repeat(4000)}b ##`, /^a b$/],
  ['blanks in a line', `a${' '.repeat(200_000)}b`, /b$/],
  ['notes without an end', '[^'.repeat(100_000), /\^$/],
  ['comments without an end', '<!--'.repeat(100_000), /--$/],
  ['links without an end', '[a](b'.repeat(100_000), /b$/],
])('a Markdown text with %s is read at once', (_, source, end) => {
  // The tail proves that the reader got to the end, and it keeps the message short if a match
  // fails. The heading shrinks below 5000 characters, so its pattern sees the entire text: one
  // blank left, and no "#" on either side.
  expect(readMarkdown(source).slice(-5000)).toMatch(end);
});

const readFileOf = async (file: File) => readPdf(Buffer.from(await file.arrayBuffer()));

test('a PDF file is read in paragraphs, without what stands on every page', async () => {
  // The keys are heights on the page, measured from the bottom. JavaScript lists integer keys in
  // ascending order however they are written, so only the heights can tell which line comes first.
  const margins = (page: number) => ({ 380: 'THE HARBOUR', 20: `${page}` });
  const { text } = await readFileOf(
    pdfOf(
      { ...margins(1), 300: 'The lamp was burn-', 286: 'ing all the', 272: 'winter.', 240: 'Nobody came and' },
      { ...margins(2), 300: 'nobody wrote.' },
      { ...margins(3), 300: 'Then it was spring.' },
    ),
  );
  expect(text).toBe('The lamp was burning all the winter.\n\nNobody came and nobody wrote.\n\nThen it was spring.');
});

test('the outline of a PDF file makes its chapters', async () => {
  // Each entry holds a title, a page counted from 0 and a height. No line matches "Contents", so
  // it makes no chapter. "Home" points to 300 although its line stands at 302, so the heights
  // cannot be compared strictly.
  const outline = [
    ['Contents', 0, 400],
    ['The Ferry', 0, 315],
    ['Home', 1, 300],
  ] as const;
  const { text } = await readFileOf(
    pdfWith(
      { outline },
      { 300: 'Chapter 1', 286: 'The Ferry', 260: 'It left', 246: 'at nine.' },
      { 330: 'Nobody waved.', 302: '2. Home', 270: 'Late.' },
    ),
  );
  expect(text).toBe('# Chapter 1: The Ferry\n\nIt left at nine.\n\nNobody waved.\n\n# 2. Home\n\nLate.');
});

test('a PDF file in Japanese is read, and one whose letters nothing tells is no text', async () => {
  // Builds a composite font with neither a ToUnicode table nor an embedded font file, so the
  // encoding and the ordering are the only hints at what a code means.
  const fontOf = (encoding: string, kind: string, ordering: string) => {
    const about = `/CIDSystemInfo<</Registry(Adobe)/Ordering(${ordering})/Supplement 2>>`;
    const look = '/FontDescriptor<</FontName/X/Flags 6/Ascent 800/Descent -200>>';
    const descendants = `/DescendantFonts[<</Type/Font/Subtype/${kind}/BaseFont/X${about}${look}>>]`;
    return `<</Type/Font/Subtype/Type0/BaseFont/X/Encoding/${encoding}${descendants}>>`;
  };
  // This encoding is a predefined one for Shift-JIS, so 82b1 can be read as こ. The two lines join
  // without a blank, as Japanese needs.
  const japanese = fontOf('90ms-RKSJ-H', 'CIDFontType0', 'Japan1');
  expect(
    await readFileOf(pdfWith({ font: japanese }, { 300: '<82b182ea82cd93fa>', 286: '<967b8cea82c582b78142>' })),
  ).toEqual({
    text: 'これは日本語です。',
    isUnreadable: false,
  });
  // Identity-H passes codes on as mere glyph numbers, and the Identity ordering ties them to no
  // letters.
  const unknown = fontOf('Identity-H', 'CIDFontType2', 'Identity');
  expect(await readFileOf(pdfWith({ font: unknown }, { 300: '<002900480003>' }))).toMatchObject({ isUnreadable: true });
});

test('a PDF file that unpacks to a thousand times its size is refused at once', async () => {
  // 40 MiB of one repeated byte, which deflate packs at about a thousand to one, close to the most
  // it can reach.
  const blanks = deflateSync(Buffer.alloc(40 * 2 ** 20, ' '));
  const file = Buffer.concat([
    Buffer.from('1 0 obj<</Filter/FlateDecode>>stream\n'),
    blanks,
    Buffer.from('\nendstream'),
  ]);
  expect(isInflated(file)).toBe(true);
  // The same stream declared as an image is not counted. The way through latin1 keeps each byte,
  // and replace changes just the first "<<", the one in the header.
  expect(isInflated(Buffer.from(file.toString('latin1').replace('<<', '<</Subtype/Image'), 'latin1'))).toBe(false);
});

// Chapters named in a list of contents do not count twice, and a title below its number joins it.
// Bare Roman numerals are chapters, while bare Arabic ones are taken for page numbers.
test.each([
  [
    'a list of contents and titles below the numbers',
    'Contents\nChapter 1. The Ferry\nChapter 2. Home\n\nPREFACE\n\nHi.\n\nCHAPTER 1\nThe Ferry\n\nIt left.\n\nCHAPTER 2\nHome\n\nChapter 2 was short.',
    ['PREFACE', 'CHAPTER 1: The Ferry', 'CHAPTER 2: Home'],
  ],
  [
    'numbers as words',
    'Erstes Kapitel\n\nEs regnete.\n\nZweites Kapitel\n\nEs schneite.',
    ['Erstes Kapitel', 'Zweites Kapitel'],
  ],
  ['bare numbers', 'It rained.\n\nI\n\nOne.\n\nII.\n\nTwo.\n\nIII\n\nThree.', ['I', 'II.', 'III']],
  ['pages', 'It rained.\n\n1\n\nOne.\n\n2\n\nTwo.\n\n3\n\nThree.', []],
  ['sentences', 'Chapter by chapter\n\nhe read.\n\nPart of it\n\nChapter 3 was lost.\n\nBook two seats!', []],
])('a plain text with %s', (_, text, titles) => {
  // Text before the first heading is a chapter without a title, which flatMap drops here.
  expect(scriptChapters(withChapters(text)).flatMap(({ title }) => title ?? [])).toEqual(titles);
});

test.each([
  ['en', 'Chapter one', 'Chapter twenty-one: The ferry'],
  ['de', 'Kapitel eins', '2. Kapitel: Die Fähre'],
  ['es', 'Capítulo primero', 'Capítulo treinta y uno'],
  ['fr', 'Chapitre premier', 'Deuxième chapitre'],
  ['it', 'Capitolo primo', 'Parte seconda'],
  ['pt', 'Capítulo um', 'Segundo capítulo'],
  ['gl', 'Capítulo primeiro', 'Capítulo dous'],
  ['nl', 'Eerste hoofdstuk', 'Hoofdstuk twee'],
  ['sv', 'Första kapitlet', 'Kapitel två'],
  ['pl', 'Rozdział pierwszy', 'Rozdział dwudziesty drugi'],
  ['ru', 'Глава первая', 'Глава вторая. Буря'],
  ['uk', 'Розділ перший', 'Розділ п’ятий'],
  ['tr', '1. Bölüm', 'On birinci bölüm'],
  ['ar', 'الفصل الأول', 'الفصل ٢: العاصفة'],
  ['hi', 'अध्याय 1', 'दूसरा अध्याय'],
  ['id', 'Bab 1', 'Bab dua'],
  ['vi', 'Chương 1', 'Chương thứ hai'],
  ['th', 'บทที่ 1', 'บทที่สอง'],
  ['ja', '第１章', '第二章 雨'],
  ['ko', '1장', '제2장 눈'],
  ['zh-CN', '第一章 雨', '第二十一回'],
])('a novel in %s has its chapters', (_, first, second) => {
  // The language serves only as the name of the case; withChapters has to find the headings
  // without being told it. Since titles are not filtered, a surplus untitled piece would fail too.
  const text = `${first}\n\nA.\n\n${second}\n\nB.`;
  expect(scriptChapters(withChapters(text)).map(({ title }) => title)).toEqual([first, second]);
});

// These lines start like headings but go on as sentences or names: "Том Сойер" opens with the
// Russian word for a volume, which is also a name. Real chapters on both sides show that the
// search does work on this text.
test.each([
  'Глава семьи\n\nЧасть пути\n\nПервая глава была скучной\n\nТом.\n\nТом Сойер',
  'On part.\n\nSon livre\n\nPart two.\n\nLast chapter.\n\nFirst letter',
  'Parte de mí\n\nEl primer capítulo\n\nLibro y lápiz',
  'Chapter one was dull\n\nPart two of it\n\none part\n\nBab I know\n\nHalf',
  'الفصل بارد\n\nالباب مفتوح\n\nالفصل الأول كان مملا',
  '第一章を読んだ。\n\n第二話は、\n\n2장을 읽었다\n\n3화가 났다',
  'अध्याय समाप्त हुआ।\n\nभाग गया\n\nअध्याय 3 खो गया।',
])('lines of a novel begin no chapter: %j', (lines) => {
  const text = `Chapter 1\n\n${lines}\n\nChapter 2\n\nB.`;
  expect(scriptChapters(withChapters(text)).map(({ title }) => title)).toEqual(['Chapter 1', 'Chapter 2']);
});

test('a Japanese book is spoken without the readings of its words, and with its chapters', () => {
  // Notes stand in ［＃…］, and the one that calls 二 a heading turns it into a chapter line. A
  // reading in 《》 goes together with the ｜ that marks where its word begins. After the kana に
  // there is no word to read, so 《罹る》 stays, as does a ｜ without a reading.
  const book = '［＃５字下げ］二［＃「二」は中見出し］\n\n二月｜肺炎《はいえん》に《罹る》［＃「に」に傍点］。\nA ｜ B';
  expect(withoutReadings(book)).toBe('# 二\n\n二月肺炎に《罹る》。\nA ｜ B');
});

test('a file’s text comes with the title and author that it tells, and one without readable text says why', async () => {
  const speech = await startSpeech();
  const read = async (file: File) => {
    const answer = await speech.post('/audiobook/import', formOf({ file }));
    return [answer.status, await answer.json()] as const;
  };
  const book = await readFile(join(import.meta.dirname, '../media/two-chapters.epub'));
  expect(await read(new File([book], 'Harbour.EPUB'))).toEqual([
    200,
    { text: '# The Harbour\n\nIt was late and cold & still.\n\nMorning came.' },
  ]);
  // Writes one byte per character, so "ü" becomes a lone 0xFC, which is not valid UTF-8. The
  // encoding has to be worked out from the bytes, here once Western and once Shift-JIS.
  const old = (bytes: string) => new File([Buffer.from(bytes, 'latin1')], 'old.txt');
  expect(await read(old('Gregor für sich'))).toEqual([200, { text: 'Gregor für sich' }]);
  expect(await read(old('\x82\xb1\x82\xea\x82\xcd'))).toEqual([200, { text: 'これは' }]);
  expect(await read(new File([bookOf(['<p>Late.</p>'])], 'a.epub'))).toEqual([
    200,
    { text: 'Late.', title: 'The Harbour & Other Stories', author: 'Nora Lind' },
  ]);
  // A known kind of file without usable text answers 422 and an unknown kind 415. Only a telling
  // part of the reason is compared, so the sentences may be reworded around it.
  for (const [file, status, reason] of [
    [old('\x01\x02\x81'), 422, 'UTF-8'],
    [old(' \n'), 422, 'no text'],
    [new File(['PK'], 'a.epub'), 422, 'incomplete'],
    [new File(['%PDF'], 'a.pdf'), 422, 'No text was found'],
    [pdfOf({}), 422, 'No text was found'],
    [new File(['x'], 'a.mobi'), 415, 'EPUB'],
  ] as const)
    expect(await read(file)).toEqual([status, expect.objectContaining({ detail: expect.stringContaining(reason) })]);
});
