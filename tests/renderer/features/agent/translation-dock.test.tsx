/*
 * Feeds made-up translation runs straight into the shared activity store and checks what the dock
 * shows of them. No translation takes place: the dock joins the runs in the store with the dub
 * that is open, and shows those whose job matches. The store is put back after each test.
 */
import { Activity, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AgentDock } from '#page/features/agent/agent-dock.tsx';
import { translationActivity, type TranslationRun } from '#page/lib/dubbing/translation-activity.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { openDub } from '#tests/support/page/dubbing.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => {
  translationActivity.setState(translationActivity.getInitialState(), true);
  vi.unstubAllGlobals();
});

/**
 * By default a failed translation of 75 seconds, which the status shows as 1:15.
 */
const run = (id: string, fields: Partial<TranslationRun>): TranslationRun => ({
  id,
  jobId: 'job',
  agent: 'codex',
  target: 'German',
  purpose: 'translate',
  rows: [],
  status: 'failed',
  startedAt: 0,
  endedAt: 75_000,
  logs: '',
  logsDropped: 0,
  ...fields,
});
const button = (name: string | RegExp) => page.getByRole('button', { name });

test('translations show how far they are; only the newest failure of its kind is tried again, for the open dub', async () => {
  bridgeDouble();
  const retry = vi.fn();
  // One line is done, one failed and one is still waiting. Only the first counts for "1 of 3", and
  // the waiting one isn't listed.
  const rows = [
    { id: 'a', source: 'Yes', text: 'Ja' },
    { id: 'b', source: 'No', error: 'Too long' },
    { id: 'c', source: 'Maybe' },
  ];
  openDub([]);
  // The runs stand from oldest to newest. Run 2 is newer than run 1 but has another purpose; run 3
  // is the newest translation, so it alone offers a retry.
  translationActivity.setState({
    runs: [
      run('1', { retry }),
      run('2', { purpose: 'fit', status: 'complete' }),
      run('3', { retry, rows, error: 'It crashed', logs: 'Working on it' }),
    ],
    tab: 'output',
    open: true,
  });
  await showStudio({ pages: { '/': () => null }, frame: AgentDock });
  await expect.element(page.getByRole('status')).toHaveTextContent('1 of 3 lines · 1:15');
  await expect.element(page.getByRole('list')).toHaveTextContent('YesJaNoToo long');
  await userEvent.click(page.getByRole('tab', { name: 'Translations' }));
  // The arrow moves on from the list of translations to the tab with the logs.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByText('Working on it')).toBeVisible();

  expect(button(/Retry/).elements()).toHaveLength(1);
  await userEvent.click(button('Retry · German'));
  expect(retry).toHaveBeenCalledOnce();
  // The runs belong to "job", so they vanish while another dub is open.
  openDub([], { jobId: 'another' });
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
  translationActivity.setState({ runs: [run('1', {}), run('3', { rows, status: 'running' })] });
  await expect.element(page.getByRole('status')).toHaveTextContent('1 of 3 lines');
  expect(button(/Retry/).elements()).toHaveLength(0);
  openDub([]);
  // A language code is written out, "fr" as French, while a name such as German stays as it is.
  translationActivity.setState({
    runs: [run('4', { agent: 'nllb', target: 'fr', status: 'complete', rows: rows.slice(0, 1) })],
  });
  await expect.element(page.getByRole('status')).toHaveTextContent('French · nllb');
  await expect.element(page.getByText('Ja')).toBeVisible();
  await page.viewport(680, 425);
  // In a low window the lines give way, but the status has to stay.
  await expect.element(page.getByText('Ja')).not.toBeVisible();
  await expect.element(page.getByRole('status')).toBeVisible();
  (await button('Close').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  // Closing takes away the focused button, so the focus goes to the one that opens the dock again.
  await expect.element(button('Ondrelle agent')).toHaveFocus();
});

test('while the studio waits out of sight, so does its way to the agent', async () => {
  bridgeDouble();
  function Studio() {
    const [waits, setWaits] = useState(false);
    return (
      <>
        <button onClick={() => setWaits(!waits)}>Backend</button>
        <Activity mode={waits ? 'hidden' : 'visible'}>
          <AgentDock />
        </Activity>
      </>
    );
  }
  await showStudio({ pages: { '/': () => null }, frame: Studio });
  await expect.element(button('Ondrelle agent')).toBeVisible();
  await userEvent.click(button('Backend'));
  // A hidden Activity keeps its state but takes its content out of sight, and the role query finds
  // only what can be reached.
  await expect.element(button('Ondrelle agent')).not.toBeInTheDocument();
  await userEvent.click(button('Backend'));
  await expect.element(button('Ondrelle agent')).toBeVisible();
});
