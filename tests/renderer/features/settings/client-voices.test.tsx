/*
 * Tests giving single MCP clients a voice of their own, against a small faked store of bindings.
 * The list answer returns what is stored at that moment, PUT appends to it and DELETE shortens it,
 * so the page shows a change only after reading the list again. One test goes through a failed
 * adding, a second try and a removal.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ClientVoiceSettings } from '#page/features/settings/mcp/client-voice-settings.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import type { ClientVoice } from '#shared/wire/client-voices.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const PATH = '/api/mcp/bindings';

test('a tool gets a voice of its own and gives it back; what was typed outlasts a failure', async () => {
  // The slash in the id tests the encoding of the address. The profile is not among the voices, so
  // the page has to show its bare id.
  let stored: ClientVoice[] = [{ client_id: 'desk/one', label: null, profile_id: 'deleted' }];
  const sent: unknown[] = [];
  // Taken one by one by PUT: the first try fails, the second succeeds.
  const answers = [{ status: 500, body: { detail: 'The disk is full' } }, { body: {} }];
  const made = answerRequests({
    'GET /profiles': { body: [voice('Ada')] },
    [`GET ${PATH}`]: () => ({ body: stored }),
    async [`PUT ${PATH}`](request) {
      const choice = (await request.json()) as ClientVoice;
      sent.push(choice);
      // Stored only on the second call, to match the order of the answers.
      if (sent.length === 2) stored = [...stored, choice];
      return answers.shift()!;
    },
    [`DELETE ${PATH}/desk%2Fone`]: () => {
      // Cuts off the first entry, which is desk/one because the new one was appended behind it.
      stored = stored.slice(1);
      return { status: 204 };
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: ClientVoiceSettings });
  await expect.element(page.getByText('deleted')).toBeVisible();

  const id = page.getByRole('textbox', { name: tr('settings.mcp_client_id') });
  const add = page.getByRole('button', { name: tr('settings.mcp_add'), exact: true });
  // Blanks alone count as no id.
  await id.fill('  ');
  await expect.element(add).toBeDisabled();
  await id.fill(' pen ');
  await page.getByRole('button', { name: tr('settings.mcp_voice_profile') }).click();
  await page.getByRole('option', { name: 'Ada' }).click();
  await add.click();
  await expect.element(page.getByText('The disk is full')).toBeVisible();
  // The field keeps the text as typed, blanks included, though the request carried "pen".
  await expect.element(id).toHaveValue(' pen ');
  await id.click();
  // Sends again from the field without choosing the voice anew, so the choice must have outlasted
  // the failure too.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('heading', { name: 'pen' })).toBeVisible();
  await expect.element(id).toHaveValue('');
  // Both tries sent the same thing, the trimmed id and the chosen voice.
  expect(sent).toEqual(Array(2).fill({ client_id: 'pen', label: null, profile_id: 'Ada' }));

  const remove = tr('settings.mcp_remove', { clientId: 'desk/one' });
  await page.getByRole('button', { name: remove }).click();
  // The button in the dialog has the same name as the one that opened it, so it is looked for
  // inside the dialog.
  await page.getByRole('dialog').getByRole('button', { name: remove }).click();
  await expect.element(page.getByRole('heading', { name: 'desk/one' })).not.toBeInTheDocument();
  // Unencoded, the slash would split the id into two parts of the path.
  expect(made).toContain(`DELETE ${PATH}/desk%2Fone`);
});
