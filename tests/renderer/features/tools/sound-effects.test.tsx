/*
 * Drives the sound effects tool in a browser against faked routes and reads back what the page
 * says. Each test hands `show` an engine status and, where it generates, an answer; `show` returns
 * the bodies posted to the generate route and the log of request lines, which the tests check
 * against the page. The query cache is shared by the module, so it is emptied before each test, or
 * a status kept from one test could answer the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import type { Answer } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { button, showTool } from '#tests/support/page/tools.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const tone = await (await fetch(toneUrl())).blob();
const ready = { available: true, supported: true, installed: true };
const alert = page.getByRole('alert');
const words = () => page.getByRole('textbox', { name: tr('sfx.prompt_label') });

/**
 * The default answer is a failure, which does for a test that never generates.
 */
async function show(status: object, answer: () => Answer | Promise<Answer> = () => ({ status: 500 })) {
  const sent: unknown[] = [];
  const { requests } = await showTool('sfx.title', {
    'GET /api/sfx/status': { body: status },
    'GET /engines/sidecar/moss-soundeffect/install/status': { body: { installed: false, install_allowed: true } },
    'GET /audio/1.wav': { body: tone },
    'POST /api/sfx/generate': async (request) => {
      // Noted before the answer is worked out, so refused requests count in `sent` too.
      sent.push(await request.json());
      return answer();
    },
  });
  return { sent, requests };
}

test('a described sound can be played until the description changes', async () => {
  const { sent } = await show(ready, () => ({
    body: { id: '1', audio_url: '/audio/1.wav', sounds: ['rain'], left_out: ['a choir'] },
  }));
  // The status names no duration, and the page still offers the 10 seconds that are posted below.
  await expect.element(page.getByText(tr('sfx.duration', { seconds: 10 }))).toBeVisible();
  // Two spaces count as no description, so the button gives its reason.
  await words().fill('  ');
  await expect.element(button('sfx.generate')).toHaveAccessibleDescription(tr('sfx.prompt_required'));
  await words().fill(' Rain ');
  await button('sfx.generate').click();
  const result = page.getByRole('region', { name: tr('sfx.result'), exact: true });
  await expect.element(result.getByText(tr('sfx.contains', { sounds: 'rain' }))).toBeVisible();
  await expect.element(result.getByText('a choir')).toHaveRole('status');
  // The outer spaces of ' Rain ' are gone by the time it is sent.
  expect(sent).toEqual([{ prompt: 'Rain', duration: 10 }]);
  await words().fill('Snow');
  await expect.element(result).not.toBeInTheDocument();
});

test('every refusal says what to do', async () => {
  // A known code gets its own sentence. An unknown code falls back to its message, and a plain
  // string is taken as the message itself.
  const answers: [detail: unknown, said: string][] = [
    [{ code: 'sfx_bad_duration' }, tr('sfx.error_bad_duration', { min: 2, max: 20 })],
    [{ code: 'sfx_busy' }, tr('sfx.error_busy')],
    [{ code: 'sfx_new', message: 'Try rain' }, `${tr('sfx.failed')}Try rain`],
    ['Out of tune', `${tr('sfx.failed')}Out of tune`],
  ];
  // Moves on once per request, in step with the loop below, so each click must send exactly one
  // request to meet its own row.
  let next = 0;
  const { sent } = await show({ ...ready, min_seconds: 2, max_seconds: 20 }, () => ({
    status: 422,
    body: { detail: answers[next++]![0] },
  }));
  await words().fill('Rain');
  for (const [, said] of answers) {
    await button('sfx.generate').click();
    await expect.element(alert).toHaveTextContent(said);
  }
  // With the slot taken here, the click is refused before anything is sent, which is why `sent`
  // still holds four bodies at the end. The slot lives outside the page and has to be given back.
  const release = acquireSynthesis()!;
  await button('sfx.generate').click();
  await expect.element(alert).toHaveTextContent(tr('tts_errors.generation_in_progress'));
  release();
  expect(sent).toHaveLength(answers.length);
});

test('an engine that is missing is offered, and asked for until it is there', async () => {
  // 3 * 1024 ** 3 bytes read as '3.0' in the hint.
  const status = {
    supported: true,
    installed: false,
    download_bytes: 3 * 1024 ** 3,
    license: 'Apache',
    reason_code: 'not_installed',
  };
  const { requests } = await show({ available: false, ...status });
  await expect.element(page.getByText(tr('sfx.install_hint', { size: '3.0', license: 'Apache' }))).toBeVisible();
  await expect.element(page.getByRole('button', { name: tr('modelMaintenance.install') })).toBeEnabled();
  await words().fill('Rain');
  await expect.element(button('sfx.generate')).toHaveAccessibleDescription(tr('sfx.reason_not_installed'));
  const asked = () => requests.filter((line) => line === 'GET /api/sfx/status').length;
  // Opening the page accounts for one request; a second one shows that the page goes on asking.
  await expect.poll(asked).toBeGreaterThan(1);
});
