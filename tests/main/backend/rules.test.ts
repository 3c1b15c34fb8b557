import { expect, test } from 'vitest';
import { exitReport, type ProcessExit } from '#main/backend/exit-report.ts';
import { countMiss, judgeMisses, NO_MISSES, type ProbeOutcome } from '#main/backend/health-rules.ts';
import { loadBlockMessage, spawnFailureMessage, startupTimeoutMessage } from '#main/backend/messages.ts';
import { listeningUser } from '#main/backend/port-holder.ts';
import { availableBackendPort } from '#main/backend/port-search.ts';
import { readinessDeadline, startupBudgetMs } from '#main/backend/readiness.ts';
import { smartAppControlState } from '#main/backend/smart-app-control.ts';
import { parseBackendCmdOverride } from '#main/backend/spawn-plan.ts';
import { changeStage } from '#main/backend/stage.ts';
import { GIB } from '#shared/utils/sizes.ts';

const own = { stage: 'ready', managed: true, ownProcessRuns: true } as const;
const external = { stage: 'ready', managed: false, ownProcessRuns: false } as const;
const times = (count: number, outcome: ProbeOutcome) => Array<ProbeOutcome>(count).fill(outcome);

test.each<[string, ProbeOutcome[], Parameters<typeof judgeMisses>[1], string]>([
  ['two misses are nothing yet', times(2, 'refused'), external, 'none'],
  ['a good answer in between starts the count again', ['timeout', 'timeout', 'ok', 'timeout'], own, 'none'],
  ['own process, late answers', times(3, 'timeout'), own, 'busy'],
  ['own process, no listener any more', times(3, 'refused'), own, 'busy'],
  ['busy is said once', times(4, 'timeout'), { ...own, stage: 'unresponsive' }, 'none'],
  ['own process ended', times(3, 'refused'), { ...own, ownProcessRuns: false }, 'gone'],
  ['its end is being dealt with', times(9, 'refused'), { ...own, stage: 'attaching', ownProcessRuns: false }, 'none'],
  ['external, one refusal', ['timeout', 'timeout', 'refused'], external, 'busy'],
  ['external, three refusals', ['timeout', ...times(3, 'refused')], external, 'gone'],
  ['bad answers are life', times(14, 'rejected'), own, 'none'],
  ['fifteen bad answers', times(15, 'rejected'), own, 'unhealthy'],
  ['unhealthy is said once', times(16, 'rejected'), { ...own, stage: 'failed' }, 'none'],
])('health: %s', (_, outcomes, backend, verdict) => {
  expect(judgeMisses(outcomes.reduce(countMiss, NO_MISSES), backend)).toBe(verdict);
});

test('a stage change clears only what it names, and the diagnosis', () => {
  const before = { stage: 'failed', managed: true, message: 'why', diagnosis: 'auth_required' } as const;
  expect(changeStage(before, 'attaching')).toEqual({ stage: 'attaching', managed: true, message: 'why' });
  expect(changeStage(before, 'ready', { managed: undefined, message: undefined })).toEqual({
    stage: 'ready',
    managed: false,
  });
});

test.each([
  [undefined, 4, 32, 600],
  [undefined, 8, 8, 600],
  [undefined, 8, 16, 300],
  ['900', 2, 4, 900],
  ['0.5', 8, 16, 0.5],
  ['', 8, 16, 300],
  ['-1', 8, 16, 300],
  ['soon', 8, 16, 300],
])('budget %o with %i processors and %i GiB: %i s', (setting, cpus, gib, seconds) => {
  expect(startupBudgetMs(setting, { cpus, memory: gib * GIB })).toBe(seconds * 1000);
});

test.each([
  [undefined, 300],
  [10, 300],
  [250, 400],
  [890, 900],
])('a start whose last line came after %o s may take %i s', (line, seconds) => {
  expect(readinessDeadline(0, 300_000, line === undefined ? undefined : line * 1000)).toBe(seconds * 1000);
});

test.each<[string, number, Record<number, string>, number[], number | string]>([
  ['free', 3900, {}, [], 3900],
  ['reserved by the system', 3900, { 3900: 'EACCES' }, [], 4900],
  ['taken: the caller finds out by whom', 3900, { 3900: 'EADDRINUSE' }, [], 3900],
  ['a backend on the next one', 3900, { 3900: 'EACCES', 4900: 'EADDRINUSE' }, [4900], 4900],
  ['another program on the next one', 3900, { 3900: 'EACCES', 4900: 'EADDRINUSE' }, [], 5900],
  ['near the end of all ports', 65_000, { 65_000: 'EACCES' }, [], 'EACCES'],
  ['another error', 3900, { 3900: 'EADDRNOTAVAIL' }, [], 'EADDRNOTAVAIL'],
])('port search: %s', async (_, preferred, errors, backends, expected) => {
  const search = availableBackendPort({
    preferred,
    keepTaken: true,
    isBackend: async (port) => backends.includes(port),
    probe: async (port) => {
      if (errors[port]) throw Object.assign(new Error(errors[port]), { code: errors[port] });
    },
  });
  if (typeof expected === 'number') expect(await search).toBe(expected);
  else await expect(search).rejects.toThrow(expected);
});

