/*
 * Checks the texts of a bug report and the addresses that carry them: the shortened crash log, the
 * lines of facts, the link to a new issue and the search for similar ones. The address tests set
 * `outsideAddresses.repository`, an object shared by the whole module, so it is emptied again
 * after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ApiError } from '#page/lib/api/api-error.ts';
import { clampCrashTail } from '#page/lib/report/excerpt.ts';
import { formatCrashContext, formatHostSnapshot, reachabilitySection } from '#page/lib/report/facts.ts';
import { buildIssueSearchUrl, composeBugReportUrl, fitEncoded } from '#page/lib/report/issue-address.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  outsideAddresses.repository = null;
});

test('of a long log its end stays, and the cause that stands far above it', () => {
  const lines = Array.from({ length: 200 }, (_, line) => `  File "x.py", line ${line}`).join('\n');
  expect(clampCrashTail('x'.repeat(1200))).toHaveLength(1200);
  const plain = clampCrashTail(lines);
  expect(plain).toHaveLength(1200);
  expect(plain).toMatch(/^… \(truncated\)\n[^]*line 199$/);

  // Python prints the cause of a chained error above this sentence, far from the end of the log,
  // so the cause is kept as a first line before the cut.
  const link = 'During handling of the above exception, another exception occurred:';
  const chained = clampCrashTail(`Traceback\nOSError: disk gone\n\n${link}\n${lines}`);
  expect(chained).toMatch(/^OSError: disk gone\n… \(truncated — chained[^]*line 199$/);
  expect(chained.length).toBeLessThanOrEqual(1200);
  // Nothing stands above the sentence here, so there is no cause to keep and the plain mark is
  // used.
  expect(clampCrashTail(`${link}\n${lines}`)).toMatch(/^… \(truncated\)\n/);

  // In a dump of a fatal error the line that names it comes after the 200 others, and the excerpt
  // starts there.
  const dump = `${lines}\nFatal Python error: Segmentation fault\n\nCurrent thread 0x1 (most recent call first):\n`;
  expect(clampCrashTail(`${dump}  File "/a/backend/x.py", line 3 in run`)).toMatch(/^Fatal Python error/);
});

test('a report fits into an address, whatever its texts are made of', () => {
  expect(composeBugReportUrl({})).toBeNull();
  // 'é' takes six characters once encoded (%C3%A9), so ten fill the limit of 60 exactly. Eleven
  // would need 66 and are cut to ten; the note about the cut comes on top of the limit.
  expect(fitEncoded('é'.repeat(10), 60)).toBe('é'.repeat(10));
  expect(fitEncoded('é'.repeat(11), 60)).toBe(`${'é'.repeat(10)}\n… (truncated)`);

  outsideAddresses.repository = { home: 'https://code.example/o', facts: '' };
  for (const error of [undefined, null, false, ''])
    expect(new URL(composeBugReportUrl({ error })!).searchParams.get('body')).not.toContain('## Error');
  // The lone surrogate would make `encodeURIComponent` throw, and the stack brings its own code
  // fences, which could end the quoted block early.
  const error = Object.assign(new ApiError(500, `half \uD800 ${'m'.repeat(1300)}`, { docs_topic: 'GPU_OOM' }), {
    stack: '```\nnot the end\n'.repeat(300),
  });
  const address = new URL(composeBugReportUrl({ error, breadcrumbs: '12:00:00 view:dub' })!);
  expect(address.href).toMatch(/^https:\/\/code\.example\/o\/issues\/new\?title=/);
  expect(address.href.length).toBeLessThan(7400);
  expect(address.searchParams.get('title')).toMatch(/^\[Bug\] half � m{73}$/);
  const body = address.searchParams.get('body')!;
  expect(body).toContain('\nBackend failure topic: GPU_OOM\n');
  // What is quoted stays within its block.
  expect(body.match(/^```$/gm)).toHaveLength(4);
  expect(body).toContain('12:00:00 view:dub');

  // Numbers and words of two letters drop out, as they would narrow the search to this one case.
  const search = new URL(buildIssueSearchUrl(new Error('Voice 12: no reel found at 9'))!);
  expect(search.searchParams.get('q')).toBe('is:issue Voice reel found');
  bridgeDouble({ app: { accountNames: ['quill'] } });
  // 'quill' goes because the bridge names it as an account. 'maria' is not in that list, but
  // stands in the home path of the same message, and goes along with 'maria-pc' and the path.
  const named = new URL(buildIssueSearchUrl(new Error('No rights for quill, maria on maria-pc at /home/maria/x'))!);
  expect(named.searchParams.get('q')).toBe('is:issue rights for');
});

test('a fact that nobody knows leaves no line', () => {
  const runtime = { pythonPresent: false, uvPresent: null, pathFlags: [] };
  const host = {
    os: 'linux',
    arch: 'x64',
    cpu: null,
    ramGb: 8,
    diskFreeGb: 0,
    gpu: null,
    runtime,
  };
  // A zero is a known value and is printed. `uvPresent: null` still gives a line, 'unknown',
  // whereas `cpu` and `gpu` with null give none.
  const lines = [
    'runtime disk free gb: 0',
    'runtime python: MISSING',
    'runtime uv: unknown',
    'runtime path flags: none',
  ];
  expect(formatHostSnapshot(host, { machine: false })).toEqual(lines);
  expect(formatHostSnapshot(host, { machine: true })).toEqual([
    'os (app): linux',
    'arch (app): x64',
    'ram_total_gb (app): 8',
    ...lines,
  ]);
  const memory = { ram_free_gb: 1, ram_total_gb: 8 };
  expect(formatCrashContext({ kind: 'load', ...memory, seconds_before_exit: 0 })).toEqual([
    'Last activity: load (0 s before exit)',
    'Free memory then: 1 of 8 GB RAM',
  ]);
  // A total of 0 means that the machine has no swap; the call above leaves the swap fields out,
  // and its line says nothing of swap.
  expect(formatCrashContext({ kind: 'load', ...memory, swap_free_gb: 0, swap_total_gb: 0 }).at(-1)).toMatch(
    /, no swap$/,
  );
  expect(reachabilitySection(new ApiError(0, 'gone'), { remote: false, managed: true }, null)).toEqual([
    '## Backend reachability',
    '',
    '**Connection:** `managed local`',
    '**Last backend response:** none this session',
    '**HTTP status:** transport failure',
    '',
  ]);
});
