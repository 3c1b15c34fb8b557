/*
 * Checks the search of the settings from both ends in a running application. The first test goes
 * from words to pages and wants the word to be visible there; the second goes through the named
 * settings and wants a click to put the focus on an element with an id. Both start on the general
 * page and work through the search box of the navigation.
 */
import { startApp } from '#tests/support/app.ts';
import { expect, test } from 'vitest';

test('whatever somebody looks for in the settings is found by a word that stands on its page', async () => {
  const app = await startApp();
  const page = await app.page();
  await page.evaluate(() => (location.hash = '#/settings/general'));
  const list = page.getByRole('navigation', { name: 'Settings' });
  const search = list.getByRole('searchbox');
  const wanted: [word: string, page: string][] = [
    ['theme', 'Appearance'],
    ['room tone', 'Pronunciation'],
    ['test a sentence', 'Pronunciation'],
    ['proxy', 'Network'],
    ['token', 'Credentials'],
    ['translator', 'Privacy'],
    ['takes to keep', 'Storage'],
    ['microphone', 'Permissions'],
    ['temporary', 'Storage'],
    ['model credits', 'About'],
    ['self-check', 'About'],
    ['made with', 'Usage'],
    ['current shortcut', 'Dictation'],
    ['provider', 'Writing help'],
    ['deepl', 'Credentials'],
    ['api key', 'Credentials'],
    ['graphics card', 'Performance'],
    ['speed and quality', 'Performance'],
    ['clear caches', 'Performance'],
    ['yt-dlp', 'Audio tools'],
    ['ports', 'Sharing'],
    ['uninstall', 'Storage'],
  ];
  for (const [word, title] of wanted) {
    await search.fill(word);
    await list.getByRole('link', { name: title, exact: true }).click();
    await page.getByRole('heading', { level: 1, name: title }).waitFor();
    // Only what follows the header counts, so the word in the search box or the list proves
    // nothing. The word becomes a pattern as it stands, so one with characters special to regular
    // expressions would need escaping.
    const found = page.locator('[data-slot=workspace-header] ~ div').getByText(new RegExp(word, 'i')).first();
    await found.waitFor().catch(() => expect.fail(`"${word}" doesn’t stand on the page ${title}`));
  }
});

test('every setting that the search names has the focus on its page once it is chosen', async () => {
  const app = await startApp();
  const page = await app.page();
  await page.evaluate(() => (location.hash = '#/settings/general'));
  const list = page.getByRole('navigation', { name: 'Settings' });
  const search = list.getByRole('searchbox');
  const found = list.locator('a ~ button');
  // Until the backend has said what it lacks the search offers that, too, and its rows still move.
  await search.fill('watermark');
  await list.getByRole('button', { name: 'Inaudible watermark' }).waitFor({ state: 'hidden' });
  // From the id that got the focus to the names that led there.
  const namesAt: Record<string, Set<string>> = {};
  // Each name has one of these letters.
  for (const letter of 'aeo') {
    await search.fill(letter);
    for (const [at, name] of (await found.allTextContents()).entries()) {
      if (Object.values(namesAt).some((names) => names.has(name))) continue;
      // A choice may change the list, and `at` is a position among the rows for this letter, so
      // the letter is entered again before the click.
      await search.fill(letter);
      await found.nth(at).click();
      const focused = page.locator('[data-slot=settings-column] [id]:focus');
      await focused.waitFor({ timeout: 10_000 }).catch(() => expect.fail(`"${name}" leads nowhere`));
      // Two names with the same id end up in one set, whose size of 2 then shows below that they
      // share a target.
      (namesAt[(await focused.getAttribute('id')) ?? ''] ??= new Set()).add(name);
    }
  }
  expect(Object.keys(namesAt).length).toBeGreaterThan(35);
  // A setting that isn't there leads to one above it. Only updates are missing from a copy that can't install them.
  const shared = Object.values(namesAt).filter(({ size }) => size > 1);
  expect(shared).toEqual([new Set(['Download updates automatically', 'Check now'])]);
});
