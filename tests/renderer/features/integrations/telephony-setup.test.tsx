/*
 * Walks through the telephony setup page against a backend double that remembers what it is sent.
 * Each step of the page is a region with its own save button, and the tests compare what a step
 * shows with what `held.sent` recorded. The page saves through two routes, one for the telephony
 * state and one for the call settings, and the voice step uses both. Changes to `held` made before
 * `show` are part of the first load; later ones reach the page only with a new request, which is
 * why some tests invalidate the telephony query.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { CallSettings } from '#shared/wire/calls.ts';
import type { TwilioRefusal, TwilioState } from '#shared/wire/telephony.ts';
import { IntegrationPage } from '#page/features/integrations/detail/integration-page.tsx';
import { tr, type PlainKey } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { toneUrl } from '#tests/support/page/tone.ts';

const SID = `AC${'0a'.repeat(16)}`;
/**
 * A setup with nothing missing that is merely turned off, so each test has to spoil only the part
 * it is about.
 */
const ready: TwilioState = {
  enabled: false,
  account_sid: SID,
  has_auth_token: true,
  public_base_url: 'https://calls.example',
  webhook_url: 'https://calls.example/voice',
  voice_id: '',
  engine: '',
  greeting: 'We are out.',
  missing: [],
  limits: { max_greeting_chars: 600 },
  listener: { running: false },
  calls: { active: 0, max_concurrent: 2, recent: [] },
};
const callSettings: CallSettings = {
  disclosure_template: '',
  inbound_mode: 'greeting',
  inbound_brief: '',
  allow_remote_control: false,
  from_number: '',
};

/** A backend that keeps what it is sent, until it refuses. */
function backend() {
  // The copies are shallow: `calls`, `listener`, `limits` and `missing` are still those of the
  // constants above. Tests replace these whole and don't change them in place, or the change would
  // leak into the next test.
  const held = {
    state: { ...ready },
    settings: { ...callSettings },
    refusals: {} as { state?: Answer; settings?: Answer },
    sent: [] as Record<string, unknown>[],
  };
  const take = (kept: 'state' | 'settings') => async (request: Request) => {
    // The token is split off because the state never holds it, only whether there is one.
    const { auth_token, ...change } = (await request.json()) as Record<string, unknown>;
    // Recorded before any refusal, so `sent` lists attempts and not just what was accepted. The
    // token is added only if it was in the request, which lets a test tell an absent token from an
    // empty one.
    held.sent.push({ ...change, ...(auth_token !== undefined && { auth_token }) });
    const refusal = held.refusals[kept];
    if (refusal) return refusal;
    // An empty token removes the stored one: '' gives `has_auth_token: false`, 'a secret' gives
    // true. With no token in the request the last argument is `false`, which `Object.assign`
    // ignores.
    Object.assign(held[kept], change, auth_token !== undefined && { has_auth_token: auth_token !== '' });
    return { body: held[kept] };
  };
  // The two loading routes answer through functions, so they give what is held at the time of the
  // request, including what a test has changed since.
  answerRequests({
    'GET /api/integrations/twilio/state': () => ({ body: held.state }),
    'PUT /api/integrations/twilio/config': take('state'),
    'GET /calls/settings': () => ({ body: held.settings }),
    'PUT /calls/settings': take('settings'),
    'GET /calls/readiness': { body: [{ id: 'voice', ok: true }] },
    'GET /profiles': { body: [] },
    'GET /engines': { body: {} },
    'POST /api/integrations/twilio/test': async (request) => {
      // A preview is recorded in the same list as the saves, so a test can also see that listening
      // saved nothing.
      held.sent.push((await request.json()) as Record<string, unknown>);
      return { body: await (await fetch(toneUrl())).blob() };
    },
  });
  return held;
}

const at = (baseUrl: string) => ({ stage: 'ready', baseUrl, port: 3900, logTail: [] }) as never;
let held: ReturnType<typeof backend>;
let host: ReturnType<typeof bridgeDouble>;

beforeEach(() => {
  queryClient.clear();
  held = backend();
  host = bridgeDouble({ backend: { getStatus: async () => at('http://127.0.0.1:3900') } });
});
afterEach(() => vi.unstubAllGlobals());

