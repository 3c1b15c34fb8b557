/*
 * Opens the question through a small host component and answers it by pointer and keyboard, with
 * actions that the tests settle by hand. That way a press, a cancel or a second opening can be
 * placed before or after the end of an action. The mocks record what the dialog reports to its
 * owner.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';

const confirm = page.getByRole('button', { name: 'Delete' });

/**
 * Holds the open state as a real owner would. The Ask button fills the window, so a test can press
 * it at the very point where the confirm button will appear. Opening sets the state directly, so
 * onOpenChange hears only what the dialog itself asks for.
 */
function Asking(props: { onConfirm: () => unknown; onCancel?: () => void; onOpenChange?: (open: boolean) => void }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" className="fixed inset-0" onClick={() => setOpen(true)}>
        Ask
      </button>
      <ConfirmDialog
        title="Delete voice"
        description="Delete “Tobias Renn”?"
        confirmLabel="Delete"
        {...props}
        open={open}
        onOpenChange={(next) => {
          props.onOpenChange?.(next);
          setOpen(next);
        }}
      />
    </>
  );
}

test('the action runs once however often confirm is pressed, and the question stays until it has ended', async () => {
  const action = Promise.withResolvers<void>();
  const onConfirm = vi.fn(() => action.promise);
  await render(<Asking onConfirm={onConfirm} />);
  await page.getByRole('button', { name: 'Ask' }).click();
  // Together with the next line these are three presses while the action is still pending; only
  // the first may start it.
  await confirm.dblClick();
  await confirm.click();
  expect(onConfirm).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  action.resolve();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Ask' })).toHaveFocus();
});

test('a double click that opens the question under the pointer does not answer it', async () => {
  const onConfirm = vi.fn();
  await render(<Asking onConfirm={onConfirm} />);
  const ask = page.getByRole('button', { name: 'Ask' });
  await ask.click();
  // The place of the confirm button is known only while the question is open, so it is opened
  // once, measured and cancelled first.
  const { x, y, width, height } = confirm.element().getBoundingClientRect();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Ask starts at the window's corner, so window coordinates serve as the position within it. The
  // second click of the pair lands where confirm has just appeared.
  await ask.dblClick({ position: { x: x + width / 2, y: y + height / 2 } });
  // A trial click waits until the button could be pressed but does not press it, so the check
  // below comes after the dialog has settled.
  await confirm.click({ trial: true });
  expect(onConfirm).not.toHaveBeenCalled();
});

test('a failed action leaves the question with its reason, and it can be tried again', async () => {
  const onConfirm = vi.fn().mockRejectedValueOnce(new Error('The voice is in use.')).mockResolvedValueOnce(undefined);
  await render(<Asking onConfirm={onConfirm} />);
  await page.getByRole('button', { name: 'Ask' }).click();
  await confirm.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The voice is in use.');
  await confirm.click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('an action that ends after its question was left does not close the next one', async () => {
  const action = Promise.withResolvers<void>();
  const [onCancel, onOpenChange] = [vi.fn(), vi.fn()];
  await render(<Asking onConfirm={() => action.promise} onCancel={onCancel} onOpenChange={onOpenChange} />);
  await page.getByRole('button', { name: 'Ask' }).click();
  await confirm.click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(onCancel).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Ask' }).click();
  // The first action ends while the second question is open. The single onOpenChange call so far
  // is from Cancel, and the end must add none.
  action.resolve();
  // Whatever follows from the end has happened by the next task.
  await new Promise((done) => setTimeout(done));
  expect(onOpenChange).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(onCancel).toHaveBeenCalledOnce();
  // One false is from Cancel and one from Escape. Escape leaves onCancel at its single call.
  expect(onOpenChange.mock.calls).toEqual([[false], [false]]);
});

test('a double click opens a question, and only a later press beside it closes that', async () => {
  const onOpenChange = vi.fn();
  await render(<Asking onConfirm={() => {}} onOpenChange={onOpenChange} />);
  await page.getByRole('button', { name: 'Ask' }).dblClick();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  expect(onOpenChange).not.toHaveBeenCalled();
  const beside = document.querySelector('[data-slot=dialog-overlay]')!;
  // A press too soon after the opening is ignored, so it is repeated until one counts. The result
  // must be exactly one false, with no report from the ignored presses.
  await expect
    .poll(async () => {
      await userEvent.click(beside, { position: { x: 5, y: 5 } });
      return onOpenChange.mock.calls;
    })
    .toEqual([[false]]);
});
