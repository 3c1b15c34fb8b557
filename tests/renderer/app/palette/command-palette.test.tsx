/*
 * Checks the command palette in a small studio: what a query lists, in which order, and how the
 * keys move through it. The studio has three plain pages, one cloned and one designed voice, and
 * one take, all served by answered requests. Most checks type into the palette and read the option
 * rows back from the document; the last one calls the matcher directly. The query cache is shared
 * by the tests, so it is cleared before each of them.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StudioKeys } from '#page/app/effects/studio-keys.ts';
import { CommandPalette } from '#page/app/palette/command-palette.tsx';
import { commandMatches } from '#page/app/palette/match.ts';
import { GenerationProvider } from '#page/speech/generation/generation-provider.tsx';
import { setAppLanguage, tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { take, voice } from '#tests/support/page/voices.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * The first span of an option holds its label; other text in the row, such as the length of a
 * take, is left out.
 */
const rows = () =>
  page
    .getByRole('option')
    .elements()
    .map((row) => row.querySelector('span')?.textContent);
const active = () => document.querySelector('[role=option][aria-selected=true] span')?.textContent;

async function show() {
  // The take carries a [sigh] tag that its row must not show, and a length that isn't a whole
  // number of seconds.
  answerRequests({
    'GET /profiles': { body: [voice('Zoë Ames'), voice('Designed', { kind: 'design' })] },
    'GET /history': { body: [take('1', { text: '[sigh] The Quiet harbour', created_at: 5, duration_seconds: 64.6 })] },
  });
  return showStudio({
    pages: {
      '/': () => <input aria-label="Name" />,
      '/clone': () => 'Cloning',
      '/settings/appearance': () => 'Appearance',
    },
    frame: () => (
      <GenerationProvider>
        <StudioKeys />
        <CommandPalette />
        <Outlet />
      </GenerationProvider>
    ),
  });
}

test('three letters find a page, a setting, a voice and a take; the keyboard alone does it all', async () => {
  const { router } = await show();
  const search = page.getByRole('combobox');
  await page.getByLabelText('Name').click();
  const look = async (letters: string, expected: string) => {
    // The focus has to be in the palette before any letter is typed, or the letters would go to
    // whatever had it before.
    await userEvent.keyboard('{Control>}k{/Control}');
    await expect.element(search).toHaveFocus();
    await userEvent.keyboard(letters);
    await expect.poll(() => rows()[0], { message: letters }).toBe(expected);
  };

  await look('fon', 'Font');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => router.state.location.pathname).toBe('/settings/appearance');
  await expect.element(search).not.toBeInTheDocument();

  await look('zoe', 'Zoë Ames');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Cloning')).toBeVisible();
  expect(cloneSettingsStore.getState().selectedProfileId).toBe('Zoë Ames');

  await look('qui', 'The Quiet harbour');
  // 64.6 seconds are rounded to 65 and shown as 1:05.
  await expect.element(page.getByRole('option')).toHaveTextContent(/1:05$/);
  await userEvent.keyboard('{Escape}');
  await look('voi', 'Voice cloning');
  expect(rows()).toContain('Zoë Ames');
  // The first row is the active one, so one step up wraps round to the last, and the step down
  // wraps back.
  await userEvent.keyboard('{ArrowUp}');
  expect(active()).toBe(rows().at(-1));
  await userEvent.keyboard('{ArrowDown}');
  expect(active()).toBe('Voice cloning');
  // The letters join those already there, which makes "voixyz". With no row left, the arrow and
  // Enter have nothing to act on, and the palette stays open.
  await userEvent.keyboard('xyz{ArrowDown}{Enter}');
  await expect.element(page.getByText('No matches').first()).toBeVisible();
});

test('settings are found by what stands on their pages, each of them once', async () => {
  await show();
  await userEvent.keyboard('{Control>}k{/Control}');
  const search = page.getByRole('combobox');
  await expect.poll(rows).toContain('Models');
  // Without a query the pages are listed but their single settings are not; "Font" comes up only
  // when it is searched for.
  expect(rows()).not.toContain('Font');
  const found = async (query: string) => {
    await search.fill(query);
    return rows();
  };
  // The right side reads the same rows again through a Set, so the two are equal only if no label
  // occurs twice.
  expect(await found('history')).toEqual([...new Set(rows())]);
  expect(await found('font')).toEqual(['Font', 'Interface scale']);
  expect(await found('deepl')).toEqual(['Credentials']);
  expect(await found('download engines')).toEqual(['Models']);
  expect(await found('ondrelle')).toContain('Home');
  expect(await found('new project')).toEqual(['Stories', 'Audiobook', 'Projects']);
  await setAppLanguage('ja');
  const [calls, dark] = [await found('電話'), await found('ダークモード')];
  // An English word still finds the entry while the labels are Japanese. The expected names are
  // read before the language changes back, and the comparison comes last, so that a failure
  // doesn't leave Japanese behind for the next test.
  const english = await found('telephone');
  const names = [tr('calls.title'), tr('preferences.theme')];
  await setAppLanguage('en');
  expect([calls, dark, english]).toEqual([[names[0]], [names[1]], [names[0]]]);
});

test('"?" is a letter where text is written, and shows the keys everywhere else', async () => {
  await show();
  const name = page.getByLabelText('Name');
  await name.click();
  await userEvent.keyboard('?');
  await expect.element(name).toHaveValue('?');
  // Without the blur the second "?" would be typed into the field as well.
  (await name.findElement()).blur();
  await userEvent.keyboard('?');
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/Keyboard shortcuts.*Voice cloning.*Ctrl↵/);
  await userEvent.keyboard('?');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('words match in any order and spelling', () => {
  const project = { id: 'stories', label: 'Stories', keywords: ['new project'] };
  // In turn: order, case and double spaces don't matter; full-width letters count as plain ones; a
  // blank query matches everything; and every word has to be found, so "tale" spoils "new tale".
  expect(['project  NEW', 'ｓｔｏｒｉｅｓ', ' ', 'new tale'].map((query) => commandMatches(project, query))).toEqual([
    true,
    true,
    true,
    false,
  ]);
});