const step = (title: PlainKey) => page.getByRole('region', { name: tr(title), exact: true });
/**
 * Locators look for their element only when used, so they can be made here before anything is
 * shown.
 */
const account = step('twilioIntegration.stepAccount');
const tunnel = step('twilioIntegration.stepTunnel');
const number = step('twilioIntegration.stepNumber');
const voice = step('twilioIntegration.stepVoice');
/**
 * Gives the options for `getByRole`, not a locator, so the same label can be sought in one step or
 * on the whole page. The match is exact because a short label such as the one for saving may be
 * part of a longer one.
 */
const button = (name: PlainKey) => ({ name: tr(name), exact: true });
const greeting = voice.getByLabelText(tr('twilioIntegration.greeting'), { exact: true });
const token = account.getByLabelText(tr('twilioIntegration.authToken'));
const saved = page.getByText(tr('common.saved'), { exact: true }).first();

async function show() {
  const { router } = await showStudio({
    pages: { '/': () => null, '/integrations/$slug': IntegrationPage },
    frame: () => (
      <main className="flex h-dvh flex-col">
        <Outlet />
      </main>
    ),
  });
  // The studio starts on an empty page, and the wait for the account step makes sure that the
  // setup has loaded before a test goes on.
  await router.navigate({ to: '/integrations/twilio' });
  await expect.element(account).toBeVisible();
}

const refused = (detail: TwilioRefusal | string) => {
  const refusal = { status: 422, body: { detail } };
  // Both routes refuse, so a test needn't know which of them a step saves to. The refusal stays
  // until `held.refusals` is replaced.
  held.refusals = { state: refusal, settings: refusal };
};

test('each refusal stands at the step that has caused it, and what was typed stays', async () => {
  await show();
  refused({ code: 'invalid_account_sid' });
  await account.getByLabelText(tr('twilioIntegration.accountSid')).fill('AC1');
  // Enter in the field has to submit the step just like its button.
  await userEvent.keyboard('{Enter}');
  await expect.element(account.getByRole('alert')).toHaveTextContent(tr('twilioIntegration.error_invalid_account_sid'));
  await expect.element(account.getByLabelText(tr('twilioIntegration.accountSid'))).toHaveValue('AC1');

  refused({ code: 'invalid_public_url' });
  await tunnel.getByRole('button', button('common.save')).click();
  await expect.element(tunnel.getByRole('alert')).toHaveTextContent(tr('twilioIntegration.error_invalid_public_url'));

  // A refusal in plain words has no code to translate, so it is shown as it came.
  refused('Not a number of yours');
  await number.getByRole('textbox').fill('+15550100199');
  await number.getByRole('button', button('common.save')).click();
  await expect.element(number.getByRole('alert')).toHaveTextContent('Not a number of yours');

  refused({ code: 'greeting_too_long' });
  await voice.getByRole('button', button('common.save')).click();
  await expect.element(voice.getByRole('alert')).toHaveTextContent(tr('twilioIntegration.error_greeting_too_long'));

  // Four refused saves have gone by, and none may have claimed success.
  await expect.element(saved).not.toBeInTheDocument();
});

test('what keeps calls from being turned on is told where it can be mended', async () => {
  await show();
  refused({ code: 'listener_failed' });
  await page.getByRole('button', button('twilioIntegration.turnOn')).click();
  await expect.element(tunnel.getByRole('alert')).toHaveTextContent(tr('twilioIntegration.error_listener_failed'));
  // The button that was pressed is outside the step at fault, so focus moves to that step's
  // heading.
  await expect.element(tunnel.getByRole('heading', { name: tr('twilioIntegration.stepTunnel') })).toHaveFocus();

  // The two missing fields belong to different steps. The message stands at the step of the first,
  // the account, and names both.
  refused({ code: 'incomplete', missing: ['auth_token', 'greeting'] });
  await page.getByRole('button', button('twilioIntegration.turnOn')).click();
  const fields = [tr('twilioIntegration.field_auth_token'), tr('twilioIntegration.field_greeting')].join(', ');
  await expect.element(account.getByRole('alert')).toHaveTextContent(tr('twilioIntegration.incomplete', { fields }));
});

