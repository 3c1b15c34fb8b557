/*
 * Checks the search through a dub's lines, first with the two text functions alone and then on the
 * dub page, worked by keys and buttons. The page tests put lines into the dub session, open the
 * page and type into its search field. The count of matches, the row marked as current and the
 * lines held by the session then tell what happened. A match that is replaced leaves the count, so
 * the later numbers in a test follow from the earlier steps.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectMatches, replaceAllInText } from '#page/features/dubbing/find/matches.ts';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { linesOf } from '#tests/support/page/dub-backend.ts';
import { openDub, shownLines } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

const texts = () => shownLines().map(({ text }) => text);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const query = page.getByRole('textbox', { name: tr('segment.search_placeholder') });
const replacement = page.getByRole('textbox', { name: tr('segment.replace_placeholder') });
const place = (current: number, total: number) =>
  expect.element(page.getByText(tr('segment.find_count', { current, total }), { exact: true })).toBeVisible();
const atLine = (number: number) =>
  expect
    .poll(() => document.querySelector('[data-line-row][aria-current]')?.getAttribute('data-line-row'))
    .toBe(`l${number - 1}`);

async function show(segments: DubSegment[]) {
  openDub(segments, { target: 'Spanish' });
  answerRequests({ 'GET /profiles': { body: [] } });
  await showStudio({ pages: { '/dub': DubPage } });
}

test('words are found as they are written, and replaced by just what was typed', () => {
  const places = (text: string, words: string) => collectMatches(linesOf(text), words).map(({ start }) => start);
  // Spaces around the query are dropped and case is ignored. “Aaa” would match again from 1, but
  // that overlaps the match at 0 and doesn't count.
  expect(places('Aaa a.a (A) [a]', ' aa ')).toEqual([0]);
  // Places are those in the text as written: ß is one character, so Ä stands at 8. In an
  // uppercased copy, where ß becomes SS, it would be at 9.
  expect(places('Straße, ÄRGER, a.a', 'ärger')).toEqual([8]);
  expect(places('axa a.a (a', 'a.a')).toEqual([4]);
  expect(places('axa a.a (a', '(a')).toEqual([8]);
  expect(places('one  two', '  ')).toEqual([]);
  // In a JavaScript replacement string, $& means the matched text, so it must not be read that way
  // here.
  expect(replaceAllInText('1 € or 2 €', '€', '$&')).toEqual({ text: '1 $& or 2 $&', count: 2 });
});

test('from match to match, and replaced one by one the next one follows', async () => {
  await show(linesOf('The lamp', 'A gull', 'Lamp and lamp', 'Quiet'));
  await query.fill('lamp');
  await place(1, 3);
  await userEvent.keyboard('{Enter}');
  await atLine(1);
  // The first Enter went to match 1 itself, not past it, so this one reaches match 2.
  await userEvent.keyboard('{Enter}');
  await atLine(3);
  await place(2, 3);
  // Back from 2 to 1, and from there around the start to 3.
  await userEvent.keyboard('{Shift>}{Enter}{Enter}{/Shift}');
  await place(3, 3);
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');

  await button(tr('segment.replace_toggle')).click();
  await expect.element(replacement).toHaveFocus();
  // A held key replaces no more than one.
  await userEvent.keyboard('light{Enter>3/}');
  expect(texts()[2]).toBe('light and lamp');
  // Match 2 of 3 is gone; the lamp behind it in the same line is now second of the two left.
  await place(2, 2);
  await userEvent.keyboard('{Enter}{Enter}');
  expect(texts()).toEqual(
    ['light', 'A gull', 'light and light', 'Quiet'].map((text, at) => (at ? text : `The ${text}`)),
  );
  await expect.element(page.getByText(tr('segment.find_none'))).toBeVisible();
});

test('a word is replaced in 2,000 lines at once, and comes back in one step', async () => {
  const lines = Array.from({ length: 2000 }, (_, at) => `${at}: the keeper and the Keeper’s lamp`);
  const translated = linesOf(...lines).map((line) => ({
    ...line,
    text_original: 'El guardián Keeper',
    translations: { es: line.text },
  }));
  await show(translated);
  await query.fill('keeper');
  // Three in each line, two in its text and one in text_original, make 6,000; the 4,000 in the
  // texts can be replaced.
  await place(1, 6000);
  await button(tr('segment.replace_toggle')).click();
  await replacement.fill('warden');
  await button(tr('segment.replace_all')).click();
  await expect.element(page.getByText(tr('segment.replace_done', { count: 4000 }))).toBeVisible();
  expect(shownLines().at(-1)).toMatchObject({
    text: '1999: the warden and the warden’s lamp',
    text_original: 'El guardián Keeper',
    translations: { es: '1999: the warden and the warden’s lamp' },
  });
  // The source's own words are found, and stay.
  await place(1, 2000);
  await expect.element(button(tr('segment.replace_all'))).toBeDisabled();
  await button(tr('segmentEditing.undo')).click();
  expect(texts()).toEqual(lines);
  // With nothing left to undo, all 2,000 changed lines were a single step.
  await expect.element(button(tr('segmentEditing.undo'))).toBeDisabled();
});
