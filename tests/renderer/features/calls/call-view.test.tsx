/*
 * Shows one phone call in a browser and checks what the person can do and see while it rings,
 * runs, breaks off and ends. `follow` renders the view on a record that a test may change, and the
 * view reads it again through the pretended backend. The live stream is a double that the tests
 * open, cut or refuse by hand. Together they show which facts come from the stream and which from
 * a fresh read of the call.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { CallRecord } from '#shared/wire/calls.ts';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { CallView } from '#page/features/calls/call/call-view.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { useLiveCall } from '#page/lib/calls/use-live-call.ts';
import { toast } from '#page/lib/toast.ts';
import { CallEvents, callRecord, listenToCalls, newestEvents } from '#tests/support/page/call-events.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

beforeEach(() => {
  queryClient.clear();
  listenToCalls();
});
afterEach(() => vi.unstubAllGlobals());

/**
 * `useLiveCall` is a hook and needs a component around it; the fixed height gives the view a
 * bounded space to lay itself out in.
 */
function Shown({ id }: { id: string }) {
  return (
    <main className="flex h-150 flex-col">
      <CallView live={useLiveCall(id)} maxMinutes={5} />
    </main>
  );
}

/** A call as the backend has it; whatever is changed in it is what the next request finds. */
async function follow(fields: Partial<CallRecord> = {}, answers: Parameters<typeof answerRequests>[0] = {}) {
  const record = callRecord(fields);
  const requests = answerRequests({ 'GET /calls/call': () => ({ body: { ...record } }), ...answers });
  await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <Shown id="call" />
      </KitProvider>
    </QueryClientProvider>,
  );
  return { record, requests };
}

const hangUp = page.getByRole('button', { name: tr('calls.hang_up') });
const hangingUp = page.getByRole('button', { name: tr('calls.hanging_up') });
const takeOver = page.getByRole('switch', { name: tr('calls.take_over') });
const say = page.getByRole('textbox', { name: tr('calls.say_label') });
/**
 * Looks up the current step anew at each call, as the marker moves while the call goes on; null if
 * no step is marked.
 */
const step = () =>
  page
    .getByRole('list', { name: tr('calls.status_timeline') })
    .element()
    .querySelector('[aria-current]');

test('a call can be ended while words are still on their way, and its controls stay until it is over', async () => {
  // Holds the release of the latest say request. Until it is called that request stays open, which
  // is how the test keeps words on their way.
  let spoken = () => {};
  const said: unknown[] = [];
  const { record, requests } = await follow(
    {},
    {
      'POST /calls/call/takeover': { status: 204 },
      'POST /calls/call/say': async (request) => {
        said.push(await request.json());
        await new Promise<void>((resolve) => (spoken = resolve));
        return { body: {} };
      },
      'POST /calls/call/hangup': { status: 204 },
    },
  );
  await expect.element(hangUp).toBeVisible();
  newestEvents().open();
  // Measured before taking over brings in the text field: the button must not move from under a
  // pointer that is about to hang up.
  const { x, y } = hangUp.element().getBoundingClientRect();
  // Set before the click, so that a read following the order already agrees with it.
  record.takeover = true;
  await takeOver.click();
  await expect.element(say).toHaveFocus();
  expect(hangUp.element().getBoundingClientRect()).toMatchObject({ x, y });

  // A line of blanks is not sent, so the first request carries 'Hello there'.
  await userEvent.keyboard('   {Enter}Hello there{Enter}');
  await expect.poll(() => said).toEqual([{ text: 'Hello there' }]);
  // What is sent meanwhile comes next.
  await userEvent.keyboard(' How are you?{Enter}{Enter}');
  // Words go out one at a time: the second line waits for the first to be answered, and pressing
  // Enter twice does not send it twice.
  expect(said).toHaveLength(1);
  spoken();
  await expect.poll(() => said.slice(1)).toEqual([{ text: 'How are you?' }]);
  await userEvent.keyboard(' One moment');
  await hangUp.click();
  await expect.poll(() => requests).toContain('POST /calls/call/hangup');
  // The line is open until the backend says otherwise.
  await expect.element(hangingUp).toBeEnabled();
  // The second line is done, but 'One moment' was never sent with Enter, so it must stay in the
  // field and not follow by itself.
  spoken();
  await expect.element(say).toHaveValue('One moment');
  expect(said).toHaveLength(2);

  // No stream event tells of the end; the view finds it by reading the call again. The 65 seconds
  // show as 1:05, beside the limit of 5 minutes.
  Object.assign(record, { status: 'completed', ended_at: Date.now() / 1000, duration_s: 65, summary: 'No table' });
  await expect.element(hangingUp).not.toBeInTheDocument();
  await expect.element(page.getByRole('region', { name: tr('calls.unsaid') }).getByText('One moment')).toBeVisible();
  await expect.poll(() => step()?.textContent).toBe(tr('calls.phase_ended'));
  await expect.element(page.getByText('1:05 / 5:00')).toBeVisible();
});

