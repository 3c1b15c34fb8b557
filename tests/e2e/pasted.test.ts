/*
 * Runs the built desktop bridge as a child process on a display of its own and delivers text into
 * another program's window, as dictation does. The tests share one setup and then make a single
 * thing difficult: a page that doesn't respond, a clipboard whose owner is stopped, a window that
 * has gone. Results are read from the other program and its clipboard, and from the bridge's reply
 * to `deliver`.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { DesktopBridgeClient } from '#main/desktop-bridge/client.ts';
import { chromiumPath } from '#tests/support/chromium.ts';
import { startDisplay } from '#tests/support/display.ts';
import { openOtherProgram } from '#tests/support/other-program.ts';
import { processesWith } from '#tests/support/processes.ts';

afterEach(() => void vi.unstubAllEnvs());

/**
 * DISPLAY is set first, because the next line reads it from the environment. The bridge is closed
 * when the test ends, even a failed one.
 */
async function startAtDesktop() {
  vi.stubEnv('DISPLAY', await startDisplay());
  const other = await openOtherProgram(process.env['DISPLAY']!);
  const bridge = new DesktopBridgeClient({ command: [process.execPath, 'dist/main/desktop-bridge.js'] });
  onTestFinished(() => bridge.close());
  // One session serves all texts of a call. Each delivery is awaited before the next, which fixes
  // their order, and a reply other than 'inserted' fails the test.
  const say = async (...texts: string[]) => {
    const session = await bridge.request({ method: 'begin', origin: 'tray' });
    for (const text of texts) expect(await bridge.request({ method: 'deliver', session, text })).toBe('inserted');
  };
  return { other, say, bridge };
}

test('a web page gets all sentences in order, and nothing that was copied before, also while it is busy', async () => {
  const { other, say } = await startAtDesktop();
  const browser = await chromium.launch({ executablePath: chromiumPath!, headless: false });
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  await page.setContent('<title>Mail</title><textarea></textarea>');
  const field = page.locator('textarea');
  await field.click();
  await expect.poll(() => other.focused()).toMatch(/^Mail/);
  await other.copy('copied before');
  const sentences = ['Καλημέρα.', ' It is typed.', ' Τι κάνεις;', ' 你好。'];
  // Not awaited: the loop blocks the page's main thread for 1.5 seconds while the sentences are
  // delivered.
  const busy = page.evaluate(() => {
    for (const end = Date.now() + 1500; Date.now() < end;);
  });
  await say(...sentences);
  await busy;
  await expect.poll(() => field.inputValue()).toBe(sentences.join(''));
  await expect.poll(() => other.clipboard()).toBe('copied before');
});

test('what was copied is there again after a dictation, however much it is and however slow its program', async () => {
  const { other, say } = await startAtDesktop();
  // 22 characters times 30,000 make 660,000.
  const much = 'As much as a picture. '.repeat(30_000);
  const owner = await other.copy(much);
  // A stopped owner can't hand out what it holds, so the dictation starts against a clipboard that
  // doesn't answer for two seconds.
  owner.kill('SIGSTOP');
  const said = say('Καλημέρα.');
  await sleep(2000);
  owner.kill('SIGCONT');
  await said;
  await expect.poll(async () => (await other.clipboard()) === much).toBe(true);
  expect(await other.written()).toBe('Καλημέρα.');
});

test('words for a window that has just closed don’t count as written', async () => {
  const { bridge } = await startAtDesktop();
  const session = await bridge.request({ method: 'begin', origin: 'tray' });
  const end = (program: string, signal: NodeJS.Signals) => {
    const { pid } = processesWith(program).find(({ parent }) => parent === process.pid)!;
    process.kill(pid, signal);
  };
  // It goes on telling that the window has the keyboard.
  end('openbox', 'SIGSTOP');
  end('zenity', 'SIGKILL');
  await sleep(200);
  expect(await bridge.request({ method: 'deliver', session, text: 'Hello' })).toBe('copied');
});