test('the holder of a port is the most exact listener, by the kernel’s lists', () => {
  const connections = `  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt   uid  timeout inode
   0: 00000000:0F3C 00000000:0000 0A 00000000:00000000 00:00000000 00000000  1002        0 41 1
   1: 0100007F:0F3C 00000000:0000 0A 00000000:00000000 00:00000000 00000000  1001        0 42 1
   2: 0100007F:1324 0100007F:0F3C 01 00000000:00000000 00:00000000 00000000  1003        0 43 1
   0: 00000000000000000000000000000000:1324 00000000000000000000000000000000:0000 0A 00000000:00000000 00:00000000 00000000  1004 0 44 1`;
  expect([3900, 4900, 5900].map((port) => listeningUser(connections, port))).toEqual([1001, 1004, undefined]);
});

const exit = (facts: Partial<ProcessExit>): ProcessExit => ({
  code: 1,
  signal: null,
  port: 3900,
  output: [],
  errors: [],
  faultSummary: '',
  smartAppControl: 'unknown',
  platform: 'linux',
  ...facts,
});
const bind = (errno: number) => [`[Errno ${errno}] error while attempting to bind on address ('127.0.0.1', 3900)`];
const many = Array.from({ length: 25 }, (_, index) => `line ${index}`);

test.each<[string, Partial<ProcessExit>, string, RegExp]>([
  ['its own word for a taken port', { code: 78 }, 'port_in_use', /^Port 3900 is already in use/],
  ['a bind error', { output: bind(98) }, 'port_in_use', /^Port 3900 is already in use/],
  ['a port it may not have', { output: bind(10_013) }, 'port_in_use', /refused access to port 3900/],
  ['another error while binding', { output: bind(111) }, 'crashed', /exited unexpectedly \(exit code 1\)/],
  ['a signal', { code: null, signal: 'SIGKILL' }, 'crashed', /^Backend exited unexpectedly \(signal SIGKILL\)\.$/],
  ['one error line', { output: ['x'], errors: ['x'] }, 'crashed', /Last output: x$/],
  [
    'many error lines',
    { output: many, errors: many },
    'crashed',
    /Last output: line 24\nLast stderr:\nline 5\n[^]*24$/,
  ],
  ['a native fault', { output: many, faultSummary: 'Fault at x' }, 'crashed', /Last output: Fault at x$/],
  [
    'a file that the system blocks',
    { errors: ['An Application Control policy has blocked this file'], smartAppControl: 'on' },
    'crashed',
    /refused to load one of the engine's files\. A Windows|Smart App Control blocked it\.$/,
  ],
  [
    'a file that Windows does not load, without saying why',
    { errors: ['ImportError: DLL load failed while importing x'], smartAppControl: 'evaluation', platform: 'win32' },
    'crashed',
    /Windows Smart App Control blocked it\.$/,
  ],
])('exit: %s', (_, facts, stage, message) => {
  const report = exitReport(exit(facts));
  expect(report.stage).toBe(stage);
  expect(report.message).toMatch(message);
});

test('spawn failures advise by who owns the program', () => {
  const refusal = (code: string) => Object.assign(new Error(`spawn x ${code}`), { code });
  const ours = { runtimeOwned: true, smartAppControl: 'on' } as const;
  expect(spawnFailureMessage('x', refusal('ENOENT'), ours)).toMatch(/ENOENT\. Install or repair the local runtime/);
  expect(spawnFailureMessage('x', refusal('UNKNOWN'), ours)).toMatch(/Windows Smart App Control blocked it\.$/);
  expect(spawnFailureMessage('x', refusal('EACCES'), ours)).toBe('Could not start x: spawn x EACCES');
  expect(spawnFailureMessage('x', refusal('EMFILE'), { ...ours, runtimeOwned: false })).toMatch(/EMFILE$/);
  expect(loadBlockMessage('exit code 1', 'x', 'antivirus', 'on')).toMatch(
    /Your antivirus blocked it\. Last output: x$/,
  );
});

test('a silent start quotes the backend’s log within bounds', () => {
  const message = (tail: string[], stale = false) =>
    startupTimeoutMessage(3900, 300_400, { owned: true, log: { path: '~/kestrane.log', tail, stale } });
  expect(message([], true)).toContain('(~/kestrane.log) has nothing new since this launch started.\nSlow disks');
  const lines = message(many.map((line) => line.padEnd(100, '.')));
  expect(lines.length).toBeLessThanOrEqual(1200);
  expect(lines).toContain('line 24');
  expect(lines).not.toContain('line 0.');
  const long = message(['x'.repeat(5000) + '😀end']);
  expect(long).toHaveLength(1200);
  expect(long).toMatch(/\n…x+😀end\n/);
  expect(startupTimeoutMessage(3900, 300_400, { owned: false })).toBe(
    'Backend did not answer on port 3900 within 300 s (KESTRANE_STARTUP_BUDGET_S). Nothing was spawned for this attempt.',
  );
});

test.each([
  ['["/my programs/python","-m","x"]', ['/my programs/python', '-m', 'x']],
  [' python  -m x ', ['python', '-m', 'x']],
  ['  ', undefined],
  ['[]', undefined],
  ['["a", 1]', undefined],
  ['[python', undefined],
  ['[" "]', undefined],
])('command %o reads as %o', (raw, argv) => expect(parseBackendCmdOverride(raw)).toEqual(argv));

test.each([
  ['    VerifiedAndReputablePolicyState    REG_DWORD    0x2', 'evaluation'],
  ['    VerifiedAndReputablePolicyState    REG_DWORD    0x7', 'unknown'],
  ['', 'unknown'],
])('registry answer %o: %s', (text, state) => expect(smartAppControlState(text)).toBe(state));
