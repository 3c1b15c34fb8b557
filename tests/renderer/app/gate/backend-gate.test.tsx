import { QueryClientProvider } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BackendGate } from '#page/app/gate/backend-gate.tsx';
import { scenarios } from '#page/app/gate/dev/scenarios.ts';
import { Dialog, DialogContent, DialogTitle } from '#page/components/ui/dialog.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { subscribeBackendStatus } from '#page/lib/backend/status.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

/** The gate under a host that has published `first` and can be made to publish more. */
async function openGate(first: BackendStatus, studio = <p>The studio</p>) {
  // `restart` only records its calls and resolves. It brings no new status, so whatever follows a
  // press of Retry has to be published by the test.
  const host = bridgeDouble({ backend: { getStatus: async () => first, restart: vi.fn(async () => {}) } });
  let leave = () => {};
  // The promise settles with the first status delivered, so the gate is not rendered before one is
  // known. The subscription is given up only after the render, which leaves no gap without a
  // subscriber in between.
  await new Promise<void>((resolve) => (leave = subscribeBackendStatus(resolve)));
  const gate = (exempt = false) => (
    <QueryClientProvider client={queryClient}>
      <BackendGate exempt={exempt} repairDock={null}>
        {studio}
      </BackendGate>
    </QueryClientProvider>
  );
  const screen = await render(gate());
  leave();
  return {
    bridge: host.bridge,
    publish: (status: BackendStatus) => host.push('backend:status', status),
    // Renders the same tree again with only the flag changed, so the studio inside keeps its place
    // and its state.
    exempt: () => screen.rerender(gate(true)),
  };
}

/**
 * The end of a scenario is the state it leads up to. The `!` relies on no list being empty.
 */
const last = (name: keyof typeof scenarios): BackendStatus => scenarios[name].at(-1)!;

/** Of the form for a backend on another computer. */
const REMOTE = ['Test', 'Use this backend'];
/** Of a setup that can't begin yet or has failed. */
const LOG = 'Save setup log';
const SAVE = 'Save diagnostics';
/**
 * Reads the buttons in document order, so the lists below fix the order as well as the names. A
 * search by role passes over hidden elements, which is why a button in an unopened section must
 * not be listed.
 */
const shown = () =>
  page
    .getByRole('button')
    .elements()
    .map((button) => button.textContent);

