/*
 * Checks the form for a new call by itself, from raw input to the request handed to onStart. The
 * form doesn't keep its own draft, so a wrapper holds it in state and feeds each change back.
 * Nothing reaches a backend here: the spy returned by show is the end of the path. Between the
 * form and that spy stands a dialog that has to be confirmed.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { CallDraft } from '#page/features/calls/new-call/call-draft.ts';
import { draftTexts } from '#page/lib/storage/use-draft.ts';
import { NewCallForm } from '#page/features/calls/new-call/new-call-form.tsx';
import { tr } from '#page/i18n/index.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

const own = voice('Ada', { verified_own_voice: true });
const EMPTY_DRAFT = draftTexts('new-call', '');
/**
 * Deliberately untidy: the number has spaces and a bracketed zero, the task has spaces around it.
 * The request is expected with the digits joined, the zero dropped and the task trimmed.
 */
const filled: CallDraft = { ...EMPTY_DRAFT, to: '+44 (0)20 7946 0142', brief: ' Book a table ', profileId: 'Ada' };
const number = page.getByRole('textbox', { name: tr('calls.number_label') });
const firstWords = page.getByRole('textbox', { name: tr('calls.first_line') });
const disclosure = page.getByRole('switch', { name: tr('calls.disclosure_toggle') });
const dialog = page.getByRole('dialog');

async function show(draft: CallDraft, { ready = true } = {}) {
  const onStart = vi.fn(() => Promise.resolve());
  function Form() {
    // Without this state the fields would fall back to the first draft after each key.
    const [now, change] = useState(draft);
    return (
      <main className="flex h-dvh flex-col">
        <NewCallForm
          draft={now}
          onChange={change}
          voices={[own]}
          disclosureTemplate="An AI is calling."
          ready={ready}
          starting={false}
          onStart={onStart}
          onCancel={() => {}}
        />
      </main>
    );
  }
  await showStudio({ pages: { '/calls': Form }, frame: Form });
  return onStart;
}

test('the number is told as it will be dialled before anybody is called', async () => {
  const onStart = await show(filled);
  await expect.element(page.getByText(tr('calls.number_country', { country: 'United Kingdom' }))).toBeVisible();
  await page.getByRole('button', { name: tr('calls.call_button', { number: '+442079460142' }) }).click();
  await expect.element(dialog).toHaveAccessibleName(tr('calls.confirm_title', { number: '+442079460142' }));
  // Cancel has the focus when the dialog opens, so a second Enter by habit closes it and calls
  // nobody.
  await expect.element(dialog.getByRole('button', { name: tr('common.cancel') })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onStart).not.toHaveBeenCalled();

  await number.click();
  // Enter in a field takes the same way as the button: it opens the dialog, not the call.
  await userEvent.keyboard('{Enter}');
  await dialog.getByRole('button', { name: tr('calls.confirm_call') }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(onStart.mock.calls).toEqual([
    [{ to: '+442079460142', brief: 'Book a table', profile_id: 'Ada', max_minutes: 5 }],
  ]);
});

test('the first words follow the settings until they are changed, and are left out only on request', async () => {
  const onStart = await show(filled);
  const call = async () => {
    await page.getByRole('button', { name: tr('calls.call_button', { number: '+442079460142' }) }).click();
    await dialog.getByRole('button', { name: tr('calls.confirm_call') }).click();
    await expect.element(dialog).not.toBeInTheDocument();
  };
  await expect.element(firstWords).toHaveValue('An AI is calling.');
  await firstWords.fill(' Hello from a machine. ');
  await call();
  await disclosure.click();
  await expect.element(page.getByText(tr('calls.disclosure_off_warning'))).toBeVisible();
  await call();
  // Switching the notice off and on again must bring back the words as typed, spaces included.
  await disclosure.click();
  await expect.element(firstWords).toHaveValue(' Hello from a machine. ');
  await expect.element(page.getByText(tr('calls.guard_own_words'))).toBeVisible();
  // Blank words count as unchanged. The warning about own words goes, and the request leaves the
  // field out, so the settings apply again.
  await firstWords.fill(' ');
  await expect.element(page.getByText(tr('calls.guard_own_words'))).not.toBeInTheDocument();
  await call();
  // Three calls, three cases: own words are sent trimmed, a notice switched off is sent as an
  // empty string, and words left to the settings are not sent.
  expect(onStart.mock.calls.map(([request]: unknown[]) => (request as { disclosure?: string }).disclosure)).toEqual([
    'Hello from a machine.',
    '',
    undefined,
  ]);
});

test('what is lacking is told once it helps, and nothing is called before', async () => {
  await show(EMPTY_DRAFT);
  await number.fill('555');
  await expect.element(page.getByText(tr('calls.number_hint'))).toBeVisible();
  // Three digits still get the general hint. With the fourth the number is long enough to be told
  // that it lacks its plus.
  await number.fill('5550');
  await expect.element(number).toHaveAccessibleDescription(tr('calls.number_missing_plus'));
  await number.fill('');
  // Trying to go on with an empty form is what turns the hint into a demand.
  await userEvent.keyboard('{Enter}');
  await expect.element(number).toHaveAccessibleDescription(tr('calls.number_required'));
  await expect.element(page.getByText(tr('calls.blocked_form'))).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('without the setup no call can be begun', async () => {
  await show(filled, { ready: false });
  const call = page.getByRole('button', { name: tr('calls.call_button', { number: '+442079460142' }) });
  await expect.element(call).toBeDisabled();
  await expect.element(call).toHaveAccessibleDescription(tr('calls.blocked_setup'));
  // A disabled button doesn't stop the Enter key in a field, so that way is tried separately.
  await number.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
});
