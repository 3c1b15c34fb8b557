/*
 * Plays the part of a second window and checks how the page's dub reacts. The test posts on the
 * two broadcast channels: one brings stored values with their times, the other carries the
 * question whether a running step still has its window. What arrives is taken over, locks the dub
 * or is turned down, depending on its phase and on whether a step runs here. Messages arrive
 * later, so results are polled for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { editHistory } from '#page/lib/dubbing/edit-history.ts';
import { setStepController } from '#page/lib/dubbing/step-state.ts';
import { playBackLocalStore } from '#page/lib/storage/local-store.ts';
import { flushPendingWrites } from '#page/lib/storage/page-storage.ts';
import { WHOLE } from '#page/lib/storage/versions.ts';
import { dubLine, openDub, shownLines, typeLine } from '#tests/support/page/dubbing.ts';

const windows = new BroadcastChannel('ondrelle.kept');
const steps = new BroadcastChannel('ondrelle.dub-step');

// The stored values are read back before the dub is opened, and the typed line is flushed so that
// this window's write comes before those of the other one. Typing also leaves the single undo step
// that the first test counts.
beforeEach(async () => {
  await playBackLocalStore();
  openDub([dubLine('1', 'Hola')]);
  typeLine('1', 'Hola, Ada');
  flushPendingWrites();
});
afterEach(() => {
  setStepController(null);
  steps.onmessage = null;
  vi.useRealTimers();
});

/**
 * Starts a minute ahead and grows with each write, so that whatever comes from elsewhere is newer
 * than what the page has just stored.
 */
let time = Date.now() + 60_000;
/** What another window has brought to the disk. */
function writeElsewhere(text: string, phase: string): void {
  const project = { id: 'p', name: 'Film' };
  const fields = { jobId: 'job', taskId: 'task', phase, segments: [dubLine('1', text)], project, isSaved: true };
  time += 60_000;
  windows.postMessage([
    ['dub', { fields, parts: {} }],
    ['dub/times', { [WHOLE]: time }],
  ]);
}
const text = () => shownLines()[0]!.text;

test('what another window makes of the dub shows here, and Ctrl+Z doesn’t lead back behind it', async () => {
  expect(editHistory.getState().undoDepth).toBe(1);
  writeElsewhere('Buenos días', 'editing');
  await expect.poll(text).toBe('Buenos días');
  // The old undo step belongs to lines that have been replaced; going back to it would wipe out
  // the other window's work.
  expect(editHistory.getState().undoDepth).toBe(0);
  expect(dubSession.getState()).toMatchObject({ isSaved: true, project: { id: 'p' } });
  typeLine('1', 'Buenos días, Ada');
  expect(dubSession.getState().isSaved).toBe(false);
});

test('a step that runs elsewhere locks the dub here until it ends, or until its window is gone', async () => {
  // Animation frames aren't faked, as lookAgain waits for a real one.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
  let isThere = true;
  let asked = 0;
  steps.onmessage = () => {
    asked += 1;
    if (isThere) steps.postMessage('I do');
  };
  // Moves the clock on to the next question, 5000 ms, and then past the time allowed for an
  // answer, 3000 ms more.
  const lookAgain = async () => {
    const before = asked;
    vi.advanceTimersByTime(5000);
    await expect.poll(() => asked).toBe(before + 1);
    // An answer comes at once; without one this is the time that it may take.
    await new Promise((resolve) => requestAnimationFrame(resolve));
    vi.advanceTimersByTime(3000);
  };
  writeElsewhere('Hola', 'generating');
  await expect.poll(dubLocked).toBe(true);
  await lookAgain();
  expect(dubSession.getState()).toMatchObject({ phase: 'generating', recovery: null });
  writeElsewhere('Hola', 'done');
  await expect.poll(dubLocked).toBe(false);

  writeElsewhere('Hola', 'generating');
  await expect.poll(dubLocked).toBe(true);
  isThere = false;
  await lookAgain();
  // With no answer the step counts as interrupted: the lock goes, and the recovery keeps the way
  // back to the job.
  await expect.poll(() => dubSession.getState()).toMatchObject({ phase: 'editing', recovery: 'generating' });
});

test('lines that a step works on stay as they are, here and on the disk', async () => {
  setStepController(new AbortController());
  // Listens before the foreign write is posted, so the page's own write can't be missed.
  const written = new Promise((resolve) => (windows.onmessage = ({ data }) => resolve(data)));
  writeElsewhere('Adiós', 'editing');
  expect(JSON.stringify(await written)).toContain('Hola, Ada');
  expect(text()).toBe('Hola, Ada');
});
