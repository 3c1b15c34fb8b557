import { useState, type ReactNode } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { installFocusGuard } from '#page/app/guards/lost-focus.ts';

const button = (name: string) => page.getByRole('button', { name, exact: true });

/** Gone with its first press, and then what stands in `then`. */
function Once({ name, then }: { name: string; then?: ReactNode }) {
  const [done, setDone] = useState(false);
  return done ? then : <button onClick={() => setDone(true)}>{name}</button>;
}

/** As a setting that can't be changed until it is saved. */
function Slow() {
  const [busy, setBusy] = useState(false);
  const save = () => {
    // Disabling the control that has the focus takes it out of use for the keyboard; it comes back
    // 300 ms later.
    setBusy(true);
    setTimeout(() => setBusy(false), 300);
  };
  return (
    <select aria-label="Slow" disabled={busy} onChange={save}>
      <option>One</option>
      <option>Two</option>
    </select>
  );
}

test('the focus of a control that goes passes to what stands in its place', async () => {
  installFocusGuard();
  await render(
    <>
      <button>First</button>
      <section>
        <Once name="Collapse" then={<button>Expand</button>} />
        <p>
          <Once name="Close" />
        </p>
        <button data-variant="destructive">Delete</button>
        <button>Next</button>
      </section>
      <Slow />
    </>,
  );
  // Expand takes the very place of Collapse. Close leaves an empty paragraph, and its heir is Next
  // and not the nearer Delete, where another Enter would destroy something.
  for (const [pressed, heir] of [
    ['Collapse', 'Expand'],
    ['Close', 'Next'],
  ] as const) {
    button(pressed).element().focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(button(heir)).toHaveFocus();
  }

  const slow = page.getByRole('combobox', { name: 'Slow' });
  slow.element().focus();
  // Typing a letter picks the option Two, which fires the change and starts the save.
  await userEvent.keyboard('T');
  await expect.element(slow).toBeDisabled();
  await expect.element(slow).toBeEnabled();
  await expect.element(slow).toHaveFocus();
});
