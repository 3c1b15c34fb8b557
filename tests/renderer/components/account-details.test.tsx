/*
 * Checks the account details on their own, with the state and the callbacks handed in: editing the
 * display name, showing the address when there is no name, and retrying after a failed load.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AccountDetails } from '#page/components/account/account-details.tsx';
import type { AccountProfile, AccountState } from '#shared/wire/account.ts';

/**
 * A null profile stays null, for details that didn't load; any other is laid over defaults that
 * have an address but no name. The cast allows for the fields left out.
 */
const signedIn = (profile: Partial<AccountProfile> | null, profileError: string | null = null) =>
  ({
    signedIn: true,
    profileError,
    profile: profile && { displayName: null, email: 'ada@quill.example', avatarUrl: null, ...profile },
    links: { profile: 'https://cloud.test/profile' },
  }) as AccountState;
const button = (name: string) => page.getByRole('button', { name });

test('a name is saved tidied up; one that is refused stays to be mended', async () => {
  // Only the first call is refused; later ones go through.
  const onRename = vi.fn<(name: string) => Promise<void>>().mockRejectedValueOnce(new Error('refused'));
  await render(<AccountDetails state={signedIn({ displayName: 'Ada Quill' })} onRename={onRename} />);
  await expect.element(page.getByRole('group', { name: 'Signed in as Ada Quill' })).toBeVisible();
  await userEvent.click(button('Edit name'));
  // Enter in the unchanged field ends the editing without a save and puts the focus back on the
  // button, so the next Enter opens the field again.
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Edit name')).toHaveFocus();
  expect(onRename).not.toHaveBeenCalled();

  await userEvent.keyboard('{Enter}');
  const field = page.getByRole('textbox', { name: 'Display name' });
  await userEvent.fill(field, '   ');
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.fill(field, '  Ada   Lark ');
  await userEvent.click(button('Save'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('could not be saved');
  // After the refusal the field still holds the text as typed, not the tidied form that was sent.
  await expect.element(field).toHaveValue('  Ada   Lark ');
  await userEvent.click(button('Save'));
  await expect.element(button('Edit name')).toBeVisible();
  // Both attempts sent the same name, with the outer spaces cut and the three inner ones made one.
  expect(onRename.mock.calls).toEqual([['Ada Lark'], ['Ada Lark']]);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('without a name the address stands there once, and details that failed to load can be asked for again', async () => {
  const { rerender } = await render(<AccountDetails state={signedIn({})} />);
  // With no name the address takes its place as the heading, and must not be repeated below it.
  expect(page.getByText('ada@quill.example').elements()).toHaveLength(1);
  const onRetry = vi.fn<() => Promise<void>>(async () => {});
  // The code "offline" is turned into a sentence for the user, and Retry is offered with it.
  await rerender(<AccountDetails state={signedIn(null, 'offline')} onRetry={onRetry} />);
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('could not be loaded: Ondrelle Cloud does not answer');
  await userEvent.click(button('Retry'));
  expect(onRetry).toHaveBeenCalledOnce();
});