test('every state of the backend has its headline, its cause and its buttons', async () => {
  const { publish } = await openGate(last('first start'));
  // A row gives the scenario, its headline, words of its cause and the complete list of buttons;
  // null means that the cause is not checked. The rows share one mounted gate, so each also tests
  // the change from the state before it, and something left over from the previous row shows up as
  // a failure.
  const screens: [name: keyof typeof scenarios, headline: RegExp, words: RegExp | null, buttons: string[]][] = [
    ['first start', /^Starting the speech backend/, /first start takes/, ['Details']],
    [
      'folder that runs no programs',
      /could not start/,
      /does not let programs run/,
      ['Choose another folder', 'Retry', 'More fixes', SAVE],
    ],
    [
      'graphics driver',
      /stopped unexpectedly/,
      /lies in the graphics driver/,
      ['Restart on the processor', 'Copy diagnostics', 'Retry', 'More fixes', SAVE],
    ],
    [
      'missing environment of a source checkout',
      /could not start/,
      /files are incomplete/,
      ['Retry', 'More fixes', SAVE],
    ],
    ['port in use', /^Port 3900 is in use/, null, ['Retry', 'More fixes', SAVE]],
    [
      'data drive away',
      /out of reach/,
      /Ondrelle data is not there/,
      ['Retry', 'Start without it', 'More fixes', SAVE],
    ],
    ['unhealthy', /reports a problem/, null, ['Retry', 'More fixes', SAVE]],
    ['remote key refused', /asks for an API key/, null, [...REMOTE, 'Retry', 'More fixes', SAVE]],
    [
      'remote away',
      /^The other computer does not answer/,
      /Nothing answers at http:\/\/studio.local:3900/,
      ['Retry', 'Use this computer again', 'More fixes', SAVE],
    ],
    [
      'setup offered',
      /^Set up the speech backend/,
      /makes speech on this computer/,
      ['Change…', 'Set up the speech backend', 'Options', LOG],
    ],
    [
      'setup with its drive away',
      /out of reach/,
      /Studio disk\/Ondrelle is not there/,
      ['Change…', 'Retry', 'Start with an empty library', 'Options', LOG],
    ],
    ['setup interrupted', /^Finish the interrupted/, null, ['Change…', 'Resume', 'Options', LOG]],
    [
      'setup without space',
      /^Set up/,
      /setup needs 14 GiB/,
      ['Choose another folder', 'Retry', 'More fixes', 'Options', LOG],
    ],
    [
      'setup with a broken download',
      /^Set up/,
      /download was interrupted/,
      ['Install the CPU version', 'Change…', 'Retry', 'More fixes', 'Options', LOG],
    ],
    [
      'setup behind a proxy with exceptions',
      /^Set up/,
      /proxy settings/,
      ['Change…', 'Retry', 'More fixes', 'Options', LOG],
    ],
    ['unsupported computer', /^Set up/, /does not run on this computer/, [...REMOTE, 'More fixes', 'Options', LOG]],
    ['wrong build for the Mac', /^Set up/, /Intel version/, [...REMOTE, 'Change…', 'More fixes', 'Options', LOG]],
    ['installing', /^Checking the installation/, null, ['Details', 'Cancel', LOG]],
    [
      'installing, nothing arrives',
      /^Downloading and installing/,
      /No data from files\.example\.org for 45 s/,
      ['Details', 'Cancel', LOG],
    ],
  ];
  for (const [name, headline, words, buttons] of screens) {
    publish(last(name));
    await expect.element(page.getByRole('heading', { level: 1 }), { message: name }).toHaveTextContent(headline);
    if (words) await expect.element(page.getByText(words), { message: name }).toBeVisible();
    // `shown` is a plain function that doesn't wait, hence the poll. Comparing the whole list
    // catches a button too many as well as one that is missing. The message names the row that
    // failed.
    await expect.poll(shown, { message: name }).toEqual(buttons);
  }
  // Kept out of the table because the point here is that Retry can't be pressed, which a list of
  // names would not show.
  publish(last('setup stuck'));
  await expect.element(page.getByRole('button', { name: 'Retry' })).toBeDisabled();
});

/**
 * Holds three things that a crash could destroy: text that lives only in the uncontrolled
 * textarea, a key listener on the window, and an open dialog. Were the gate to remove the studio
 * and build it again, the text and `asking` would both be lost.
 */
function Studio({ onKey }: { onKey: () => void }) {
  const [asking, setAsking] = useState(false);
  useEffect(() => {
    // The window hears keys wherever the focus is, so hiding the textarea is not enough to keep
    // this listener quiet.
    window.addEventListener('keydown', onKey);
    return () => window.removeEventListener('keydown', onKey);
  }, [onKey]);
  return (
    <div>
      <textarea aria-label="Script" />
      <button onClick={() => setAsking(true)}>Ask</button>
      <Dialog open={asking} onOpenChange={setAsking}>
        <DialogContent>
          <DialogTitle>A question</DialogTitle>
        </DialogContent>
      </Dialog>
    </div>
  );
}

