/*
 * Runs the agent dock in the studio against a host made by showDock, which starts runs and passes
 * on whatever events a test tells it. Requests typed or handed over go to `start`; output and
 * states come back as events marked with the id of their run, and the log shows both. The stores
 * of the dock and of the conversation outlive a test, so they are reset before each one. Opening
 * the dock puts the focus in the field, which is why many tests type straight after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AgentDock } from '#page/features/agent/agent-dock.tsx';
import { agentConversation, restoreAgentTurn } from '#page/features/agent/conversation.ts';
import { agentDock } from '#page/features/agent/dock.ts';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { openRepairAgent } from '#page/lib/repair-request.ts';
import type { AgentAvailability, RepairAgentEvent, RepairRunState } from '#shared/wire/agents.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const Frame = () => (
  <main className="flex h-dvh flex-col">
    <button className="flex-1">The page</button>
    <AgentDock />
  </main>
);

/**
 * The first program is missing and the second is there, so a default that just took the first
 * would be noticed.
 */
const programs: AgentAvailability[] = [
  { id: 'codex', label: 'Codex', available: false, version: '' },
  { id: 'claude', label: 'Claude Code', available: true, version: '2.1.0' },
];
const idle: RepairRunState = { status: 'idle', output: '', workspaceAvailable: false };

/** Without the number of the run. */
type Told<Event = RepairAgentEvent> = Event extends unknown ? Omit<Event, 'sessionId'> : never;

/** A host whose runs end when the test says so. */
async function showDock(
  answers: Partial<NonNullable<Parameters<typeof bridgeDouble>[0]>['repair']> = {},
  width = 1280,
) {
  let runs = 0;
  // The running state is pushed before the promise resolves, so the dock hears of a run before it
  // has the id from its own call. The ids count up from "run 1".
  const start = vi.fn(() => {
    tell({ type: 'state', status: 'running' }, `run ${++runs}`);
    return Promise.resolve({ sessionId: `run ${runs}` });
  });
  // The answers of a test come last and win. If it brings its own `start`, the spy returned here
  // is never called.
  const host = bridgeDouble({
    repair: { list: () => Promise.resolve(programs), getState: () => Promise.resolve(idle), start, ...answers },
  });
  // The default id is worked out at each call, so it names the latest run; before any start it is
  // "run 0".
  const tell = (event: Told, sessionId = `run ${runs}`) => host.push('repair:event', { ...event, sessionId });
  await showStudio({ pages: { '/': () => null }, frame: Frame, width });
  return { start, tell };
}

const field = page.getByRole('textbox');
const button = (name: string) => page.getByRole('button', { name });
const open = () => userEvent.click(button('Ondrelle agent'));
const log = page.getByRole('log');

/**
 * Taken once as the module loads, and put back whole: `true` replaces the state instead of merging
 * into it.
 */
const [firstDock, firstConversation] = [agentDock.getInitialState(), agentConversation.getInitialState()];
beforeEach(() => {
  // These two entries would carry a choice of agent or a conversation that was left over into the
  // next test.
  for (const key of ['ondrelle.defaultRepairAgent', 'ondrelle.left-agent-run']) localStorage.removeItem(key);
  agentDock.setState(firstDock, true);
  agentConversation.setState(firstConversation, true);
});
afterEach(() => vi.unstubAllGlobals());

test('a person asks, sees the answer grow and how it ended, and asks on', async () => {
  const { start, tell } = await showDock();
  await open();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('Make a short audiobook{Enter}');
  await expect.element(button('Stop')).toBeVisible();
  tell({ type: 'output', text: 'I look ' });
  tell({ type: 'output', text: 'for a voice.\n' });
  await expect.element(log).toHaveTextContent('I look for a voice.');
  // Output of a run that isn't the current one must be dropped. The pattern below would fail if
  // "lost" stood between the answer and its end.
  tell({ type: 'output', text: 'lost' }, 'another run');
  tell({ type: 'state', status: 'complete' });
  await expect.element(log).toHaveTextContent(/voice\. Done$/);

  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('Now a longer one{Enter}');
  // The new request goes in `report` and isn't repeated in the history. The pieces of the answer
  // are joined just as they came, with the line break, and "Done" is not part of them.
  expect(start).toHaveBeenLastCalledWith(
    expect.objectContaining({
      agent: 'claude',
      workspace: 'app',
      report: 'Now a longer one',
      history: [
        { role: 'user', content: 'Make a short audiobook' },
        { role: 'assistant', content: 'I look for a voice.\n' },
      ],
    }),
  );
});

