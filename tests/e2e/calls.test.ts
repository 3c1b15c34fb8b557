/*
 * Plays phone calls from the form in the window to their end, with a script that tells the service
 * how the other side behaves. Both tests begin in start, which makes the voice, fills in the form
 * and places the call, so they set in with a call already under way. They then disturb it through
 * the service's control routes. What the window shows is compared with the service's own record of
 * the call.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { CallRecord } from '#shared/wire/calls.ts';
import type { PhoneScript } from '#speech/control/phone-script.ts';
import type { Conditions } from '#speech/control/conditions.ts';
import { startApp } from '#tests/support/app.ts';
import { formOf } from '#tests/support/speech.ts';
import { speechControl } from '#tests/support/speech-control.ts';

const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

/**
 * The phone script has to be given at the launch, because the call is placed before start returns.
 * An empty script leaves the behaviour as it is.
 */
async function start(phone: PhoneScript) {
  const app = await startApp({
    env: {
      KESTRANE_BACKEND_CMD: JSON.stringify([process.execPath, SPEECH]),
      KESTRANE_SPEECH_CONTROL: speechControl({ phone }),
    },
  });
  const page = await app.page();
  const ask = (path: string, init?: RequestInit) => fetch(`http://127.0.0.1:${app.port}${path}`, init);
  const form = formOf({ name: 'Agent', kind: 'design', instruct: 'female, young adult' });
  expect((await ask('/profiles', { method: 'POST', body: form })).ok).toBe(true);
  // It may have read the voices a moment before.
  await page.reload();
  // Takes the first call of the list as the newest. There has to be one, which holds once start
  // has returned.
  const newest = async () => ((await (await ask('/calls')).json()) as { calls: CallRecord[] }).calls[0]!;
  // The phone script is sent again along with the rules, so the call goes on under the same
  // script.
  const rule = (...rules: Conditions['rules']) =>
    ask('/control', {
      method: 'PUT',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ conditions: { phone, rules } }),
    });
  await page.getByRole('link', { name: 'Workflows', exact: true }).click();
  await page.getByRole('button', { name: 'Calls', exact: true }).click();
  await page.getByRole('button', { name: 'Voice' }).getByText('Agent').waitFor();
  // Typed with spaces, the number has to appear without them on the button below: '+44 1632
  // 960123' becomes '+441632960123'.
  await page.getByRole('textbox', { name: 'Phone number' }).fill('+44 1632 960123');
  await page.getByRole('button', { name: 'Book a table' }).click();
  await page.getByRole('button', { name: 'Call +441632960123' }).click();
  await page.getByRole('button', { name: 'Call now' }).click();
  return { page, newest, rule, ask };
}

const said = (page: Page) => page.locator('[data-speaker] > p').allTextContents();

test('a call leads from the form to its summary, though its events break off again and again', async () => {
  const { page, newest, ask } = await start({});
  await page.getByText('Ringing').waitFor();
  const notice = page.getByText('Reconnecting. The call goes on.');
  // Each round waits for the notice to come and to go again, so the next cut hits a connection
  // that has been restored.
  for (let cuts = 0; cuts < 3; cuts++) {
    await ask('/control/cut', { method: 'POST' });
    await notice.waitFor();
    await notice.waitFor({ state: 'hidden' });
  }
  await page.getByText('The table for two is booked').waitFor({ timeout: 40_000 });
  const record = await newest();
  // Same texts in the same order: the cuts have neither lost a line nor shown one twice.
  expect(await said(page)).toEqual(record.transcript!.map(({ text }) => text));
  // count does not wait, so the button has to be gone already when the summary is there.
  expect(await page.getByRole('button', { name: 'Hang up', exact: true }).count()).toBe(0);

  await page.getByRole('button', { name: 'Incoming calls' }).click();
  await page.getByRole('radio', { name: 'AI assistant' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('dialog', { name: 'Incoming calls' }).waitFor({ state: 'hidden' });
  // Lets a call come in from outside. The answer to incoming calls has to be saved first, as done
  // above.
  expect((await ask('/control/phone', { method: 'POST' })).ok).toBe(true);
  await page.getByRole('button', { name: 'Live' }).click();
  await page.getByText('Incoming', { exact: true }).waitFor();
});

test('whoever takes a call over speaks in it, and hangs up while words are on their way', async () => {
  const { page, newest, rule } = await start({ ringMs: 100 });
  await page.locator('[data-speaker=agent]').first().waitFor();
  await page.getByRole('switch', { name: 'Take over' }).click();
  const field = page.getByRole('textbox', { name: 'What to say next' });
  await field.fill('One moment, please.');
  // The rule is bound to this one call, so its id is needed before anything is said.
  const { id } = await newest();
  // Holds the spoken words back for a minute. Hanging up therefore happens while they are on their
  // way, and the call has to end without waiting for them.
  await rule({ on: `POST /calls/${id}/say`, delayMs: 60_000 });
  await field.press('Enter');
  await page.getByRole('button', { name: 'Hang up', exact: true }).click();
  await expect.poll(async () => (await newest()).status).toBe('completed');
  await page.getByRole('button', { name: 'Call again' }).waitFor();
});
