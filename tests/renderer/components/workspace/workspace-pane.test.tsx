/*
 * Checks where the focus goes when a pane opens and closes, and what makes room for it in a narrow
 * window. Both tests use the same small page, whose state alone decides whether the pane exists.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

/**
 * With `initially` the pane is there from the first render, without anybody having pressed Edit.
 */
function Page({ initially = false }) {
  const [open, setOpen] = useState(initially);
  return (
    <div style={{ display: 'flex' }}>
      <div style={{ flex: 1 }}>
        <button type="button" onClick={() => setOpen(true)}>
          Edit
        </button>
      </div>
      {open && (
        <WorkspacePane title="Edit voice" onClose={() => setOpen(false)}>
          <input aria-label="Name" />
        </WorkspacePane>
      )}
    </div>
  );
}

test('a pane that somebody opens gets the focus and gives it back; one that comes with the page takes none', async () => {
  await render(<Page initially />);
  expect(document.activeElement).toBe(document.body);
  await page.getByRole('button', { name: 'Close' }).click();
  const opener = page.getByRole('button', { name: 'Edit' });
  // The button needs the focus before the key is pressed, as that is the place the pane has to
  // give it back to.
  (await opener.findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('heading', { name: 'Edit voice' })).toHaveFocus();
  // One Tab leads from the heading to Close, so the pane can be left without the pointer.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(opener).toHaveFocus();
});

test('in a narrow window a pane takes the room of the library, and of the page where that is not enough', async () => {
  answerRequests({});
  await showStudio({ pages: { '/clone': () => <Page /> }, width: 900 });
  const opener = page.getByRole('button', { name: 'Edit' });
  const pane = page.getByRole('complementary', { name: 'Edit voice' });
  const library = (expanded: boolean) =>
    page.getByRole('complementary', { name: 'Voice', exact: true }).getByRole('button', { expanded });
  await expect.element(library(true)).toBeVisible();
  await opener.click();
  // At 900 pixels folding the library is enough, and the page stays beside the pane.
  await expect.element(library(false)).toBeVisible();
  await expect.element(opener).toBeVisible();

  await library(false).click();
  await expect.element(library(true)).toBeVisible();
  // With the library unfolded again, the page gives way and the pane stays.
  await expect.element(opener).not.toBeInTheDocument();
  await expect.element(pane).toBeVisible();
  await pane.getByRole('button', { name: 'Close' }).click();
  // The button was out of reach while the pane was open, yet it must get the focus once it is
  // back.
  await expect.element(opener).toHaveFocus();
});
