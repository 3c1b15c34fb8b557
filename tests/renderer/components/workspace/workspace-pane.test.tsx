import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { WorkspacePane } from '#page/components/workspace/workspace-pane.tsx';

test('a pane that somebody opens gets the focus and gives it back; one that comes with the page takes none', async () => {
  function Page() {
    const [open, setOpen] = useState(true);
    return (
      <div style={{ display: 'flex', width: 1000 }}>
        <button type="button" onClick={() => setOpen(true)}>
          Edit
        </button>
        {open && (
          <WorkspacePane title="Edit voice" onClose={() => setOpen(false)}>
            <input aria-label="Name" />
          </WorkspacePane>
        )}
      </div>
    );
  }
  await render(<Page />);
  expect(document.activeElement).toBe(document.body);
  await page.getByRole('button', { name: 'Close' }).click();
  const opener = page.getByRole('button', { name: 'Edit' });
  opener.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('heading', { name: 'Edit voice' })).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(opener).toHaveFocus();
});