test('work outlasts a crash of the backend: out of sight and reach until it is back, then as it was left', async () => {
  const onKey = vi.fn();
  const [ready, crashed, attaching] = scenarios['lost and found'];
  const { publish } = await openGate(ready, <Studio onKey={onKey} />);
  const script = page.getByLabelText('Script');
  await userEvent.type(script, 'Not saved yet');
  // Typing the script has already called the listener. Cleared here, the count covers only the
  // time of the crash.
  onKey.mockClear();

  publish(crashed);
  await expect.element(page.getByRole('button', { name: 'Retry' })).toBeVisible();
  await expect.element(script).not.toBeVisible();
  // The field that had the focus is out of sight now, so the focus has to move to the headline,
  // where a keyboard or a screen reader can go on.
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveFocus();
  // The raw reason stays out of the document until More fixes is opened; the same locator is
  // checked before and after the click.
  const raw = page.getByText(/SIGKILL/);
  await expect.element(raw).not.toBeInTheDocument();
  await userEvent.click(page.getByRole('button', { name: 'More fixes' }));
  await expect.element(raw).toBeVisible();
  // Pressed while the gate is in front: the key must not get through to the listener of the hidden
  // studio.
  await userEvent.keyboard('x');
  expect(onKey).not.toHaveBeenCalled();
  publish(attaching);
  await expect.element(page.getByText('Recovering')).toBeVisible();

  publish(ready);
  await expect.element(script).toHaveValue('Not saved yet');
  await expect.element(script).toHaveFocus();
  // Sent to whatever has the focus, not to the field by name. That the mark lands after 'Not saved
  // yet' shows that both the focus and the place of the caret came back without a click.
  await userEvent.keyboard('!');
  await expect.element(script).toHaveValue('Not saved yet!');

  // An open dialog stands outside the studio's own elements.
  await userEvent.click(page.getByRole('button', { name: 'Ask' }));
  await expect.element(page.getByText('A question')).toBeVisible();
  publish(crashed);
  await expect.element(page.getByText('A question')).not.toBeVisible();
  // The dialog is hidden but still open in the studio's state. The press must reach the gate and
  // must not count as a click outside that closes the dialog, or the question would be missing
  // after the next `ready`.
  await userEvent.click(page.getByRole('button', { name: 'Retry' }));
  publish(ready);
  await expect.element(page.getByText('A question')).toBeVisible();
});

test('the same failure counts up over each try, and a try that comes to nothing gives its buttons back', async () => {
  const failed = last('port in use');
  const { bridge, publish } = await openGate(failed);
  const retry = page.getByRole('button', { name: 'Retry' });
  await userEvent.click(retry);
  expect(bridge.backend.restart).toHaveBeenCalledOnce();
  await expect.element(retry).toBeDisabled();
  // A copy is a new object with equal contents. The buttons have to come back although no field
  // differs from the failure before.
  publish({ ...failed });
  await expect.element(retry).toBeEnabled();

  // A start between two failures makes the second one a new try. The count goes 1 for the first,
  // still 1 for the copy above, then 2 here; if the copy counted too, the page would say ×3.
  publish(scenarios['first start'][0]);
  await expect.element(page.getByText('Starting', { exact: true })).toBeVisible();
  publish(failed);
  await expect.element(page.getByText('· ×2')).toBeVisible();
  // The state is the same but the reason is not, so the count doesn't carry over.
  publish({ ...failed, message: 'Another reason' });
  await expect.element(page.getByText('· ×2')).not.toBeInTheDocument();
});

test('a busy backend stops nobody, and the settings are open whatever it does', async () => {
  const { publish, exempt } = await openGate(last('busy'));
  await expect.element(page.getByText('The studio')).toBeVisible();
  await expect.element(page.getByText(/busy and not answering/)).toBeVisible();
  publish(last('port in use'));
  await expect.element(page.getByText('The studio')).not.toBeVisible();
  // No new status is published: the port is still in use, and the flag alone brings the studio
  // back.
  await exempt();
  await expect.element(page.getByText('The studio')).toBeVisible();
});

test('a folder with somebody else’s files is refused on the spot', async () => {
  const { bridge } = await openGate(last('setup offered'));
  // The refusal carries a code, and the alert has to turn it into words about the folder.
  vi.spyOn(bridge.backend, 'chooseRuntimeLocation').mockRejectedValue(refusal('runtime_location_occupied'));
  await userEvent.click(page.getByRole('button', { name: 'Change…' }));
  await expect.element(page.getByRole('alert')).toHaveTextContent('holds other files');

  // The folder of before is good.
  vi.spyOn(bridge.backend, 'setupRuntime').mockResolvedValue(undefined);
  // Setup resolves and no status follows, so the press itself has to clear the alert about the
  // refused folder, without another folder being chosen.
  await userEvent.click(page.getByRole('button', { name: 'Set up the speech backend' }));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
