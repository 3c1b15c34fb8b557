/*
 * Fills in the bug report as a person would and inspects the address that it would open in the
 * browser, which carries title and body as parameters. The faked bridge and backend supply crash
 * data, logs and paths with a personal name, a token and a mail address strewn in. The tests check
 * both sides of the rule: useful facts must reach the report, and private ones must be replaced in
 * each place where they turn up. They also cover the hint about a newer version and a backend that
 * no longer runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ReportBug, type ReportBugProps } from '#page/components/report/report-bug.tsx';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

// The addresses are one shared object that the page reads, so the entry is set before each test
// and cleared after it.
beforeEach(() => void (outsideAddresses.repository = { home: 'https://code.example/o', facts: '' }));
afterEach(() => {
  vi.unstubAllGlobals();
  outsideAddresses.repository = null;
});

/**
 * Put together at run time: a prefix and 33 characters, in the shape of an access token.
 */
const TOKEN = `hf_${'aB3'.repeat(11)}`;
const crash = {
  timestamp: Date.UTC(2027, 0, 2),
  version: '1.2.3',
  exitCode: null,
  signal: 'SIGSEGV',
  uptimeMs: 61_000,
  logTail: [`no room on quill-pc for ${TOKEN}`],
  acknowledged: false,
};
const status = { stage: 'ready', port: 3900, managed: true, remote: false, logTail: [], lastCrash: crash };

const label = page.getByRole('button', { name: 'Report a bug' });
const submit = page.getByRole('button', { name: 'Open report on GitHub' });

/**
 * Returns a list that is still empty at first. It fills when the report is submitted, because
 * openExternal notes the address instead of opening it.
 */
function showReport(props: ReportBugProps, { update = {}, backend = {} }: { update?: object; backend?: object } = {}) {
  const opened: string[] = [];
  bridgeDouble({
    backend: {
      getStatus: () => Promise.resolve({ ...status, ...backend } as never),
      // Stands for secrets that only the backend side knows. The words "hush hush" have no telling
      // shape, so they can be hidden only through this call.
      findSecrets: async (text) => ['hush hush'].filter((secret) => text.includes(secret)),
      getSetupDiagnostics: () => Promise.resolve('No wheel fits'),
    },
    app: { accountNames: ['maria'] },
    files: { openExternal: async (address) => void opened.push(address) },
    updates: { getState: () => Promise.resolve(update as never) },
  });
  return showStudio({ pages: { '/': () => null }, frame: () => <ReportBug {...props} /> }).then(() => opened);
}

test('a report opens with all that is known and nothing that is nobody else’s business', async () => {
  // The name "quill" can be learnt from the home directory in data_dir. It must then be hidden
  // where no home path gives it away, such as the /media path in the log or the computer name in
  // the crash.
  answerRequests({
    'GET /system/info': { body: { platform: 'linux', ram_total_gb: 16, data_dir: '/home/quill/voices' } },
    'GET /engines': { body: { tts: { active: 'standard' } } },
    'GET /system/logs': { body: { lines: ['login ada@quill.example\n', 'open /media/quill/disk\n'] } },
    'GET /system/last-run-crash': { body: { record: { detected_at: 1e15, log_tail: null, last_activity: null } } },
  });
  const opened = await showReport({ error: new Error(`No reel at /home/quill/a.wav for ${TOKEN}`) });
  await label.click();
  const summary = page.getByRole('textbox');
  await expect.element(summary).toHaveValue('No reel at ~/a.wav for ***REDACTED***');
  // Spaces alone do not count as a summary, so nothing is opened and the hint appears.
  await summary.fill('  ');
  await submit.click();
  await expect.element(page.getByText('Describe it in one line first.')).toBeVisible();
  await summary.fill(`Quill's dub stops, ${TOKEN} hush hush`);
  await submit.click();
  await expect.poll(() => opened).toHaveLength(1);

  const { searchParams } = new URL(opened[0]!);
  // What the person typed is cleaned too, and the name is found although it is written with a
  // capital here.
  expect(searchParams.get('title')).toBe("[Bug] ***REDACTED***'s dub stops, ***REDACTED*** ***REDACTED***");
  const body = searchParams.get('body')!;
  for (const told of [
    'No reel at ~/a.wav',
    'ram_total_gb: 16',
    'TTS: standard',
    'Signal: SIGSEGV',
    'Uptime (seconds): 61',
    '## Previous unclean shutdown',
    '## Current backend log',
    'open /media/***REDACTED***/disk',
  ])
    expect(body).toContain(told);
  // Decoded first, so an escaped form cannot hide a leak. It covers the title and the body at
  // once, in any case of letters.
  expect(decodeURIComponent(opened[0]!)).not.toMatch(/quill|hf_|ada@/i);
});

test('whoever reports without a newer version is told of it first; a backend that is gone holds no report back', async () => {
  // The failure is of no known class and the backend had worked before. Even with setup on, the
  // report must not present it as a failed installation.
  const failure = { code: 'UNCLASSIFIED', stage: 'crashed', hadWorked: true, proxyConfigured: false };
  const opened = await showReport(
    { setup: true },
    {
      update: { status: 'downloaded', currentVersion: '1.2.3', availableVersion: '1.3.0' },
      backend: {
        stage: 'crashed',
        logTail: ['quill-pc', 'quill-pc', 'maria-pc'],
        runtimePath: '/home/quill/runtime',
        failure,
      },
    },
  );
  await label.click();
  await page.getByRole('textbox').fill('Dub stops');
  await submit.click();
  await expect.element(page.getByText(/v1\.2\.3.*v1\.3\.0/)).toBeVisible();
  // The first press only shows the two versions. It takes the second button to open the report.
  expect(opened).toEqual([]);
  await page.getByRole('button', { name: 'Report anyway' }).click();
  await expect.poll(() => opened).toHaveLength(1);
  expect(new URL(opened[0]!).searchParams.get('title')).toBe('[Bug] Dub stops');
  const body = new URL(opened[0]!).searchParams.get('body');
  expect(body).not.toMatch(/Install failure|Proxy set/);
  expect(body).toContain('OUTDATED — v1.3.0');
  expect(body).toContain('Stage: crashed\nProgress: {}');
  expect(body).toContain('```\nNo wheel fits\n```');
  // The two equal lines are folded into one with a count before the names are hidden. Counting
  // afterwards would find three equal lines, since "quill-pc" and "maria-pc" look alike once
  // redacted. One name comes from the runtime path, the other from the account names.
  expect(body).toMatch(/## Current backend failure[^]*\n\*{3}REDACTED\*{3}-pc \(×2\)\n\*{3}REDACTED\*{3}-pc\n/);
});
