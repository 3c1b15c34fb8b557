/*
 * Checks how release notes become blocks and then elements. The first tests compare the parsed
 * blocks as short strings; the others render whole notes or time the inline parser on hostile
 * input. Anything outside the small set of known marks has to end up as plain text or vanish.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { inlineSegments, parseBlocks } from '#shared/utils/release-notes.ts';
import { MarkdownLite } from '#page/features/updates/notes/markdown-lite.tsx';

/**
 * Writes each block as kind and text, with the level after a heading, as in 'heading3: A'.
 */
const shape = (notes: string) =>
  parseBlocks(notes).map((block) => `${block.kind}${block.kind === 'heading' ? block.level : ''}: ${block.text}`);

test.each([
  ['wrapped lines belong together', '- One\n  line\n\nNext\r\nline', ['bullet: One line', 'para: Next line']],
  ['a picture between two lines parts nothing', 'One\n![](p.png)\nline', ['para: One line']],
  [
    'a table of downloads goes with its label',
    'Kept\n\n**Downloads**:\n\n|File|\n|---|\n|a.exe|\nAfter',
    ['para: Kept', 'para: After'],
  ],
  [
    'only up to six marks make a heading',
    '### A\n###### B\n####### C',
    ['heading3: A', 'heading6: B', 'para: ####### C'],
  ],
  [
    'bold words and numbers begin no bullet',
    '**Bold** word\n\n1. One\n\n#Word',
    ['para: **Bold** word', 'para: 1. One', 'para: #Word'],
  ],
])('%s', (_, notes, blocks) => expect(shape(notes)).toEqual(blocks));

test('notes made to harm are shown as the text that they are', async () => {
  const notes = [
    '<img src="/harm.png" onerror="document.title = \'harmed\'"><script>document.title = "harmed"</script>',
    '',
    '- See **`this`** [here](javascript:harm) ![secret](/harm.png) and `**that**`',
    '- [![badge](/harm.png)](/harm)',
    '',
    '[harm](/harm) <a href="/harm">go</a> <style>*{display:none}</style>',
  ].join('\n');
  const { container } = await render(<MarkdownLite text={notes} />);
  // Compares the whole set of element names, so one img, a, script or style would fail the test.
  expect(new Set([...container.querySelectorAll('*')].map(({ localName }) => localName))).toEqual(
    new Set(['div', 'p', 'ul', 'li', 'strong', 'code']),
  );
  const words = container.textContent;
  expect(words).toContain('<img src="/harm.png" onerror=');
  // Marks do not nest: the bold part keeps its backticks and the code keeps its asterisks. The two
  // spaces are those around the picture that was dropped.
  expect(words).toContain('See `this` here  and **that**');
  expect(words).toContain('harm <a href="/harm">go</a> <style>');
  // Neither the labels of pictures nor the target of a link may be left in the text.
  expect(words).not.toMatch(/secret|badge|javascript/);
});

test('notes of one endless line hold nothing up', () => {
  // Searched from every bracket to the end, this would take minutes.
  expect(inlineSegments('['.repeat(300_000))[0]?.text).toHaveLength(300_000);
});

test('notes that say nothing take no room', async () => {
  // A picture and a lone table row are both dropped, and then not even an empty wrapper may
  // remain.
  const { container } = await render(<MarkdownLite text={'\n![](a.png)\n|a|\n'} />);
  expect(container).toBeEmptyDOMElement();
});
