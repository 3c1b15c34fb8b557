/*
 * Starts real child processes through runAgent and checks how each run ends, what it printed and
 * which problems it reported. The helper passes the request as the program's input and gathers
 * everything in one `seen` object, which the callbacks go on filling while the test waits. Tests
 * therefore await `agent.ended` before they judge `seen`, apart from the stop test, which first
 * polls for output.
 */
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { runAgent } from '#main/agents/processes/run-agent.ts';

const STAND_IN = join(import.meta.dirname, '../../support/agents/bin/codex');

function run(request: string, executable = STAND_IN) {
  const seen = { output: '', length: 0, problems: [] as string[] };
  const agent = runAgent({
    command: { executable, prefix: [] },
    args: ['exec', '-'],
    cwd: tmpdir(),
    env: process.env,
    input: request,
    onOutput(text) {
      // The length counts everything while only the last 1000 characters are kept, so the 50 MB
      // case can check both the size and the final line without holding the text.
      seen.length += text.length;
      seen.output = (seen.output + text).slice(-1000);
    },
    onProblem: (message) => seen.problems.push(message),
  });
  return { agent, seen };
}

test.each([
  ['an answer', 'Tell me', 0, 'You asked: Tell me\n'],
  ['a character that comes byte by byte', '#split', 0, 'Grüße 🎧\n'],
  ['a failure in the middle of the work', '#crash', 7, 'This goes well so far.\n'],
  ['an end by the system', '#killed', null, ''],
  ['an output that a leftover program holds open', '#leftover', 0, 'Done.\n'],
])('%s ends as what it is', async (_, request, code, output) => {
  const { agent, seen } = run(request);
  expect(await agent.ended).toEqual({ code });
  expect(seen).toMatchObject({ output, problems: [] });
});

test('an output of 50 MB arrives whole', async () => {
  const { agent, seen } = run('#flood');
  expect(await agent.ended).toEqual({ code: 0 });
  expect(seen.length).toBeGreaterThan(50_000_000);
  expect(seen.output).toMatch(/The flood is over\.\n$/);
});

test('a program that never reads its long request ends as if it had', async () => {
  // Five million characters are far more than a pipe holds, and /bin/true exits without reading.
  // The write is cut off halfway, which must not turn up as a problem.
  const { agent, seen } = run('x'.repeat(5_000_000), '/bin/true');
  expect(await agent.ended).toEqual({ code: 0 });
  expect(seen.problems).toEqual([]);
});

test('a program that cannot be started says so, and the run is over', async () => {
  const { agent, seen } = run('Tell me', join(tmpdir(), 'no-such-agent'));
  expect(await agent.ended).toEqual({ code: null });
  expect(seen.problems).toEqual([expect.stringMatching(/^Agent could not start: .*ENOENT/)]);
});

test.each(['#hang', '#stubborn'])('a stop ends %s', async (request) => {
  const { agent, seen } = run(request);
  // The first output proves that the program is up and running, so the stop meets a working
  // program and not one that is still starting.
  await expect.poll(() => seen.output).not.toBe('');
  agent.stop();
  expect(await agent.ended).toEqual({ code: null });
});
