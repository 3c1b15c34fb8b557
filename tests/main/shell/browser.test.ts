/*
 * Runs a shell script in place of the browser and checks which of its error lines ends up as the
 * reason for the failed start.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { runBrowser } from '#shell/chromium/browser.ts';

test('of a browser that has broken down its last words are told, without the complaints that stop none', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-browser-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const program = join(folder, 'browser');
  // Fifty of these lines come to about 15 KB, which must neither displace nor accompany the one
  // line that matters. Both the rejected `up` and the result of `exited` carry it.
  const complaint = `[1:2:0102/1:ERROR:dbus/bus.cc:408] ${'Failed to connect to the bus. '.repeat(9)}`;
  await writeFile(program, `#!/bin/sh\nyes '${complaint}' | head -n 50 >&2\necho 'Out of memory' >&2\nexit 1\n`, {
    mode: 0o755,
  });
  const { exited, up } = runBrowser(program, folder, []);
  await expect(up).rejects.toThrow('Out of memory');
  expect((await exited).failure?.cause).toBe('Out of memory');
});
