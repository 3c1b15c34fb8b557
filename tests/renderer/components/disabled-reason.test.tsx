/*
 * Checks that a disabled button can still explain itself. The wrapper hands its child the id for
 * aria-describedby, and the button stays reachable by keyboard, so the reason arrives both as an
 * accessible description and as a visible bubble. The second test follows a button that becomes
 * disabled through its own click and separates keeping the focus from opening the bubble unasked.
 */
import { useState } from 'react';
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
  // With the bubble open the reason stands in the page twice, which is why the check above picks
  // the last one.
  expect(page.getByText('The recording is gone.').elements()).toHaveLength(2);
  await userEvent.keyboard('{Enter}');
  expect(onClick).not.toHaveBeenCalled();
});

test('a button that has done its work keeps the focus, and nobody who points at it is told unasked what it lacks now', async () => {
  function Saving() {
    const [name, setName] = useState('Ada');
    const [busy, setBusy] = useState(false);
    // The button is disabled first because it is busy and then because the name is empty. The name
    // is cleared before busy ends, so it is not enabled in between.
    const save = () => {
      setBusy(true);
      setTimeout(() => {
        setName('');
        setBusy(false);
      }, 50);
    };
    return (
      <DisabledReason reason={name ? null : 'Enter a name first.'}>
        {(reason) => (
          <Button disabled={busy || !name} aria-describedby={reason} onClick={save}>
            Save
          </Button>
        )}
      </DisabledReason>
    );
  }
  await render(
    <>
      <p>Elsewhere</p>
      <Saving />
    </>,
  );
  const button = page.getByRole('button', { name: 'Save' });
  const bubble = () => document.querySelectorAll('[data-slot=tooltip-content]').length;
  await button.click();
  await expect.element(button).toHaveAccessibleDescription('Enter a name first.');
  await expect.element(button).toHaveFocus();
  await button.hover({ force: true, position: { x: 5, y: 5 } });
  // A poll for zero would succeed at once. The fixed wait gives a delayed bubble time to appear
  // before the count is taken.
  await new Promise((done) => setTimeout(done, 900));
  expect(bubble()).toBe(0);
  // The pointer has to leave and come back; that new hover counts as asking, and now one bubble
  // must open.
  await page.getByText('Elsewhere').hover();
  await button.hover({ force: true });
  await expect.poll(bubble).toBe(1);
});
