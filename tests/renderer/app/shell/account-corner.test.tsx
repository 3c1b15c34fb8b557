/*
 * Checks the room that title bars leave for whatever stands in the upper corner of the window. The
 * application publishes its width as the CSS property --corner-space on the root element, and the
 * tests compare that number with where buttons end. The slots are one shared object, so its
 * entries are copied beforehand and written back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { create } from 'zustand';
import { page } from 'vitest/browser';
import { slots } from '#page/app/slots.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const before = { ...slots };
/**
 * parseFloat drops the unit, and gives NaN while the property isn't set.
 */
const space = () => parseFloat(document.documentElement.style.getPropertyValue('--corner-space'));
afterEach(() => void Object.assign(slots, before));

test('title bars keep clear of what stands in the corner, as it comes and goes', async () => {
  answerRequests({});
  // A store lets the test show and hide the pill from outside the rendered tree.
  const usePill = create<{ shown: boolean }>(() => ({ shown: false }));
  const Pill = () => usePill().shown && <i className="inline-block w-20" />;
  // Set before the studio is shown, so that the corner renders this pill from the start.
  slots.updatePill = Pill;
  const { unmount } = await showStudio({ pages: { '/page': () => 'Page' } });
  await expect.poll(space).toBeGreaterThan(12);
  const alone = space();
  usePill.setState({ shown: true });
  // Its own width and the gap beside it.
  await expect.poll(space).toBe(alone + 88);
  await unmount();
  // The property has to go together with the corner, or bars would keep room for nothing.
  expect(space()).toBeNaN();
});

test('a pointer reaches the button that closes a pane below the corner', async () => {
  answerRequests({});
  const close = vi.fn<() => void>();
  await showStudio({
    pages: {
      '/page': () => (
        <div className="flex h-full">
          <div className="flex-1" />
          <WorkspacePane title="Edit voice" onClose={close}>
            A voice
          </WorkspacePane>
        </div>
      ),
    },
  });
  await expect.poll(space).toBeGreaterThan(12);
  // Were the corner lying over the button, it would take the click and close would not be called.
  await page.getByRole('button', { name: 'Close' }).click();
  expect(close).toHaveBeenCalledOnce();
});

test('in a narrow page only the first of its bars leaves room for the corner', async () => {
  answerRequests({});
  await page.viewport(640, 800);
  const Page = () => (
    <div className="flex h-full flex-col">
      <SecondarySidebar title="History" icon={null}>
        Takes
      </SecondarySidebar>
      <div>
        <WorkspaceHeader>Title</WorkspaceHeader>
      </div>
    </div>
  );
  await showStudio({ pages: { '/page': Page } });
  await expect.poll(space).toBeGreaterThan(12);
  const end = (name: string) => page.getByRole('button', { name }).element().getBoundingClientRect().right;
  // The corner begins at 640 minus its space. Collapse has to end before that line, while Search
  // may reach past it, as its bar stands lower.
  expect(end('Collapse')).toBeLessThan(640 - space());
  expect(end('Search')).toBeGreaterThan(640 - space());
});
