/*
 * Checks `holdsWork`, which tells whether opening something else would lose work from the current
 * draft. Each case puts a draft into the longform session with `replaceLongform`; where a saved
 * copy or the known voices matter, they are placed in the query cache first, because the answer
 * depends on both.
 */
import { expect, test } from 'vitest';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { blankLongformDraft, type LongformDraft } from '#page/lib/longform/draft.ts';
import { editLongform, replaceLongform } from '#page/lib/longform/longform-session.ts';
import { holdsWork } from '#page/lib/projects/open-project.ts';
import { voice } from '#tests/support/page/voices.ts';

/**
 * The text is a single space, so a script holding just this line still counts as empty, while 'Hi'
 * in its place counts as work.
 */
const line = { id: '1', character: '', text: ' ', profileId: null };

test.for<[boolean, Partial<LongformDraft>]>([
  [false, {}],
  [false, { lines: [line] }],
  [true, { lines: [{ ...line, text: 'Hi' }] }],
  [true, { importText: 'Ida: Hi' }],
  [true, { title: 'Tale' }],
  [true, { cast: [{ id: 'a', name: 'Ida', profileId: null }] }],
  [true, { metadata: { author: 'Ida' } }],
  [true, { cover: { path: 'a.png', name: 'a.png' } }],
])('something would be lost: %s, with %o', ([lost, draft]) => {
  replaceLongform('stories', draft);
  expect(holdsWork('stories')).toBe(lost);
});

test('a voice that was chosen of several would be lost, one that was the only one would not', () => {
  const draft = { ...blankLongformDraft(), title: 'Tale', projectId: 'p' };
  queryClient.setQueryData(queryKeys.longformProjects, [{ id: 'p', name: 'Tale', mode: 'stories', draft }]);
  // The open draft differs from the saved one in its voice. With 'ida' as the sole profile that is
  // no choice of the user's; once 'bo' is there too, the same draft counts as changed.
  replaceLongform('stories', { ...draft, voice: 'ida' });
  queryClient.setQueryData(queryKeys.profiles, [voice('ida')]);
  expect(holdsWork('stories')).toBe(false);
  queryClient.setQueryData(queryKeys.profiles, [voice('ida'), voice('bo')]);
  expect(holdsWork('stories')).toBe(true);
});

test('nothing is lost of a story that is saved as it stands', () => {
  const draft = { ...blankLongformDraft(), title: 'Tale', projectId: 'p' };
  queryClient.setQueryData(queryKeys.longformProjects, [{ id: 'p', name: 'Tale', mode: 'stories', draft }]);
  replaceLongform('stories', draft);
  expect(holdsWork('stories')).toBe(false);
  editLongform('stories', { title: 'Another tale' });
  expect(holdsWork('stories')).toBe(true);
});
