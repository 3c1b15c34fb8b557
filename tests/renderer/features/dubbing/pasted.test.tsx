/*
 * Checks how a pasted translation is matched to the lines of a dub, from raw text to changed
 * lines. The parts that read text and plan the changes are tested as plain functions, mostly by
 * tables of cases. The page tests then paste into the panel, compare the preview it shows and
 * apply or cancel it. Until it is applied the dub keeps its lines, and afterwards a single undo
 * brings them back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { buildPastePlan, type PastedCue } from '#page/features/dubbing/pasted/paste-plan.ts';
import { detectPasteMode, parseNumberedLines } from '#page/features/dubbing/pasted/pasted-text.ts';
import { tr } from '#page/i18n/index.ts';
import { linesOf } from '#tests/support/page/dub-backend.ts';
import { openDub, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

test('lines count as numbered however their numbers are written, and only where most have one', () => {
  for (const line of ['1. Hi', '2) Hi', '[3] Hi', '( 4 ) Hi', '5 - Hi', '6: Hi', '7 Hi', '8 — Hi'])
    expect(parseNumberedLines(line)).toEqual([{ num: Number(/\d/.exec(line)![0]), text: 'Hi' }]);
  // No space after the mark, no text after the number, and a number that isn't in front.
  for (const line of ['1.Hi', '12', 'Hi 1']) expect(parseNumberedLines(line)).toEqual([]);
  // What comes before the first number is dropped. A lone \r ends a line like \n does, and a line
  // without a number continues the one above it.
  expect(parseNumberedLines('lost\r1. One\r\n\nand a half\n2. Two')).toEqual([
    { num: 1, text: 'One and a half' },
    { num: 2, text: 'Two' },
  ]);
  // One numbered line alone isn't enough, nor is one of two; two of three are. A line of times
  // outweighs numbers. It needs minutes as well as fractions of a second, so neither 10:30, 11:15
  // nor 01.000 --> 02.000 is one.
  const modes = {
    '1. One': 'plain',
    '1. One\nTwo': 'plain',
    '1. One\n2. Two\nThree': 'numbered',
    '1. One\n2. Two\n1:02.5 --> 1:04.0': 'timestamped',
    '0:00:02.5,0:00:04.5\nOne': 'timestamped',
    '10:30, 11:15': 'plain',
    '01.000 --> 02.000': 'plain',
  };
  for (const [text, mode] of Object.entries(modes)) expect(detectPasteMode(text)).toBe(mode);
});

const cue = (start: number, end: number, text = `${start}-${end}`): PastedCue => ({ start, end, text });

test('what is missing, left over or shifted stands where it belongs, and the rest is told', () => {
  const six = linesOf('a', 'b', 'c', 'd', 'e', 'f');
  const timed = { mode: 'timestamped' } as const;
  // Each case has the pasted text, the options, the new text expected for the six lines with _
  // where there is none, and how many pieces found no place. Numbers that start at 0 or go
  // backwards are ignored and the order counts instead. Of two cues on one line, the one that
  // shares more time wins: more with 0.7 seconds against less with 0.3. A cue without a valid time
  // isn't counted as left over.
  const cases: [text: string, options: Parameters<typeof buildPastePlan>[2], after: string, unused: number][] = [
    // Gaps in the numbers leave lines out; numbers that can't be the lines' own don't count.
    ['1. A\n2. B\n5. E', {}, 'A B _ _ E _', 0],
    ['1. A\n2.\n[3]\n4. D\n5)\nE', {}, 'A _ _ D E _', 0],
    ['0. A\n1. B\n2. C', {}, 'A B C _ _ _', 0],
    ['2. A\n1. B', {}, 'A B _ _ _ _', 0],
    ['1. A\n2. B\n3. C\n4. D\n5. E\n6. F\n7. G', {}, 'A B C D E F', 1],
    ['A\n\n B \nC\nD\nE\nF\nG\nH', {}, 'A B C D E F', 2],
    // Cues that drift still find their lines; a long one is said once.
    ['', { ...timed, cues: [cue(2.3, 3.2, 'C'), cue(0.2, 1.1, 'A'), cue(NaN, 9)] }, 'A _ C _ _ _', 0],
    ['', { ...timed, cues: [cue(0, 6, 'all')] }, 'all _ _ _ _ _', 0],
    ['', { ...timed, cues: [cue(1, 1.3, 'less'), cue(1.3, 2, 'more'), cue(6, 7, 'late')] }, '_ more _ _ _ _', 2],
    ['', { ...timed, cues: [cue(0, 1, ' '), cue(1, 2, 'B')] }, '_ B _ _ _ _', 1],
  ];
  for (const [text, options, after, unused] of cases) {
    const plan = buildPastePlan(text, six, options);
    expect(plan.rows.map((row) => row.after ?? '_').join(' ')).toBe(after);
    // Splitting at _ gives one piece more than there are gaps: “A B _ _ E _” falls into four, so
    // three lines are unmatched.
    expect(plan).toMatchObject({ unusedCount: unused, unmatchedCount: after.split('_').length - 1 });
  }
});

const texts = () => shownLines().map(({ text }) => text);
const button = (name: string) => page.getByRole('button', { name, exact: true });

const panel = page.getByRole('region', { name: tr('dub.paste_translation_title') });
const field = panel.getByRole('textbox');
const none = tr('dub.paste_translation_row_unmatched');
const rows = () => [...document.querySelectorAll('section ol li')].map((row) => row.textContent);

/**
 * Opens a Spanish dub of four lines with the panel ready for typing. Whatever subtitles are sent
 * for reading, the answer is one cue from 0.1 to 1.2 seconds.
 */