test('the token is sent once, never over a line that others can read, and doesn’t show again', async () => {
  // With a token stored the page shows a note in place of the field, so the test starts without
  // one.
  held.state.has_auth_token = false;
  await show();
  const save = account.getByRole('button', button('twilioIntegration.saveAndCheck'));
  await token.fill('a secret');
  host.push('backend:status', at('http://192.168.1.7:3900'));
  await expect.element(token).toBeDisabled();
  await expect.element(token).toHaveAccessibleDescription(tr('integrationCatalog.apiInsecureHint'));
  await expect.element(save).toBeDisabled();
  expect(held.sent).toEqual([]);

  // Over https the step opens again, and the token typed before the lock is still there to be
  // sent.
  host.push('backend:status', at('https://studio.example'));
  await save.click();
  await expect.element(account.getByText(tr('twilioIntegration.authTokenStored'))).toBeVisible();
  // Replacing starts from an empty field, since the stored token can't be shown. Cancelling must
  // leave it stored, so the next save sends the account alone: an empty `auth_token` would delete
  // it.
  await account.getByRole('button', button('twilioIntegration.replace')).click();
  await expect.element(token).toHaveValue('');
  await account.getByRole('button', button('common.cancel')).click();
  await save.click();
  await expect.poll(() => held.sent).toEqual([{ account_sid: SID, auth_token: 'a secret' }, { account_sid: SID }]);
  // The answer to it would take the place of what comes next.
  await expect.element(save).toBeEnabled();

  // Turned on behind the page's back; the query has to be invalidated for the page to learn of it.
  held.state.enabled = true;
  await queryClient.invalidateQueries({ queryKey: queryKeys.telephony });
  await expect.element(page.getByRole('button', button('twilioIntegration.turnOff'))).toBeVisible();
  await account.getByRole('button', button('twilioIntegration.remove')).click();
  // Calls can't go on without a token, so removing it turns them off in the same request.
  await expect.poll(() => held.sent.at(-1)).toEqual({ auth_token: '', enabled: false });
});

test('what is typed outlasts newer answers, and the saving of other steps', async () => {
  await show();
  await greeting.fill('Back tomorrow.');
  // The new answer still carries the old greeting, 'We are out.', which must not overwrite the
  // field.
  await queryClient.invalidateQueries({ queryKey: queryKeys.telephony });
  await tunnel.getByRole('button', button('common.save')).click();
  await expect.element(saved).toBeVisible();
  await expect.element(greeting).toHaveValue('Back tomorrow.');
  // A step sends its own fields only, so the unsaved greeting isn't saved along with the address.
  expect(held.sent).toEqual([{ public_base_url: 'https://calls.example' }]);
});

test('what callers hear counts as saved once the backend has all of it', async () => {
  await show();
  const save = voice.getByRole('button', button('common.save'));
  await greeting.fill('Back tomorrow.');
  await voice.getByRole('button', button('twilioIntegration.modeAgent')).click();
  // Only the second route refuses: the greeting can be stored while the mode can't, and half a
  // save must not be reported as one.
  held.refusals.settings = { status: 500, body: { detail: 'No room left for calls' } };
  await save.click();
  await expect.element(voice.getByRole('alert')).toHaveTextContent('No room left for calls');
  await expect.element(saved).not.toBeInTheDocument();
  await expect.element(save).toHaveFocus();

  held.refusals = {};
  // Forgets the failed attempt, so that the list below holds the retry alone.
  held.sent.length = 0;
  await save.click();
  await expect.element(saved).toBeVisible();
  // The retry sends both parts again. With a greeting to store, the state goes first, so it is
  // there before the mode changes. The disclosure was empty, so the default text goes along with
  // the agent.
  expect(held.sent).toEqual([
    { voice_id: '', engine: '', greeting: 'Back tomorrow.' },
    { inbound_mode: 'agent', disclosure_template: tr('calls.disclosure_default') },
  ]);
});

