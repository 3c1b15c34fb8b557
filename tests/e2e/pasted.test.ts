import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { DesktopBridgeClient } from '#main/desktop-bridge/client.ts';
import { startDisplay } from '#tests/support/display.ts';
import { openOtherProgram } from '#tests/support/other-program.ts';

afterEach(() => void vi.unstubAllEnvs());

async function startAtDesktop() {
  vi.stubEnv('DISPLAY', await startDisplay());
  const other = await openOtherProgram(process.env['DISPLAY']!);
  const bridge = new DesktopBridgeClient({ command: [process.execPath, 'dist/main/desktop-bridge.js'] });
  onTestFinished(() => bridge.close());
  const say = async (...texts: string[]) => {
    const session = await bridge.request({ method: 'begin', origin: 'tray' });
    for (const text of texts) expect(await bridge.request({ method: 'deliver', session, text })).toBe('inserted');
  };
  return { other, say };
}

test('what was copied is there again after a dictation, however much it is and however slow its program', async () => {
  const { other, say } = await startAtDesktop();
  const much = 'As much as a picture. '.repeat(30_000);
  const owner = await other.copy(much);
  owner.kill('SIGSTOP');
  const said = say('Καλημέρα.');
  await sleep(2000);
  owner.kill('SIGCONT');
  await said;
  await expect.poll(async () => (await other.clipboard()) === much).toBe(true);
  expect(await other.written()).toBe('Καλημέρα.');
});
