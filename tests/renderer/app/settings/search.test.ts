/*
 * Checks that everyday words in several languages lead to the right setting, by calling the search
 * directly without showing a page. An expected value is either the address of a page or the target
 * of one field on it.
 */
import { afterEach, expect, test } from 'vitest';
import { sectionsOf } from '#page/app/settings/page-sections.ts';
import { settingsPages } from '#page/app/settings/pages.ts';
import { findPages, matchesOf } from '#page/app/settings/search.ts';
import { type AppLocale, setAppLanguage, tr } from '#page/i18n/index.ts';

afterEach(() => setAppLanguage('en'));

test.each<[AppLocale, string, string]>([
  ['en', 'dark mode', 'theme-label'],
  ['en', 'font size', 'scale-label'],
  ['ru', 'обновление', '/settings/updates'],
  ['ru', 'произношение', '/settings/pronunciation'],
  ['uk', 'оновлень', '/settings/updates'],
  ['ja', '更新', '/settings/updates'],
  ['ja', '辞書', '/settings/pronunciation'],
  ['ja', 'ダークモード', 'theme-label'],
  ['ja', '文字の大きさ', 'scale-label'],
  ['ko', '다크 모드', 'theme-label'],
  ['ko', '글자 크기', 'scale-label'],
  ['ar', 'كلمة السر', '/settings/credentials'],
])('in %s the everyday word %j finds its setting', async (language, query, expected) => {
  // The search gets its texts through tr, so the language has to be in place first.
  await setAppLanguage(language);
  const found = findPages(tr, settingsPages, (page) => sectionsOf(page).flatMap(({ fields = [] }) => fields), query);
  // Addresses and field targets go into one list, so either kind can be expected. Other hits
  // beside it are allowed.
  expect(found.flatMap(matchesOf).flatMap(({ page, field }) => [page.to, field?.target])).toContain(expected);
});