test('the greeting goes once the agent answers in its place, and is missed while that can’t', async () => {
  await show();
  await voice.getByRole('button', button('twilioIntegration.modeAgent')).click();
  await greeting.fill('');
  await voice.getByRole('button', button('common.save')).click();
  await expect.element(saved).toBeVisible();
  // The first key tells the requests apart. Here the order is turned round: the agent takes over
  // before the greeting is emptied, so there is no moment in which callers are due a greeting that
  // is gone.
  expect(held.sent.map((change) => Object.keys(change)[0])).toEqual(['inbound_mode', 'voice_id']);
  await expect.element(voice.getByText(tr('twilioIntegration.step_done'))).toBeVisible();

  // The mode is still the agent, but the backend reports the greeting as missing, and the page has
  // to go by that report.
  Object.assign(held.state, { enabled: true, missing: ['greeting'], listener: { running: true } });
  await queryClient.invalidateQueries({ queryKey: queryKeys.telephony });
  await expect.element(page.getByText(tr('twilioIntegration.status_attention'))).toBeVisible();
  await expect.element(voice.getByText(tr('twilioIntegration.greetingNeeded'))).toBeVisible();
});

test('an account that the provider refuses shows at its step', async () => {
  // Account and token are both filled in, yet the step counts as open, because the provider's
  // refusal outweighs complete fields.
  held.state.account_refused = true;
  await show();
  await expect.element(account.getByText(tr('twilioIntegration.accountRefused'))).toBeVisible();
  await expect.element(account.getByText(tr('twilioIntegration.step_todo'))).toBeVisible();
});

test('a number is saved as it is dialled, and calls that go on are cut off only after a question', async () => {
  // One call in progress is what makes turning off ask first. The spread makes a new `calls`
  // object, so `ready` keeps its zero.
  Object.assign(held.state, { enabled: true, listener: { running: true }, calls: { ...ready.calls, active: 1 } });
  await show();
  await number.getByRole('textbox').fill('+1 (555) 010-0199');
  await number.getByRole('button', button('common.save')).click();
  // Spaces, brackets and hyphens are dropped and the leading plus is kept.
  await expect.poll(() => held.sent).toEqual([{ from_number: '+15550100199' }]);
  const turnOff = button('twilioIntegration.turnOff');
  await page.getByRole('button', turnOff).click();
  const question = page.getByRole('dialog', { name: tr('twilioIntegration.turnOffTitle') });
  await expect.element(question).toBeVisible();
  // Still just the number from above: the question alone must not send anything.
  expect(held.sent).toHaveLength(1);
  await question.getByRole('button', turnOff).click();
  await expect.poll(() => held.sent.at(-1)).toEqual({ enabled: false });
});

test('who answers changes what is missing', async () => {
  held.state.greeting = '';
  held.settings.inbound_mode = 'agent';
  const missing = () => (held.settings.inbound_mode === 'agent' ? [] : ['greeting']);
  // A getter works `missing` out for each answer from the mode held at that moment, as a fixed
  // list would not follow the save below. It stays enumerable so that it is part of the JSON, and
  // without a setter no test step may assign to it.
  Object.defineProperty(held.state, 'missing', { get: missing, enumerable: true });
  await show();
  const check = page.getByRole('button', { name: tr('twilioIntegration.check_voice') });
  await expect.element(check).toHaveTextContent(tr('twilioIntegration.step_done'));
  await expect.element(page.getByRole('button', button('twilioIntegration.turnOn'))).toBeVisible();
  await voice.getByRole('button', button('twilioIntegration.modeGreeting')).click();
  // The greeting is still empty, so choosing it over the agent makes the setup incomplete: turning
  // on gives way to continuing, and the check names what is missing.
  await voice.getByRole('button', button('common.save')).click();
  await expect.element(page.getByRole('button', button('twilioIntegration.continueSetup'))).toBeVisible();
  await expect.element(check).toHaveTextContent(tr('twilioIntegration.error_missing_greeting'));
});

test('the greeting is heard as it is typed, before anybody calls', async () => {
  await show();
  const hear = page.getByRole('button', button('twilioIntegration.test'));
  // A lone space is no greeting, so the button has to explain what it needs.
  await greeting.fill(' ');
  await expect.element(hear).toHaveAccessibleDescription(tr('twilioIntegration.previewNeedsGreeting'));
  await greeting.fill('Back soon.');
  await hear.click();
  await expect.element(page.getByRole('group', { name: tr('twilioIntegration.test') })).toBeVisible();
  // The preview carries the text from the field, not the stored 'We are out.', and as the only
  // entry it shows that nothing was saved for it.
  expect(held.sent).toEqual([{ text: 'Back soon.', voice_id: '', engine: '' }]);
});