test('words wait until somebody answers, and a call that ends soon says so', async () => {
  const { record, requests } = await follow(
    { status: 'ringing', takeover: true, started_at: undefined },
    { 'POST /calls/call/say': { body: {} } },
  );
  const send = page.getByRole('button', { name: tr('calls.say'), exact: true });
  await say.fill('Hello');
  await userEvent.keyboard('{Enter}');
  // Enter must not get round the disabled button: the text stays and no request is made while the
  // phone rings.
  await expect.element(send).toBeDisabled();
  await expect.element(send).toHaveAccessibleDescription(tr('calls.say_waiting'));
  expect(requests).not.toContain('POST /calls/call/say');

  // 250 of the 300 seconds allowed by maxMinutes have passed, so 50 are left and the warning is
  // due.
  Object.assign(record, { status: 'in_progress', started_at: Date.now() / 1000 - 250 });
  newestEvents().open();
  await send.click();
  await expect.element(say).toHaveValue('');
  await expect.element(page.getByText(tr('calls.ends_soon'))).toBeVisible();
});

test('a failed order says so, and changes nothing', async () => {
  const failures = vi.spyOn(toast, 'error');
  const refusal = { status: 409, body: { detail: 'Not now' } };
  const { requests } = await follow(
    { takeover: true },
    {
      'POST /calls/call/say': refusal,
      'POST /calls/call/takeover': refusal,
      'POST /calls/call/hangup': { status: 204 },
    },
  );
  await say.fill('Hello');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => failures.mock.calls).toEqual([['Not now']]);
  // Refused words stay in the field, so they can be sent again without typing.
  await expect.element(say).toHaveValue('Hello');
  await takeOver.click();
  await expect.poll(() => failures.mock.calls).toHaveLength(2);
  // The order to give the call back was refused, so the switch goes on showing what the backend
  // holds.
  await expect.element(takeOver).toBeChecked();

  // What comes too late needs no words once the person has hung up.
  await hangUp.click();
  await say.click();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => requests.filter((one) => one === 'POST /calls/call/say')).toHaveLength(2);
  // The button is free again only when the second refusal has come in; counting the messages
  // sooner would prove nothing.
  await expect.element(page.getByRole('button', { name: tr('calls.say'), exact: true })).toBeEnabled();
  expect(failures.mock.calls).toHaveLength(2);
});

test('after a break the call is shown as live only once what was missed has come', async () => {
  const { record, requests } = await follow();
  const line = (text: string, t: number) => ({ speaker: 'caller' as const, text, t });
  await expect.element(page.getByText(tr('calls.transcript_waiting'))).toBeVisible();
  newestEvents().open();
  newestEvents().tell({ type: 'agent_state', state: 'speaking', takeover: false });
  // Not final yet: the line with the same time in the later transcript is to take its place.
  newestEvents().tell({ type: 'transcript', ...line('Good after', 1), final: false });
  await expect.element(page.getByText('Good after')).toBeVisible();
  await expect.element(page.getByText(tr('calls.agent_speaking'))).toBeVisible();

  newestEvents().cut();
  const notice = page.getByText(tr('calls.reconnecting'));
  await expect.element(notice).toBeVisible();
  // Nobody knows what the agent does now.
  await expect.element(page.getByText(tr('calls.agent_speaking'))).not.toBeInTheDocument();
  record.transcript = [line('Good afternoon', 1), line('Hello?', 4)];
  // The new lines were set after these two reads, so 'Hello?' can only appear through another read
  // once the stream is back.
  expect(requests.filter((one) => one === 'GET /calls/call')).toHaveLength(2);
  newestEvents().open();
  await expect.element(page.getByText('Hello?')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
  // Two lines, not three: 'Good afternoon' has replaced the unfinished 'Good after'.
  expect(document.querySelectorAll('[data-speaker]')).toHaveLength(2);
});

test('a stream that is refused again and again is reported lost while it is still being tried', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const { requests } = await follow();
    await expect.poll(() => CallEvents.opened.length).toBe(1);
    const read = () => requests.filter((one) => one === 'GET /calls/call').length;
    const before = read();
    // The wait doubles from one second up to eight and then stays at ten. Each is checked to the
    // millisecond: for 4 seconds, nothing at 3999 and a new stream at 4000.
    for (const seconds of [1, 2, 4, 8, 10, 10, 10, 10]) {
      newestEvents().refuse();
      const tries = CallEvents.opened.length;
      vi.advanceTimersByTime(seconds * 1000 - 1);
      expect(CallEvents.opened).toHaveLength(tries);
      vi.advanceTimersByTime(1);
      expect(CallEvents.opened).toHaveLength(tries + 1);
    }
    // Eight refusals in a row cause no read of the call. The ninth reports the stream as lost and
    // brings exactly one.
    expect(read()).toBe(before);
    newestEvents().refuse();
    await expect.element(page.getByText(tr('calls.stream_lost'))).toBeVisible();
    await expect.poll(read).toBe(before + 1);
    await expect.element(hangUp).toBeEnabled();
    // Trying goes on after the loss is reported, and a stream that opens takes the notice away.
    vi.advanceTimersByTime(10_000);
    newestEvents().open();
    await expect.element(page.getByText(tr('calls.stream_lost'))).not.toBeInTheDocument();
  } finally {
    // The shared cleanup does not restore the clock, so it is done here even when a check fails.
    vi.useRealTimers();
  }
});

test('a call that is over opens no stream, and one that nobody answered shows as failed', async () => {
  // The status is in mixed case and must still be understood as a call that is over.
  await follow({ status: 'No-Answer', ended_at: 5, outcome: null, duration_s: 0 });
  await expect.element(page.getByText(tr('calls.transcript_empty'))).toBeVisible();
  expect(CallEvents.opened).toEqual([]);
  expect(step()).toHaveClass('text-destructive-foreground');
});
