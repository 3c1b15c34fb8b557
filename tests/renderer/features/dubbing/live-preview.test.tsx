import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { livePreview, speakWhenRested, stopLivePreview } from '#page/features/dubbing/live-preview/live-preview.ts';
import { DubPage } from '#page/features/dubbing/page/dub-page.tsx';
import { tr } from '#page/i18n/index.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { toast } from '#page/lib/toast.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { newestStenographer, Stenographer } from '#tests/support/page/dictation.ts';
import { dubLine, openDub, typeLine } from '#tests/support/page/dubbing.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

/**
 * The spy stays for all tests here; clearing its calls before each one keeps the counts apart.
 */
const told = vi.spyOn(toast, 'error');

beforeEach(() => {
  // The list of connections belongs to the class, not to a test, so it has to be emptied each
  // time.
  Object.assign(Stenographer, { opened: [], refuses: false });
  vi.stubGlobal('WebSocket', Stenographer);
  livePreview.save(true);
  told.mockClear();
});
afterEach(() => {
  // Stopped while the test's timers are still in place, so that no preview outlasts its test.
  stopLivePreview();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const requests = () => Stenographer.opened.map(({ heard }) => heard.map((one) => JSON.parse(one as string) as unknown));
/**
 * Acquiring gives null while somebody holds the slot. If it succeeds, the slot is given back at
 * once, or the check itself would block the next preview.
 */
const isFree = () => {
  const release = acquireSynthesis();
  release?.();
  return release !== null;
};

/** Letter after letter, a tenth of a second each. */
async function write(line: DubSegment, letters: string) {
  // Starts from the text of the line handed in, not from the session, so a second call needs a
  // line that already has the earlier letters.
  let { text } = line;
  for (const letter of letters) {
    typeLine(line.id, (text += letter));
    speakWhenRested(line.id);
    await vi.advanceTimersByTimeAsync(100);
  }
}

test('a line speaks once writing rests; the next letter silences it, and it begins anew', async () => {
  vi.useFakeTimers();
  const line = dubLine('1', 'Hello', { profile_id: 'ida' });
  openDub([line], { target: 'Spanish' });
  await write(line, ' you');
  // write has already let 100 ms pass after the last letter. That makes 390 ms here, still silent,
  // and 410 ms after the next step, when the request is out.
  await vi.advanceTimersByTimeAsync(290);
  expect(Stenographer.opened).toEqual([]);
  await vi.advanceTimersByTimeAsync(20);
  expect(requests()).toEqual([[{ job_id: 'job', text: 'Hello you', speed: 1, voice: 'ida', language: 'Spanish' }]]);
  const first = newestStenographer();
  first.tell({ type: 'start', sample_rate: 24_000 });
  expect([first.closed, isFree()]).toEqual([false, false]);

  await write({ ...line, text: 'Hello you' }, '!');
  // A single letter is enough to close the connection and free the slot, before the new pause is
  // over.
  expect([first.closed, isFree()]).toEqual([true, true]);
  await vi.advanceTimersByTimeAsync(310);
  expect(requests()).toHaveLength(2);
  expect(requests()[1]).toMatchObject([{ text: 'Hello you!' }]);
  // It is still to be heard, but the backend is free for others.
  newestStenographer().tell({ type: 'start', sample_rate: 24_000 });
  newestStenographer().tell({ type: 'done' });
  expect(isFree()).toBe(true);
});

test('what keeps a line from speaking is told, but not with every letter', async () => {
  vi.useFakeTimers();
  const line = dubLine('1', 'Hello');
  openDub([line], { target: 'Auto' });
  for (const letters of ['a', 'b']) {
    await write(line, letters);
    await vi.advanceTimersByTimeAsync(400);
  }
  // Writing rested twice without a voice, after a and after b, but it is told once.
  expect(told.mock.calls).toEqual([[tr('dub.live_preview_pick_voice')]]);

  // Instructions can stand in for a voice. The request then has no voice, and with the target Auto
  // no language either.
  openDub([{ ...line, instruct: 'whisper' }], { target: 'Auto' });
  await write(line, '!');
  await vi.advanceTimersByTimeAsync(400);
  expect(requests()).toEqual([[{ job_id: 'job', text: 'Hello!', speed: 1, instruct: 'whisper' }]]);
  newestStenographer().tell({ type: 'error', detail: 'Out of memory' });
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toHaveBeenLastCalledWith(tr('tts_errors.error_prefix', { message: 'Out of memory' }));
  // A failure has to give the slot back as well, or nothing else could speak afterwards.
  expect(isFree()).toBe(true);
});

test('with the switch on, what is written in a row is spoken, until its button or the switch is pressed', async () => {
  // Begins switched off, so that the click on the switch below turns it on.
  livePreview.save(false);
  answerRequests({ 'GET /profiles': { body: [] } });
  openDub([dubLine('1', 'Hello', { profile_id: 'ida' })]);
  await showStudio({ pages: { '/dub': DubPage } });
  const buttons = page.getByRole('button', { name: tr('dub.live_preview'), exact: true });
  // The row is a group named by its start time. The same label is on the switch, which comes first
  // on the page.
  const inRow = page.getByRole('group', { name: '0:00.0' }).getByRole('button', { name: tr('dub.live_preview') });
  await buttons.first().click();
  await page.getByRole('button', { name: 'Hello', exact: true }).click();
  await userEvent.keyboard('{End}!');
  await expect.poll(requests).toMatchObject([[{ text: 'Hello!' }]]);
  await expect.element(inRow).toHaveAttribute('aria-pressed', 'true');
  await inRow.click();
  expect(newestStenographer().closed).toBe(true);

  // The row's button works both ways: the same text is spoken again over a second connection,
  // without a letter being typed.
  await inRow.click();
  await expect.poll(requests).toHaveLength(2);
  expect(newestStenographer().closed).toBe(false);
  await buttons.first().click();
  await expect.poll(() => newestStenographer().closed).toBe(true);
});
