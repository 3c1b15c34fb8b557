import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';

test('whoever uses the keyboard learns too why a button is disabled', async () => {
  const onClick = vi.fn();
  await render(
    <DisabledReason reason="The recording is gone.">
      {(reason) => (
        <Button disabled aria-describedby={reason} onClick={onClick}>
          Save voice
        </Button>
      )}
    </DisabledReason>,
  );
  const button = page.getByRole('button', { name: 'Save voice' });
  await userEvent.tab();
  await expect.element(button).toHaveFocus();
  await expect.element(button).toHaveAccessibleDescription('The recording is gone.');
  await expect.element(page.getByText('The recording is gone.').last()).toBeVisible();
  expect(page.getByText('The recording is gone.').elements()).toHaveLength(2);
  await userEvent.keyboard('{Enter}');
  expect(onClick).not.toHaveBeenCalled();
});