test('after a reload the run is there as it is, however long the search for programs takes', async () => {
  const history = [
    { role: 'user', content: 'A book, please' },
    { role: 'assistant', content: 'Done.' },
  ] satisfies RepairRunState['history'];
  const report = 'Louder';
  const known = { ...idle, sessionId: 'run 0', agent: 'claude', mode: 'fix', report, history } as const;
  // Held back until the test resolves it, so that the log must appear without the list of
  // programs.
  const search = Promise.withResolvers<AgentAvailability[]>();
  const stopped = { ...known, status: 'stopped', output: 'Half of it.' } as const;
  const { start, tell } = await showDock({
    list: () => search.promise,
    getState: () => Promise.resolve({ ...known, status: 'running', output: 'Half of ' }),
    stop: () => Promise.resolve(stopped),
  });
  await open();
  await expect.element(log).toHaveTextContent('Half of');
  // How the answers before it ended isn't known any more.
  await expect.element(log).not.toHaveTextContent('Done. Done');
  // No run was started here, so this goes to "run 0", the one restored, and continues its "Half of
  // ".
  tell({ type: 'output', text: 'it.' });
  await expect.element(log).toHaveTextContent('Half of it.');
  search.resolve(programs);
  await expect.element(button('Claude Code')).toBeVisible();
  // The host's answer counts, also when it tells of no end because the run had ended before.
  await userEvent.click(button('Stop'));
  await expect.element(log).toHaveTextContent(/Half of it\. Stopped$/);

  await userEvent.fill(field, 'Go on');
  await userEvent.keyboard('{Enter}');
  // The restored history is followed by the request and answer of the stopped run, so nothing said
  // is lost to the next one.
  const said = [...history, { role: 'user', content: report }, { role: 'assistant', content: 'Half of it.' }];
  expect(start).toHaveBeenCalledWith(expect.objectContaining({ report: 'Go on', history: said }));
  // The stopped run no longer counts as work; only the new one does.
  expect(activeAppWorkCount()).toBe(1);
});

test('where no agent is installed none is called ready, and a request says what it needs', async () => {
  await showDock({ list: () => Promise.resolve(programs.map((program) => ({ ...program, available: false }))) });
  await open();
  await expect.element(page.getByRole('status').getByText('Not installed')).toBeVisible();
  await userEvent.keyboard('Speak slower{Enter}');
  // With nothing installed, the first program of the list is the one named. The request isn't sent
  // and stays in the field.
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^Install Codex/);
  await expect.element(field).toHaveValue('Speak slower');
});

