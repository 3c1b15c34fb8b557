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
    ['provider', 'LLM'],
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
    const found = page.locator('[data-slot=workspace-header] ~ div').getByText(new RegExp(word, 'i')).first();
    await found.waitFor().catch(() => expect.fail(`"${word}" doesn’t stand on the page ${title}`));
  }
});
