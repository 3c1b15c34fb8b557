/*
 * Opens the dialog for incoming calls with stored settings and checks what becomes of typed text
 * when settings arrive, a save succeeds or a save is refused. A small page component owns the
 * settings and the open state, and passes its setter out, so a test can play the part of a later
 * answer from the backend. Saves go to a scripted reply, and their bodies are collected.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { CallSettings } from '#shared/wire/calls.ts';
import { InboundSettings } from '#page/features/calls/inbound/inbound-settings.tsx';
import { tr } from '#page/i18n/index.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

const stored: CallSettings = {
  disclosure_template: '',
  inbound_mode: 'agent',
  inbound_brief: 'Take a message',
  allow_remote_control: false,
  from_number: '+15550100199',
};
const dialog = page.getByRole('dialog');
const brief = dialog.getByRole('textbox', { name: tr('calls.inbound_brief') });
const save = dialog.getByRole('button', { name: tr('common.save') });

/**
 * The same answer is given to each save. The bodies are noted first, so a refused one is recorded
 * too.
 */
async function show(answer: Answer) {
  const sent: unknown[] = [];
  answerRequests({
    'PUT /calls/settings': async (request) => {
      sent.push(await request.json());
      return answer;
    },
  });
  const onSaved = vi.fn();
  let arrive: (settings: CallSettings | undefined) => void = () => undefined;
  function Page() {
    const [settings, setSettings] = useState<CallSettings | undefined>(stored);
    const [open, setOpen] = useState(true);
    arrive = setSettings;
    return <InboundSettings open={open} onOpenChange={setOpen} settings={settings} onSaved={onSaved} />;
  }
  await showStudio({ pages: { '/calls': Page }, frame: Page });
  // The wrapper looks the setter up when it is called, so it reaches the one from the latest
  // render.
  return { sent, onSaved, arrive: (settings: CallSettings | undefined) => arrive(settings) };
}

test('what is being typed outlasts an equal answer, and gives way to another one', async () => {
  const { arrive } = await show({});
  await brief.fill('Take a message, and ask for the');
  // Another field has changed but the task is the same as before, so the typing stays. The next
  // arrival brings a different task and replaces it.
  arrive({ ...stored, disclosure_template: 'Hello' });
  await expect.element(brief).toHaveValue('Take a message, and ask for the');
  arrive({ ...stored, inbound_brief: 'From elsewhere' });
  await expect.element(brief).toHaveValue('From elsewhere');
  arrive(undefined);
  await expect.element(save).toBeDisabled();
});

test('the greeting can be chosen without losing the task of the agent', async () => {
  const answer = { ...stored, inbound_mode: 'greeting' };
  const { sent, onSaved } = await show({ body: answer });
  await brief.fill('Ask who it is ');
  await dialog.getByRole('radio', { name: tr('calls.inbound_greeting') }).click();
  await expect.element(brief).not.toBeInTheDocument();
  await dialog.getByRole('switch').click();
  await save.click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The task is sent although its field is hidden in this mode, and with its trailing space.
  // Fields this dialog doesn't edit are left out of the request.
  expect(sent).toEqual([{ inbound_mode: 'greeting', inbound_brief: 'Ask who it is ', allow_remote_control: true }]);
  // The callback gets the settings the backend returned, not the ones that were sent.
  expect(onSaved.mock.calls).toEqual([[answer]]);
});

test('a refused change stays for another try', async () => {
  const { onSaved } = await show({ status: 500, body: { detail: 'No such mode' } });
  await brief.fill('Ask who it is');
  await save.click();
  await expect.element(page.getByText('No such mode').first()).toBeVisible();
  await expect.element(brief).toHaveValue('Ask who it is');
  await expect.element(save).toBeEnabled();
  expect(onSaved).not.toHaveBeenCalled();
});
