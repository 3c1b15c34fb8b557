/*
 * Throws an error inside a click in the page and follows where it is told: in the agent's text box
 * if an agent is on the PATH, otherwise in a notice, and both times in what the application
 * reports to the test.
 */
import { delimiter, join } from 'node:path';
import { expect, test } from 'vitest';
import { startApp } from '#tests/support/app.ts';

const AGENTS = join(import.meta.dirname, '../support/agents/bin');

test.each([
  ['put before the agent once, then told in a notice', true],
  ['told in a notice at once where no agent is installed', false],
])('a click that fails is %s, and always on the console', async (_, agent) => {
  // The agents' folder goes in front, so its programs are found before others of the same name.
  const path = [...(agent ? [AGENTS] : []), process.env['PATH']].join(delimiter);
  const app = await startApp({ env: { ONDRELLE_SKIP_BACKEND: '1', PATH: path } });
  const page = await app.page();
  // The dock has asked by then which agents there are.
  await page.getByRole('button', { name: 'Ondrelle Agent' }).waitFor();
  await page.evaluate(() => window.ondrelle.repair.list({}));
  const click = () =>
    page.evaluate(() => {
      const button = document.body.appendChild(document.createElement('button'));
      button.onclick = () => {
        throw new Error('No page at /home/ann');
      };
      button.click();
    });
  await click();
  const notice = page.getByText('Something went wrong').first();
  if (agent) {
    // The home folder in the message is shortened to ~ before it is put to the agent.
    await expect.poll(() => page.getByRole('textbox').inputValue()).toContain('No page at ~');
    expect(await notice.isVisible()).toBe(false);
    await click();
  }
  await notice.waitFor();
  expect(await page.getByRole('region', { name: 'Ondrelle Agent' }).count()).toBe(agent ? 1 : 0);
  const told: string[] = [];
  // push returns the new length, so polling adds up the reports: two clicks with an agent, one
  // without.
  await expect.poll(() => told.push(...app.takeFaults())).toBe(agent ? 2 : 1);
  expect(told[0]).toContain('No page at');
  expect(await page.getByText('/home/ann').count()).toBe(0);
});
