/*
 * Drives the calls page in a real browser, inside the studio, against a small call service that
 * lives in memory. The show function below holds that service: what the page posts changes the
 * records and settings that its later reads get back. Four variables shared by the whole file let
 * a test hold an answer open, or make a read fail, while the page is already up. A test usually
 * shows the page, fills the form, places a call and then checks focus, fields and the requests
 * sent. Several tests move to the workflows page and back, because calls and typed text have to
 * outlast a change of page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { CallRecord, NewCallRequest } from '#shared/wire/calls.ts';
import { CallsPage } from '#page/features/calls/calls-page.tsx';
import { makeCallWorkflow } from '#page/features/workflows/document/make.ts';
import { setLibrary } from '#page/features/workflows/document/library-store.ts';
import { WorkflowsPage } from '#page/features/workflows/canvas/workflows-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { writeDraft } from '#page/lib/storage/local-store.ts';
import { toast } from '#page/lib/toast.ts';
import { callRecord, listenToCalls } from '#tests/support/page/call-events.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { voice } from '#tests/support/page/voices.ts';

// The query client and the draft of the form are kept outside the page, so one test's list or
// half-typed call would show up in the next one.
beforeEach(() => {
  queryClient.clear();
  writeDraft('new-call', null);
  listenToCalls();
});
afterEach(() => {
  // A test that holds a call open leaves its own function here. Without the reset the next test's
  // call would wait for an answer nobody gives.
  modelReady = () => Promise.resolve();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The fields of a finished call. They are spread into a new record, or assigned to a live one to
 * end it in the middle of a test.
 */
const over = { status: 'completed', ended_at: 60, duration_s: 42, outcome: 'done', summary: 'Open until six.' };

/**
 * Both faults are read at the moment of each answer, so a test can mend a read while the page
 * keeps asking. Empty means the read succeeds. The hooks above don't touch them: a test that sets
 * one empties it again itself.
 */
let listFault = '';
let recordFault = '';
/**
 * Holds the resolver of the sentence being spoken. Calling it lets the pending request to say
 * something end.
 */
let spoken = () => {};
/**
 * Decides how long placing a call takes and how it ends. It gets the signal of the request, so a
 * test can let a cancelled request either fail or come through all the same.
 */
let modelReady: (signal: AbortSignal) => Promise<void> = () => Promise.resolve();

/** The page as a backend that is ready for calls lets it be. */
async function show(
  calls: CallRecord[],
  { width = 1600, first = '/calls', firstWords = 'This is a machine, for {name}.' } = {},
) {
  // Bodies in the order they came, noted before the wait for the model. A test can therefore tell
  // that a request has arrived while its answer is still open.
  const placed: NewCallRequest[] = [];
  let refusal = '';
  // Kept between requests: a change is merged in, and the next read returns it. A saved name thus
  // reaches the first words without losing the template.
  let settings = { disclosure_template: firstWords, user_name: '' };
  const requests = answerRequests({
    'GET /calls/settings': () => ({ body: settings }),
    'PUT /calls/settings': async (request) => ({ body: (settings = { ...settings, ...(await request.json()) }) }),
    'GET /calls': async () => {
      // Long enough for the page to show that it is being read.
      await new Promise((resolve) => setTimeout(resolve, 50));
      return listFault ? { status: 500, body: { detail: listFault } } : { body: { calls } };
    },
    'GET /calls/readiness': { body: [{ id: 'voice', ok: true }] },
    'GET /profiles': {
      body: [voice('Else'), voice('Mara', { verified_own_voice: true }), voice('Ida', { kind: 'design' })],
    },
    ...Object.fromEntries(
      ['old', 'live', 'new'].map((id) => [
        `GET /calls/${id}`,
        () =>
          recordFault ? { status: 500, body: { detail: recordFault } } : { body: calls.find((call) => call.id === id) },
      ]),
    ),
    'POST /calls/live/say': async () => {
      // The answer waits until the test calls spoken, which gives it time to leave the page while
      // the sentence is on its way.
      await new Promise<void>((resolve) => (spoken = resolve));
      return { body: {} };
    },
    'POST /calls/new/hangup': () => {
      // Changes the record inside the shared list, so that both the list and the single record
      // report the end. New calls are put in front, so with several of the same id the latest is
      // the one found.
      Object.assign(
        calls.find(({ id }) => id === 'new')!,
        { status: 'canceled', ended_at: 60 },
      );
      return { status: 204 };
    },
    'POST /calls': async (request) => {
      placed.push((await request.json()) as NewCallRequest);
      // If this rejects, the lines below don't run and no call comes into being. If it resolves
      // after an abort, the call exists although the page has given it up.
      await modelReady(request.signal);
      const call = callRecord({ id: 'new', status: 'queued', brief: placed.at(-1)!.brief, transcript: [] });
      // The record joins the list before the refusal is looked at. A 504 therefore stands for a
      // call that was made but whose answer got lost.
      calls.unshift(call);
      return refusal ? { status: 504, body: { detail: refusal } } : { body: { call } };
    },
  });
  const pages = { '/calls': CallsPage, '/workflows': WorkflowsPage };
  // Object keys keep their order, so the page asked for is listed first.
  await showStudio({ pages: first === '/calls' ? pages : { '/workflows': WorkflowsPage, '/calls': CallsPage }, width });
  // The refusal is a local variable, so a test needs this function to change it between two calls.
  return { placed, requests, refuse: (detail: string) => (refusal = detail) };
}

