/*
 * Checks how a chosen file becomes text. Captions and the plain texts of a story are decoded on
 * the page, other files go to the speech service, whose answer is tidied in the same way. The
 * later tests deal with the text itself: terms around it, lines cut at a fixed width, paragraphs
 * and verses. No service is needed, as the import request is answered by a double.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { readDocument } from '#page/lib/longform/read-document.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const read = async (name: string, content: BlobPart, answer: Answer = {}, mode: ProjectMode = 'stories') => {
  answerRequests({ 'POST /audiobook/import': answer });
  return (await readDocument(mode, new File([content], name), new AbortController().signal)).text;
};
const inUtf16 = (text: string) => new Uint16Array(Array.from(`\ufeff${text}`, (letter) => letter.charCodeAt(0)));
/**
 * Takes the character code as the byte, which holds for the accented letters used here but not for
 * signs such as €, whose byte differs from its code.
 */
const inWindows1252 = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

test('captions are read here, in whatever letters, and so are a story’s texts; everything else by the speech service', async () => {
  const captions = '1\r\n00:00:01,000 --> 00:00:02,000\r\nÇa déjà, Señor.';
  for (const content of [captions, inUtf16(captions), inWindows1252(captions)])
    expect(await read('film.SRT', content)).toBe('Ça déjà, Señor.');
  expect(await read('story.TXT', inWindows1252('Ça déjà,\r\nSeñor.'))).toBe('Ça déjà,\nSeñor.');
  // Headings come down to one #, emphasis goes, and the marks for speaker and voice stay.
  expect(await read('story.md', '## One\n[Anna]: *No*, [voice:Bo]no.')).toBe('# One\n\n[Anna]: No, [voice:Bo]no.');
  // Lines that merely read like chapter titles become headings.
  const parts = 'Chapitre 1\n\nIl pleuvait.\n\nChapitre 2\n\nPersonne ne vint.';
  expect(await read('story.txt', parts)).toBe('# Chapitre 1\n\nIl pleuvait.\n\n# Chapitre 2\n\nPersonne ne vint.');
  const answer = { body: { text: '# One\r\nIt rained.' } };
  // The text comes from the answer, not from the file's 'PK'. In the audiobook mode even a .md
  // file takes this way.
  expect(await read('book.epub', 'PK', answer)).toBe('# One\nIt rained.');
  expect(await read('book.md', 'PK', answer, 'audiobook')).toBe('# One\nIt rained.');
});

test('a story’s text tells that the terms around it were left out', async () => {
  const text = 'Ask first.\n*** START OF THE FREE EBOOK FOG ***\nIt rained.';
  const document = await readDocument('stories', new File([text], 'fog.txt'), new AbortController().signal);
  expect(document).toMatchObject({ text: 'It rained.', lacksImprint: true });
});

test('a text that is far too large is refused before it is read', async () => {
  const file = new File(['It rained.'], 'story.txt');
  // Gives the file a size of 5 GB without filling any memory; the own property hides the getter of
  // the prototype. Only arrayBuffer is watched, so a reader that used another method would need
  // its own spy.
  Object.defineProperty(file, 'size', { value: 5e9 });
  const reading = vi.spyOn(file, 'arrayBuffer');
  const { signal } = new AbortController();
  await expect(readDocument('stories', file, signal)).rejects.toThrow(tr('scriptEdit.invalid_size'));
  expect(reading).not.toHaveBeenCalled();
});

test('a book whose lines end at a fixed width is read in paragraphs', async () => {
  const paragraph = 'The last ferry was late again, and nobody on the pier had thought of bringing a lamp. '
    .repeat(4)
    .trim();
  // Breaks at a blank after at most 70 characters and ends each row, the last one too, with a line
  // break. The one added below therefore makes an empty line before the two short lines, which
  // keep their break.
  const wrapped = paragraph.replace(/(.{1,70})(?: |$)/g, '$1\r\n');
  const text = `${wrapped}\r\nThe sea,\r\nthe sea.`;
  expect(await read('book.txt', text, { body: { text } }, 'audiobook')).toBe(`${paragraph}\n\nThe sea,\nthe sea.`);
});

test('no line tears a sentence, however ragged they are, while verses and paragraphs without a gap stay apart', async () => {
  // The first four rows are one paragraph and the other three the next, without a gap. A row that
  // begins with a capital, such as the one with Mrs. Reed, doesn't start a paragraph by that
  // alone.
  const rows = [
    'The ferryman, who had not slept since the storm, looked at',
    'the empty pier, at the ropes,',
    'and at the lamp that somebody had carried down from the house of old',
    'Mrs. Reed. He was tired.',
    '"Nobody will come tonight," he said to the dog, and sat down on a',
    'coil of rope beside the window-',
    'seat, as he had done every night of that long and windy winter.',
  ];
  const verses =
    'The sea gives back what it has had,\nA shoe, a rope, a name,\nand never tells a living man\nFrom which good ship it came.';
  // Joining with blanks gives "window- seat", so the blank behind the hyphen is taken out again.
  const [first, second] = [rows.slice(0, 4), rows.slice(4)].map((paragraph) => paragraph.join(' ').replace('- ', '-'));
  expect(await read('book.txt', `${rows.join('\n')}\n\n${verses}`)).toBe(`${first}\n${second}\n\n${verses}`);
  const long = rows[2]!;
  // A row of full length must not swallow a heading that follows it.
  expect(await read('book.txt', `${rows.join('\n')}\n\n${long}\n# Two`)).toContain(`${long}\n# Two`);
  // The sentence has 33 characters and comes six times, 198 in all. Rows of 35 thus end at other
  // places in it each time, and they must be joined without blanks.
  const chinese = '老人看着空空的码头，想起了很久以前的那个夜晚，那时候船还没有回来。'.repeat(6);
  expect(await read('book.txt', chinese.replace(/.{35}/gu, '$&\n'))).toBe(chinese);
});

// A caption file with nothing but its header has no words, a number isn't taken for a text, and
// the service's own reason is shown unchanged.
test.each<[what: string, name: string, answer: Answer, message: RegExp]>([
  ['captions without words', 'film.vtt', {}, /holds no text/],
  ['an answer without a text', 'book.pdf', { body: { text: 7 } }, /holds no text/],
  ['a refusal', 'book.pdf', { status: 422, body: { detail: 'Protected.' } }, /^Protected\.$/],
])('%s is told', async (_, name, answer, message) => {
  await expect(read(name, 'WEBVTT', answer)).rejects.toThrow(message);
});
