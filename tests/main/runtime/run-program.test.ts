/*
 * Runs small shell scripts through `runProgram` and checks how each ending reaches the caller: as
 * output, as an error that carries what was said, as a timeout or as a cancellation. Scripts that
 * would sleep far longer than the test lasts show whether processes are really gone afterwards, by
 * looking for their unusual number of seconds.
 */
import { expect, test } from 'vitest';
import { RuntimeLaunchRefusedError } from '#main/backend/launch-refusal.ts';
import { runProgram } from '#main/runtime/run-program.ts';
import { processesWith } from '#tests/support/processes.ts';

/**
 * `more` is spread last, so a test can shorten the limit of 20 seconds.
 */
const ask = (script: string, more: Partial<Parameters<typeof runProgram>[4]> = {}) =>
  runProgram('sh', ['-c', script], '/', process.env, { timeoutMs: 20_000, ...more });

test('a question gives its answer, or the failure with everything that was said', async () => {
  await expect(ask('echo yes; echo no >&2')).resolves.toBe('yes\n');
  await expect(ask('echo yes; echo no >&2', { captureStderr: true })).resolves.toBe('yes\n\nno\n');
  await expect(ask('echo half; exit 7')).rejects.toMatchObject({ code: 7, stdout: 'half\n' });
  await expect(runProgram('/nowhere', [], '/', {}, { timeoutMs: 1000 })).rejects.toMatchObject({ code: 'ENOENT' });
  // This file exists but can't be executed, which is told apart from a program that isn't there.
  await expect(runProgram('/etc/passwd', [], '/', {}, { timeoutMs: 1000 })).rejects.toBeInstanceOf(
    RuntimeLaunchRefusedError,
  );
});

// In the second case the shell exits at once with 0, but its child still holds the output open. In
// the third, `setsid` takes the child out of the process group; it ends by itself after 2 seconds.
test.each([
  ['hangs', 'sleep 1234.5'],
  ['left a program behind', 'sleep 1234.5 & exit 0'],
  ['left one behind that went its own way', 'setsid sleep 2 & exit 0'],
])('a question that %s ends with its time', async (_, script) => {
  await expect(ask(`echo asked; ${script}`, { timeoutMs: 200 })).rejects.toMatchObject({
    code: 'ETIMEDOUT',
    stdout: 'asked\n',
  });
  await expect.poll(() => processesWith('1234.5')).toEqual([]);
});

test('whoever cancels is told so, once the program has ended', async () => {
  const cancel = new AbortController();
  const asked = ask('sleep 1234.5', { signal: cancel.signal, onSpawn: () => cancel.abort(new Error('enough')) });
  await expect(asked).rejects.toThrow('enough');
  await expect.poll(() => processesWith('1234.5')).toEqual([]);
});