/**
 * Locators look for their element when they are used, not when they are made. That is why they can
 * be built before any page is shown and stay good after a change of page.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name });
const field = (name: string) => page.getByRole('textbox', { name });
const history = page.getByRole('list', { name: tr('calls.history') });
/**
 * The exact match keeps out regions whose longer name merely contains this one.
 */
const call = () => page.getByRole('region', { name: tr('calls.call'), exact: true });

/**
 * Expects a form that already holds the number under which the button is looked up. It returns
 * once the dialog has closed and doesn't wait for the call to be answered, so callers that need
 * the request poll for it.
 */
async function place() {
  await button(tr('calls.call_button', { number: '+442079460142' })).click();
  await button(tr('calls.confirm_call')).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
}

test('a call is placed as it was prepared, heads the list and can be made again', async () => {
  const { placed, refuse } = await show([callRecord({ ...over, id: 'old', brief: 'Ask for the hours.' })]);
  await field(tr('calls.number_label')).fill('+44 20 7946 0142');
  await field(tr('calls.brief_label')).fill('Book a table');
  // No name is saved, so the placeholder is filled from the voice. The test picks none: Mara is
  // the one voice marked as a verified own voice, and the request below carries her as well.
  await expect.element(field(tr('calls.first_line'))).toHaveValue('This is a machine, for Mara.');
  refuse('Gateway timeout');
  const failures = vi.spyOn(toast, 'error');
  await place();
  await expect.poll(() => failures.mock.calls).toHaveLength(1);
  // The answer was lost, but not the call.
  await expect.element(history.getByText('Book a table')).toBeVisible();
  await expect.element(field(tr('calls.brief_label'))).toHaveValue('Book a table');

  refuse('');
  // With includeHidden the switch is still found when the form is hidden from the accessibility
  // tree, as it may be while a call is shown.
  const notice = page.getByRole('switch', { name: tr('calls.disclosure_toggle'), includeHidden: true });
  await notice.click();
  await place();
  await expect.element(call().getByText(tr('calls.phase_dialing'))).toBeVisible();
  await expect.element(call()).toHaveFocus();
  const request = { to: '+442079460142', brief: 'Book a table', profile_id: 'Mara', max_minutes: 5 };
  // The first request has no disclosure at all, because the words of the settings were left as
  // they were. The second has an empty one, because the notice was switched off. An absent field
  // and an empty one mean different things.
  expect(placed).toEqual([request, { ...request, disclosure: '' }]);
  // Whoever goes on calling has decided about it.
  await expect.element(notice).not.toBeChecked();

  await history.getByText('Ask for the hours.').click();
  await expect.element(page.getByText('Open until six.')).toBeVisible();
  await button(tr('calls.call_again')).click();
  await expect.element(field(tr('calls.brief_label'))).toHaveValue('Ask for the hours.');
  // The record hides the number.
  await expect.element(field(tr('calls.number_label'))).toHaveValue('');
  await expect.element(field(tr('calls.number_label'))).toHaveFocus();
  await expect.element(notice).not.toBeChecked();
});

// Switching the notice off lasts while the page stays open, even after the call has been placed.
// Leaving the page and returning to the emptied form turns it on again.
test('whoever comes back to an empty form finds the notice on again', async () => {
  await show([]);
  const notice = page.getByRole('switch', { name: tr('calls.disclosure_toggle'), includeHidden: true });
  await field(tr('calls.number_label')).fill('+44 20 7946 0142');
  await field(tr('calls.brief_label')).fill('Book a table');
  await notice.click();
  await place();
  await expect.element(call()).toHaveFocus();
  await expect.element(notice).not.toBeChecked();
  await page.getByRole('link', { name: tr('workflows.canvas') }).click();
  await button(tr('calls.title')).click();
  await expect.element(notice).toBeChecked();
});

