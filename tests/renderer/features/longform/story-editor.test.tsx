import { Outlet } from '@tanstack/react-router';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { StoryEditor } from '#page/features/longform/stories/stories-workspace.tsx';
import { tr } from '#page/i18n/index.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { blankLongformDraft } from '#page/lib/longform/restore-draft.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

const profiles = ['Mara Ellison', 'Tobias Renn', 'Ines Calder'].map((name) => voice(name));
const cast = [
  { id: 'ida', name: 'Ida', color: '#fabd2f', profileId: 'Ines Calder' },
  { id: 'henning', name: 'Henning', color: '#d3869b', profileId: null },
];

async function show(given: Partial<LongformDraft> = {}) {
  let now = { ...blankLongformDraft(), cast, ...given };
  function Story() {
    const [draft, setDraft] = useState(now);
    now = draft;
    return (
      <div className="flex h-dvh flex-col [--column:44rem] [--margin:1.5rem]">
        <PageColumn>
          <StoryEditor
            draft={draft}
            profiles={profiles}
            disabled={false}
            onChange={(patch) => setDraft((old) => ({ ...old, ...patch }))}
          />
        </PageColumn>
      </div>
    );
  }
  await showStudio({ pages: { '/stories': Story }, frame: Outlet });
  return { draft: () => now, texts: () => now.lines.map(({ text }) => text) };
}
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a story is written, split, joined and put in order from the keyboard alone', async () => {
  const { texts } = await show();
  await button(tr('stories.addFirst')).click();
  await userEvent.keyboard('One two{ArrowLeft}{ArrowLeft}{ArrowLeft}{Enter}');
  expect(texts()).toEqual(['One', 'two']);
  await userEvent.keyboard('and {ArrowUp}!{Alt>}{ArrowDown}{/Alt}?');
  expect(texts()).toEqual(['and two', 'One!?']);
  await userEvent.keyboard('{Home}{Backspace}, ');
  expect(texts()).toEqual(['and two , One!?']);
});
