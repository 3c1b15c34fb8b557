import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { RepairStartRequest } from '#bridge/table.ts';
import { startApp, until } from '#tests/support/app.ts';

const STAND_INS = join(import.meta.dirname, '../support/agents/bin');

const ask = (page: Page, request: Partial<RepairStartRequest>) =>
  page.evaluate((given) => window.ondrelle.repair.start(given), {
    agent: 'codex',
    mode: 'fix',
    report: '',
    context: '',
    workspace: 'app',
    ...request,
  } as const);
const state = (page: Page) => page.evaluate(() => window.ondrelle.repair.getState());
const ended = (page: Page) =>
  until('the end of the run', async () => {
    const now = await state(page);
    return now.status === 'running' ? undefined : now;
  });

test('every agent restarts the speech service over the way that it is lent, and only when it may', async () => {
  const app = await startApp({ env: { PATH: [STAND_INS, process.env['PATH']].join(delimiter) } });
  const page = await app.page();
  const starts = () => app.output().split('[backend] spawning').length - 1;
  const agents = await page.evaluate(() => window.ondrelle.repair.list());
  expect(agents).toMatchObject(['codex', 'claude', 'opencode', 'pi'].map((id) => ({ id, available: true })));
  for (const { id: agent, version } of agents) {
    expect(version).toBe(`${agent} 1.0.0 (stand-in)`);
    const before = starts();
    await ask(page, { agent, report: '#restart' });
    expect(await ended(page)).toMatchObject({
      status: 'complete',
      exitCode: 0,
      output: 'Restarting the speech service.\nThe speech service is ready again.\n',
    });
    expect(starts()).toBe(before + 1);
  }
  const before = starts();
  await ask(page, { mode: 'diagnose', report: '#restart' });
  expect((await ended(page)).output).toContain('The restart was refused: HTTP 405');
  expect(starts()).toBe(before);
});
