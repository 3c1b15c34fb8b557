import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LogSettings } from '#page/features/settings/logs/log-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { logSeverity, stripLogAnsi } from '#page/lib/log-format.ts';
import { repairAgents, takePendingRepairRequest } from '#page/lib/repair-request.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => {
  vi.unstubAllGlobals();
  repairAgents.setState({ installed: false });
});

test('a line counts for what it says, whatever it is coloured with', () => {
  const lines = {
    error: ['\u001B[31mERROR\u001B[0m x', 'request failed', 'ValueError: x', 'json.JSONDecodeError("x")', '[error] x'],
    warning: ['[WARN] disk', 'is deprecated'],
    success: ['Model loaded', 'service healthy'],
    debug: ['stack trace:'],
    info: ['hello', 'errors found', 'unhealthy', 'incomplete', 'already running', 'a terror'],
  };
  for (const [severity, examples] of Object.entries(lines))
    expect(examples.map((line) => [line, logSeverity(line)])).toEqual(examples.map((line) => [line, severity]));
  expect(['a\u001B[1;31mb\u001B[0mc', 'a\u001B[31', 'a\u001Bb', 'plain'].map(stripLogAnsi)).toEqual([
    'abc',
    'a',
    'a\u001Bb',
    'plain',
  ]);
});

const status = { stage: 'ready', port: 3900, logTail: [], remote: false };

test('the log is filtered, cleared after a question, and leaves for others without secrets', async () => {
  const host = bridgeDouble({
    backend: { getStatus: () => Promise.resolve(status as never), findSecrets: async () => ['plain-words'] },
  });
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const lines = ['INFO key=plain-words, PIN=123456\n', 'ERROR no /home/ada/voice.wav\n', 'WARN slow\n', 'INFO done\n'];
  let refused = true;
  answerRequests({
    'GET /system/logs': () => ({ body: { lines, exists: true, path: '/data/kestrane.log' } }),
    'POST /system/logs/clear': () => {
      if (refused) return { status: 500, body: { detail: 'No' } };
      lines.length = 0;
      return { body: {} };
    },
  });
  await showStudio({ pages: { '/': () => null }, frame: LogSettings });
  const log = page.getByRole('log');
  await expect.element(log.getByText('INFO done')).toBeVisible();
  const agent = page.getByRole('button', { name: 'Ondrelle agent' });
  expect(agent.query()).toBeNull();
  repairAgents.setState({ installed: true });
  await agent.click();
  const { report } = takePendingRepairRequest()!;
  expect(report).toContain('ERROR no ~/voice.wav\nWARN slow\n');
  expect(report).not.toContain('INFO');

  await page.getByRole('button', { name: 'Copy what is shown' }).click();
  await expect.element(page.getByRole('button', { name: 'Copied' })).toBeVisible();
  expect(copied.mock.lastCall![0]).toMatch(/^INFO key=\*+REDACTED\*+, PIN=\*+REDACTED\*+\nERROR no ~\/voice.wav\n/);

  const search = page.getByRole('searchbox');
  await search.fill('DONE');
  await expect.element(log).toHaveTextContent(/^INFO done$/);
  await expect.element(agent).toBeDisabled();
  await search.fill('reel');
  await expect.element(log).toHaveTextContent('No matches');
  await search.fill('');

  const clear = page.getByRole('button', { name: 'Clear' });
  await clear.click();
  await clear.last().click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(log).toHaveTextContent('INFO done');
  refused = false;
  await clear.last().click();
  await expect.element(log).toHaveTextContent(/^No entries/);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  // The file of another machine: opening that path here would show something else.
  await expect.element(page.getByRole('button', { name: /^Open/ })).toBeVisible();
  host.push('backend:status', { ...status, remote: true } as never);
  await expect.element(page.getByRole('button', { name: /^Open/ })).not.toBeInTheDocument();
  await expect.element(page.getByText('/data/kestrane.log')).toBeVisible();
});

test('while the backend is gone, its last words stand in the log, with the way to have it back', async () => {
  const gone = { ...status, stage: 'crashed', logTail: ['Killed by the system'] };
  const host = bridgeDouble({ backend: { getStatus: () => Promise.resolve(status as never) } });
  answerRequests({ 'GET /system/logs': { body: { lines: ['INFO ready\n'] } } });
  await showStudio({ pages: { '/': () => null }, frame: LogSettings });
  const log = page.getByRole('log');
  await expect.element(log).toHaveTextContent('INFO ready');
  host.push('backend:status', gone);
  await expect.element(log).toHaveTextContent(/^Killed by the system$/);
  await expect.element(page.getByRole('button', { name: 'Retry' })).toBeVisible();
  await expect.element(page.getByText('does not answer')).not.toBeInTheDocument();
});