test('a call that is being placed stays so on every page, can be given up, and leaves what is typed meanwhile', async () => {
  let answer = () => {};
  // Each request replaces answer with its own resolver, so the call to answer further down settles
  // the third request. An abort rejects instead, and then no record is made.
  modelReady = (signal) =>
    new Promise((resolve, reject) => {
      answer = resolve;
      signal.addEventListener('abort', () => reject(signal.reason as Error));
    });
  // An earlier test spies on the same method, so the calls counted there are cleared before this
  // one expects none.
  const failures = vi.spyOn(toast, 'error').mockClear();
  const { placed, requests } = await show([]);
  await field(tr('calls.number_label')).fill('+44 20 7946 0142');
  await field(tr('calls.brief_label')).fill('Book a table');
  await place();
  await button(tr('common.cancel')).click();
  await expect.element(button(tr('calls.call_button', { number: '+442079460142' }))).toBeEnabled();
  await expect.element(field(tr('calls.brief_label'))).toHaveValue('Book a table');
  expect(failures).not.toHaveBeenCalled();

  // The answer is out already, and the telephone rings.
  const obey = modelReady;
  // Here the abort lets the request succeed: the call is made just as it is being given up.
  // Cancelling then has to hang up the new call, which the request list shows.
  modelReady = (signal) => new Promise((resolve) => signal.addEventListener('abort', () => resolve()));
  await place();
  // The body is noted in the same step that attaches the abort listener. Waiting for the second
  // one makes sure that the cancel is heard.
  await expect.poll(() => placed).toHaveLength(2);
  await button(tr('common.cancel')).click();
  await expect.poll(() => requests).toContain('POST /calls/new/hangup');
  await expect.element(button(tr('calls.call_button', { number: '+442079460142' }))).toBeEnabled();
  modelReady = obey;

  await place();
  await expect.poll(() => placed).toHaveLength(3);
  await page.getByRole('link', { name: tr('workflows.canvas') }).click();
  await button(tr('calls.title')).click();
  await expect.element(button(tr('calls.starting'))).toBeDisabled();
  await field(tr('calls.brief_label')).fill('Order flowers');
  answer();
  await expect.element(call()).toHaveFocus();
  await page.getByRole('button', { name: tr('calls.new_call') }).click();
  // The task was changed while the call was being placed, so it stays. The number was not touched
  // and belonged to that call, so it is gone.
  await expect.element(field(tr('calls.brief_label'))).toHaveValue('Order flowers');
  await expect.element(field(tr('calls.number_label'))).toHaveValue('');
});

test('the name of who calls is kept once it is typed, and first words say it', async () => {
  await show([]);
  await field(tr('calls.client_name')).fill(' Ines ');
  // Leaving the field is what saves the name. The spaces around it are dropped before it enters
  // the first words.
  await userEvent.tab();
  await expect.element(field(tr('calls.first_line'))).toHaveValue('This is a machine, for Ines.');
});

test('as long as no first words are saved, those are said that show', async () => {
  const { placed } = await show([], { firstWords: '' });
  await field(tr('calls.number_label')).fill('+44 20 7946 0142');
  await field(tr('calls.brief_label')).fill('Book a table');
  await field(tr('calls.client_name')).fill('Ines');
  await userEvent.tab();
  const disclosure = 'Hello, this is an AI assistant calling on Ines’s behalf. This call may be recorded.';
  await expect.element(field(tr('calls.first_line'))).toHaveValue(disclosure);
  await expect.element(page.getByText(tr('calls.guard_disclosure'))).toBeVisible();
  await place();
  // Unlike a call made with a saved template, this one carries the words, since the settings hold
  // none that the backend could use. What is shown and what is sent are compared with the same
  // string.
  await expect.poll(() => placed).toMatchObject([{ disclosure }]);
});

test('a call that goes on shows when the page opens, and what is typed stays in every width', async () => {
  await show([callRecord({ id: 'live', takeover: true })], { width: 640 });
  await expect.element(button(tr('calls.hang_up'))).toBeVisible();
  await field(tr('calls.say_label')).fill('One moment');
  await page.getByRole('tab', { name: tr('calls.new_call') }).click();
  await expect.element(button(tr('calls.hang_up'))).not.toBeInTheDocument();
  // The narrow page shows either the call or the form, one tab at a time. Widening it brings the
  // call back into view, and the sentence typed before the tab was changed must still be there.
  await page.viewport(1600, 820);
  await expect.element(field(tr('calls.say_label'))).toHaveValue('One moment');
});

