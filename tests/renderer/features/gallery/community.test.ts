/*
 * Checks the helpers behind the community voices on hand-made items: dropping duplicates,
 * searching, telling what is new and linking authors.
 */
import { expect, test } from 'vitest';
import {
  authorPage,
  isNew,
  searchCommunity,
  uniqueCommunityItems,
} from '#page/features/gallery/community/community.ts';
import { setAppLanguage } from '#page/i18n/index.ts';
import type { CommunityItem } from '#shared/wire/gallery.ts';

const item = (more: Partial<CommunityItem>): CommunityItem => ({ id: '1', type: 'preset', name: 'Ada', ...more });

test('a voice of two catalogues, or of two pages, shows once', () => {
  const items = [
    item({ _source_repo: 'a', instruct: 'female' }),
    item({ source: 'b', name: ' ADA ', instruct: 'female ' }),
    item({ id: '2', instruct: 'Female' }),
    item({ id: '2', name: 'Other' }),
  ];
  // The second repeats the first in another catalogue: same id, name and details, but for case and
  // outer spaces. The fourth repeats the third's id in the same catalogue, whatever its name. The
  // third has the first one's words but its own id, and stays.
  expect(uniqueCommunityItems(items)).toEqual([items[0], items[2]]);
});

test('a voice is found by its details as the page shows them', async () => {
  await setAppLanguage('de');
  const items = [item({ instruct: 'female, whisper' }), item({ instruct: 'male' })];
  expect(searchCommunity(items, 'flüsternd')).toEqual([items[0]]);
  // The language is shared, so it is put back for later tests.
  await setAppLanguage('en');
});

test('a voice is new for thirty days', () => {
  const now = Date.parse('2026-03-31T12:00:00Z');
  const days = ['2026-04-01', '2026-03-31', '2026-03-02', '2026-03-01', 'soon', undefined];
  // 2 March lies 29.5 days back, 1 March 30.5. A date to come, an unreadable one and none at all
  // do not count as new.
  expect(days.map((added_at) => isNew(item(added_at ? { added_at } : {}), now))).toEqual([
    false,
    true,
    true,
    false,
    false,
    false,
  ]);
});

test.for([
  ['a-b', true],
  ['ONDRELLE', false],
  ['x'.repeat(40), false],
  ['Ada Lovelace', false],
  [undefined, false],
] as const)('whether %s has a page: %s', ([author, linked]) => {
  expect(authorPage(author) !== null).toBe(linked);
});
