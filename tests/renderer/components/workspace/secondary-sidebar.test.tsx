/*
 * Shows the sidebar inside the studio and checks its two views, its title and its folding. The
 * pages given to the studio are small components made for one test, so the state that matters sits
 * either in the sidebar or in the page around it.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { showStudio } from '#tests/support/page/studio.tsx';

test('the second view is made when first chosen, and keeps its state while hidden', async () => {
  // The library is a function that gets told whether it is visible. As a spy it shows both that it
  // wasn't called too early and what it was told last.
  const library = vi.fn((visible: boolean) => <input aria-label="Find" data-visible={visible} />);
  await showStudio({
    pages: {
      '/design': () => (
        <SecondarySidebar title="Design" icon={<i />} library={library} libraryLabel="Saved" tabsInHeader>
          Controls
        </SecondarySidebar>
      ),
    },
  });
  const tab = (name: string) => page.getByRole('tab', { name });
  const field = page.getByRole('textbox', { name: 'Find' });
  expect(library).not.toHaveBeenCalled();
  (await tab('Design').findElement()).focus();
  // End moves to the last tab and chooses it as well, since the field of the second view can be
  // filled right after.
  await userEvent.keyboard('{End}');
  await expect.element(tab('Saved')).toHaveFocus();
  await field.fill('night train');
  await tab('Design').click();
  await expect.element(page.getByText('Controls')).toBeVisible();
  // The hidden view is still rendered, with false. The field is uncontrolled, so its text would be
  // lost if it were taken out and made again.
  expect(library.mock.lastCall).toEqual([false]);
  await tab('Saved').click();
  await expect.element(field).toHaveValue('night train');
});

test('it does not repeat the title of its page', async () => {
  const Page = () => {
    // The spaces around the title must not keep it from counting as the same as the sidebar's.
    const [title, setTitle] = useState(' Gallery ');
    return (
      <>
        <WorkspaceHeader>
          <h1>{title}</h1>
          <button type="button" onClick={() => setTitle('Voices')}>
            Rename
          </button>
        </WorkspaceHeader>
        <SecondarySidebar title="Gallery" icon={<i />}>
          Controls
        </SecondarySidebar>
      </>
    );
  };
  await showStudio({ pages: { '/gallery': Page } });
  // The level tells the sidebar's heading from the h1 of the page. It stays there for screen
  // readers even while it is out of sight.
  const heading = page.getByRole('heading', { name: 'Gallery', level: 2 });
  await expect.element(heading).toHaveClass('sr-only');
  await page.getByRole('button', { name: 'Rename' }).click();
  await expect.element(heading).not.toHaveClass('sr-only');
});

test('its owner decides whether it folds, and the pointer finds its edge', async () => {
  const onCollapsedChange = vi.fn();
  await showStudio({
    pages: {
      '/design': () => (
        <SecondarySidebar title="Design" icon={<i />} collapsed={false} onCollapsedChange={onCollapsedChange}>
          Controls
        </SecondarySidebar>
      ),
    },
  });
  const edge = await page.getByRole('separator').findElement();
  const { right, top } = edge.parentElement!.getBoundingClientRect();
  // Asks which element lies on top one pixel inside the right border, so an edge covered by
  // something else would fail.
  expect(document.elementFromPoint(right - 1, top + 20)).toBe(edge);
  await page.getByRole('button', { name: 'Collapse' }).click();
  expect(onCollapsedChange).toHaveBeenCalledWith(true);
  // The owner never changes `collapsed`, so the sidebar may only ask and has to stay open.
  await expect.element(page.getByText('Controls')).toBeVisible();
});