test('a call that goes on is found as soon as the list can be read again', async () => {
  listFault = 'The disk is away';
  // Only the interval functions are faked. The list is answered through setTimeout, so with that
  // faked as well the answer would stay out until the test moved the clock.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await show([callRecord({ id: 'live' })]);
  // The message is put into the locator now, so it still looks for the old fault after the
  // variable has been emptied.
  const fault = page.getByText(tr('calls.history_failed', { message: listFault }));
  await expect.element(fault).toBeVisible();
  await expect.element(page.getByText(tr('calls.history_empty'))).not.toBeInTheDocument();
  listFault = '';
  // Each look first moves the clock on by five seconds, so a reread driven by an interval comes at
  // once instead of in real time.
  const found = () => {
    vi.advanceTimersByTime(5000);
    return button(tr('calls.hang_up')).query();
  };
  await expect.poll(found).toBeVisible();
  await expect.element(fault).not.toBeInTheDocument();
});

test('a call that goes on can be hung up while its own record can’t be read, and has come since the last visit', async () => {
  // The cache says that there are no calls, as after an earlier visit. The live one has to come
  // from a fresh read of the list.
  queryClient.setQueryData(queryKeys.callList, []);
  recordFault = 'The disk is away';
  const { requests } = await show([callRecord({ id: 'live' })]);
  const reads = () => requests.filter((one) => one === 'GET /calls/live').length;
  // At least three failed reads have to pass first, so the button is checked with the record still
  // out of reach and not before the first failure.
  await expect.poll(reads).toBeGreaterThan(2);
  await expect.element(button(tr('calls.hang_up'))).toBeVisible();
  recordFault = '';
});

test('a call shows on every page, and keeps what was to be said', async () => {
  // Held in a variable because the same object is served by the list and by the single read.
  // Ending the call below means changing it in place.
  const record = callRecord({ id: 'live', takeover: true });
  await show([record], { first: '/workflows' });
  const back = page.getByRole('link', { name: tr('calls.goes_on') });
  await back.click();
  await field(tr('calls.say_label')).fill('One moment');
  await expect.element(back).not.toBeInTheDocument();
  await page.getByRole('link', { name: tr('workflows.canvas') }).click();
  await back.click();
  await expect.element(field(tr('calls.say_label'))).toHaveValue('One moment');

  // What is on its way is said once, whichever page is open when it has been.
  const say = button(tr('calls.say'));
  await say.click();
  await page.getByRole('link', { name: tr('workflows.canvas') }).click();
  await back.click();
  // The request is still open after the change of page. A button that could be pressed here would
  // let the same sentence be said twice.
  await expect.element(say).toBeDisabled();
  spoken();
  await expect.element(field(tr('calls.say_label'))).toHaveValue('');

  // Whoever works with the keyboard goes on from the call once its controls are gone.
  field(tr('calls.say_label')).element().focus();
  Object.assign(record, over);
  // The change to the record makes no event, so the queries are marked stale to have the page read
  // it again.
  await queryClient.invalidateQueries({ queryKey: queryKeys.calls });
  await expect.element(call()).toHaveFocus();
});

test('a call without a task can be made again', async () => {
  // The two fields are taken out altogether, not set to undefined, as in a record that lacks them.
  // The task must then come back as empty text, and no length of 0:00 may be made up.
  const { brief: _, duration_s: __, ...bare } = callRecord({ ...over, id: 'old', to_masked: '+44 142' });
  await show([bare as CallRecord]);
  await history.getByText('+44 142').click();
  await button(tr('calls.call_again')).click();
  await expect.element(field(tr('calls.brief_label'))).toHaveValue('');
  await expect.element(history.getByText(/· 0:00$/)).not.toBeInTheDocument();
});

test('a workflow hands its call over once, and what is entered stays', async () => {
  // The library has to be in place before the workflows page is shown. Its one document is the
  // active one and holds the call step that is clicked below.
  setLibrary(() => {
    const workflow = makeCallWorkflow('Table', 'Book a table');
    return { version: 1, activeId: workflow.id, documents: [workflow] };
  });
  await show([], { first: '/workflows' });
  await page.getByText(tr('workflows.step_call'), { exact: true }).first().click();
  // The one in the title bar comes first, that of the chosen step last.
  await button(tr('workflows.prepare_call')).last().click();
  await expect.element(field(tr('calls.brief_label'))).toHaveValue('Book a table');
  await field(tr('calls.brief_label')).fill('Book two tables');
  await page.getByRole('link', { name: tr('workflows.canvas') }).click();
  await button(tr('calls.title')).click();
  // Had the handover been applied again on return, the field would be back at the task of the
  // workflow.
  await expect.element(field(tr('calls.brief_label'))).toHaveValue('Book two tables');
});