async function open() {
  openDub(linesOf('One', 'Two', 'Three', 'Four'), { target: 'Spanish' });
  const cues = { segments: [{ start: 0.1, end: 1.2, text: 'Uno' }] };
  answerRequests({ 'GET /profiles': { body: [] }, 'POST /dub/parse-subtitle-text': { body: cues } });
  await showStudio({ pages: { '/dub': DubPage } });
  await button(tr('dub.paste_translation_btn')).click();
  await expect.element(field).toHaveFocus();
}

test('a pasted translation shows line by line what it would change, and does so once it is agreed to', async () => {
  await open();
  await field.fill('1. Uno\n2. Dos\n4. Cuatro');
  await expect.poll(rows).toEqual(['1OneUno', '2TwoDos', `3Three${none}`, '4FourCuatro']);
  // The preview alone must not touch the dub.
  expect(texts()).toEqual(['One', 'Two', 'Three', 'Four']);
  await button(tr('dub.paste_translation_apply', { count: 3 })).click();
  expect(texts()).toEqual(['Uno', 'Dos', 'Three', 'Cuatro']);
  // The old text is kept as the original, and the new one is also stored as the translation for
  // the target language.
  expect(shownLines()[0]).toMatchObject({ text_original: 'One', translations: { es: 'Uno' } });
  await expect.element(panel).not.toBeInTheDocument();
  // The panel is gone, so the focus goes back to the button that opened it and isn't lost.
  await expect.element(button(tr('dub.paste_translation_btn'))).toHaveFocus();
  // Three lines were changed, and one undo takes all of them back.
  await button(tr('segmentEditing.undo')).click();
  expect(texts()).toEqual(['One', 'Two', 'Three', 'Four']);
});

test('subtitles are read by the speech service, and until then no other text is taken for them', async () => {
  await open();
  await field.fill('Alt');
  // Plain text needs no request: one line of it fills one line of the dub.
  await expect.element(button(tr('dub.paste_translation_apply', { count: 1 }))).toBeEnabled();
  await field.fill('00:00:00,100 --> 00:00:01,200\nUno');
  // The one cue lies mostly in the first line and is given to that alone, although it runs past
  // one second.
  await expect.poll(rows).toEqual(['1OneUno', `2Two${none}`, `3Three${none}`, `4Four${none}`]);
  // Where the sidebar would stand above it, the panel has its room.
  await page.viewport(640, 900);
  await expect.element(field).toBeInViewport({ ratio: 1 });
  await button(tr('dub.paste_translation_cancel')).click();
  expect(texts()).toEqual(['One', 'Two', 'Three', 'Four']);
});
