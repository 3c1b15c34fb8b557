/*
 * Starts repair runs through the window's bridge and judges them by their final state, by the
 * files they leave and by the application's own output. One application serves the tests, so a run
 * has to end before the next is asked for. The requests differ in agent, mode and features, which
 * decide what the agent may do. The last test quits the application and therefore has to stay
 * last.
 */
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { RepairStartRequest } from '#bridge/table.ts';
import { startApp, until, type App } from '#tests/support/app.ts';
import { probe } from '#tests/support/narration.ts';

const STAND_INS = join(import.meta.dirname, '../support/agents/bin');

/**
 * The request is spread last, so it overrides the defaults. It is passed as an argument because
 * the function runs in the page and cannot see variables of the test.
 */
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
/**
 * Gives undefined while the run goes on, which makes until ask again, and then the final state.
 * Call it after ask has resolved, or it may find the end of the run before.
 */
const ended = (page: Page) =>
  until('the end of the run', async () => {
    const now = await state(page);
    return now.status === 'running' ? undefined : now;
  });

let app: App;
beforeAll(async () => {
  app = await startApp({ env: { PATH: [STAND_INS, process.env['PATH']].join(delimiter) } });
});

test('an agent with nothing but its one tool makes an audiobook, and knows it in the next request', async () => {
  const page = await app.page();
  const report = '#audiobook The Ferry: It left at nine.';
  await ask(page, { agent: 'claude', report, features: ['audiobook'] });
  const { output } = await ended(page);
  expect(output).toBe('The audiobook is ready: books/The Ferry.m4b\n');
  const history = [
    { role: 'user' as const, content: report },
    { role: 'assistant' as const, content: output },
  ];
  // The earlier exchange is handed over in history, and '#louder' names no book. The agent can
  // know which one is meant only from there.
  await ask(page, { agent: 'claude', report: '#louder', history });
  expect((await ended(page)).output).toMatch(/^The audiobook is ready: books\/The Ferry.*\.m4b\n$/);
  // From 'The audiobook is ready: books/The Ferry.m4b\n' the part after ': ' is 'books/The
  // Ferry.m4b', a path below outputs. The state still holds the second run, so both files are
  // probed.
  for (const text of [output, (await state(page)).output]) {
    const file = join(app.folders.data, 'outputs', text.trim().split(': ')[1]!);
    expect((await probe(file)).format.tags).toMatchObject({ title: 'The Ferry' });
  }
});

test('every agent restarts the speech service over the way that it is lent, and only when it may', async () => {
  const page = await app.page();
  // Splitting gives one piece more than there are matches: two starts make three pieces, hence the
  // 1 taken off.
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
  // Counted afresh, since the loop has restarted the service once for each agent. In the mode
  // diagnose the request must be refused and the number stay the same.
  const before = starts();
  await ask(page, { mode: 'diagnose', report: '#restart' });
  expect((await ended(page)).output).toContain('The restart was refused: HTTP 405');
  expect(starts()).toBe(before);
});

test('an agent phones nobody before the person has read whom, and agreed', async () => {
  const page = await app.page();
  for (const [button, answer] of [
    ['Cancel', 'The user has not agreed'],
    // The call is on its way, and ends at the voice.
    ['Call now', 'Only a designed voice'],
  ] as const) {
    await ask(page, { agent: 'claude', report: '#phone', features: ['audiobook'] });
    const question = page.getByRole('dialog').filter({ hasText: '+19005550199' });
    await question.getByText('Say hello.').waitFor();
    await question.getByRole('button', { name: button }).click();
    expect((await ended(page)).output).toContain(answer);
    // The dialog has to be gone before the next round, whose question shows the same number and
    // could be mistaken for it.
    await question.waitFor({ state: 'detached' });
  }
});

test('an agent that ignores every request to end goes with the application all the same', async () => {
  await ask(await app.page(), { report: '#stubborn' });
  // Its first output proves that the agent is running. Quitting earlier could miss it, and the
  // test would show nothing.
  await until('its first words', async () => (await state(await app.page())).output);
  await app.quit();
});