test('a refused start gives the request back', async () => {
  await showDock({ start: () => Promise.reject(new Error('An agent is already running')) });
  await open();
  await userEvent.keyboard('Fix it{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('An agent is already running');
  // The field is emptied on sending, so a start that fails has to put the words back for another
  // try.
  await expect.element(field).toHaveValue('Fix it');
  await expect.element(log).toHaveTextContent(/Something went wrong$/);
});

test('a failure elsewhere goes to an agent by itself only if the person has used that agent before', async () => {
  const { start, tell } = await showDock();
  await open();
  await userEvent.keyboard('My own words');
  const report = ' ACTION_REQUEST: Restore the backend';
  expect(openRepairAgent(report, true)).toBe(true);
  // The report takes the place of the draft exactly as it came, with its leading space; it is
  // trimmed only on sending.
  await expect.element(field).toHaveValue(report);
  // Nothing has been used in this test yet, so the report waits for the person to send it,
  // although it asked to go by itself.
  expect(start).not.toHaveBeenCalled();
  await userEvent.click(button('Send'));
  await expect.element(button('Stop')).toBeVisible();
  await expect.element(field).toHaveValue('My own words');
  // Even a run that fails counts as use: the next report goes off without a click.
  tell({ type: 'state', status: 'failed' });

  openRepairAgent(report, true);
  await expect.poll(() => start).toHaveBeenCalledTimes(2);
  expect(start).toHaveBeenLastCalledWith(
    expect.objectContaining({ workspace: 'app', mode: 'fix', features: ['repair'], report: report.trim() }),
  );
  // Ended first, so that a busy agent cannot be the reason why the next report isn't started.
  tell({ type: 'state', status: 'complete' });

  // What may lie in the code needs a checkout, which the person has to choose.
  openRepairAgent('TypeError: x is undefined', true);
  await expect.element(button('Choose folder')).toBeVisible();
  expect(start).toHaveBeenCalledTimes(2);
});

test('a report gives back what it took the place of, and its rights end with it', async () => {
  const { start, tell } = await showDock({
    getState: () => Promise.resolve({ ...idle, workspaceAvailable: true, workspacePath: '/sources' }),
  });
  await open();
  // The checkout is known only once the host's state has arrived, and a fault in the code needs
  // it.
  await expect.poll(() => agentDock.getState().checkout.available).toBe(true);
  await userEvent.keyboard('My own words');
  const fault = 'TypeError: x is undefined';
  // Each entry is one way for a report to end. After every one the draft must be back and the
  // extra rights gone.
  const ends = {
    cleared: () => userEvent.clear(field),
    'a new chat': () => userEvent.click(button('New chat')),
    sent: async () => {
      await userEvent.click(button('Send'));
      await expect.poll(() => start).toHaveBeenCalledOnce();
      tell({ type: 'state', status: 'complete' });
    },
    'written over': async () => {
      await userEvent.fill(field, 'Never mind');
      // The rights go as soon as other words stand in the field, not only when it is cleared. The
      // draft comes back with the clearing that follows.
      expect(agentDock.getState()).toMatchObject({ source: false, features: [] });
      await userEvent.clear(field);
    },
  };
  // All ways run in one dock, one after another, so each also shows that the one before left
  // nothing behind. Only "sent" may start a run, which is why a single call is expected over the
  // whole loop.
  for (const [how, end] of Object.entries(ends)) {
    openRepairAgent(fault);
    await expect.element(field).toHaveValue(fault);
    expect(agentDock.getState(), how).toMatchObject({ source: true, features: ['repair'] });
    await end();
    await expect.element(field).toHaveValue('My own words');
    expect(agentDock.getState(), how).toMatchObject({ source: false, features: [] });
  }
  expect(start).toHaveBeenCalledWith(expect.objectContaining({ workspace: 'source', features: ['repair'] }));
});

test('a conversation that was left for a new one stays away after a reload', async () => {
  const run = { ...idle, sessionId: 'run 0', status: 'complete', output: 'Done before.' } as const;
  await showDock({ getState: () => Promise.resolve(run) });
  await open();
  await expect.element(log).toHaveTextContent('Done before.');
  await userEvent.click(button('New chat'));
  // The run that was left is offered again, as a reload would do, then a newer one, which has to
  // be shown although the chat was just emptied.
  restoreAgentTurn(run);
  restoreAgentTurn({ ...run, sessionId: 'run 1', output: 'Done since.' });
  await expect.element(log).toHaveTextContent('Done since.');
});

test('a very long answer is drawn piece by piece, and its end stays in sight', async () => {
  const { tell } = await showDock();
  await open();
  await userEvent.keyboard('Tell me everything{Enter}');
  await expect.element(button('Stop')).toBeVisible();
  const line = `${'word '.repeat(20)}\n`;
  // 40 pieces of 100 lines with 101 characters each make 4000 lines and about 404,000 characters.
  for (let at = 0; at < 40; at++) tell({ type: 'output', text: line.repeat(100) });
  tell({ type: 'output', text: 'the end' });
  await expect.element(page.getByText('the end')).toBeInViewport();
  const shown = [...(log.element() as HTMLElement).querySelectorAll('p')];
  const changed: Node[] = [];
  // Collects the nodes touched by one more piece of text. Several changes of the same node count
  // once in the set below.
  const watcher = new MutationObserver((records) => changed.push(...records.map(({ target }) => target)));
  watcher.observe(log.element(), { subtree: true, childList: true, characterData: true });
  tell({ type: 'output', text: ' of it' });
  await expect.element(page.getByText('the end of it')).toBeInViewport();
  // Disconnecting drops records not yet delivered, so it comes after the new text is on screen.
  watcher.disconnect();
  expect(shown.length).toBeGreaterThan(20);
  // More than 20 paragraphs stand there, but adding to the end may touch only a few nodes. Drawing
  // the whole answer anew would go over this.
  expect(new Set(changed).size).toBeLessThan(5);
});

test('a call that an agent wants to make is not refused by what somebody types just then', async () => {
  const call = { id: 'call', to: '+19005550199', brief: 'Say hello.', profile_id: 'ada', max_minutes: 5 };
  const answerCall = vi.fn(() => Promise.resolve());
  await showDock({ getCall: () => Promise.resolve(call), answerCall });
  const question = page.getByRole('dialog');
  // The keys must land in the dialog to prove anything, so the test waits until it holds the
  // focus.
  await expect.poll(() => question.query()?.contains(document.activeElement)).toBe(true);
  // Spaces and Enter press a focused button, so the focus must not rest on one that answers the
  // call.
  await userEvent.keyboard('once upon a time{Enter}');
  await button('Call now').click();
  // Looks at the first answer given, so a refusal during the typing would show even though the
  // call is accepted later.
  await expect.poll(() => answerCall.mock.calls[0]).toEqual(['call', true]);
});
