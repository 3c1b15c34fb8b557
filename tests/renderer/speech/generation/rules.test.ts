/*
 * Checks the rules behind a take as plain functions, without rendering anything. They cover how
 * long a take will last and how fewer steps shorten it, which measurements are stored, what blocks
 * cloning first, and how an engine is named in a sentence. The measurements live in
 * `localStorage`, which is emptied before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { cloneBlocker } from '#page/speech/generation/clone-readiness.ts';
import { engineShortName } from '#page/speech/generation/expression-caps.ts';
import {
  estimateRender,
  fasterPlan,
  readRenderSamples,
  recordRenderSample,
  RENDER_SPEED_STORAGE_KEY,
  stepLadder,
} from '#page/speech/generation/render-speed.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

beforeEach(() => localStorage.clear());

const take = (chars: number, renderSeconds: number, steps = 32) => ({
  chars,
  renderSeconds,
  steps,
  audioSeconds: 0.06 * chars,
  at: 1,
});
/**
 * These took 0.1, 0.12 and 0.11 seconds per character. The middle rate of 0.11 gives 110 seconds
 * for 1000 characters at the same 32 steps.
 */
const measured = [take(400, 40), take(500, 60), take(300, 33)];

test('a slow take is estimated, and the mildest cure is found', () => {
  expect(estimateRender(measured, 1000, 32)?.renderSeconds).toBeCloseTo(110);
  // Half the steps take more than half the time, 61.1 of 110 seconds, because part of the work
  // does not depend on the steps.
  expect(estimateRender(measured, 1000, 16)?.renderSeconds).toBeCloseTo(61.1, 1);
  expect(fasterPlan('dedirarur', 32, measured, 1000)).toMatchObject({ from: 32, to: 8 });
  // At 33 seconds, 16 steps are cure enough, while the 110 seconds above need 8. At 50 characters
  // the estimate is about 5.5 seconds, and no plan is offered.
  expect(fasterPlan('dedirarur', 32, measured, 300)).toMatchObject({ from: 32, to: 16 });
  expect(fasterPlan('unknown', 32, measured, 1000)).toBeNull();
  expect(fasterPlan('dedirarur', 32, measured, 50)).toBeNull();
  // Faster is faster than this take was, however slow the others were.
  expect(fasterPlan('dedirarur', 32, measured, 1000, 50)?.renderSeconds).toBeLessThan(50);
  // A first take too short to be kept may have been slow all the same.
  expect(fasterPlan('dedirarur', 32, [], 19)).toBeNull();
  // Two numbers of steps give a line of their own, unless it falls.
  expect(estimateRender([take(100, 10, 8), take(100, 20, 16)], 100, 32)?.renderSeconds).toBeCloseTo(40);
  // Above, 10 seconds at 8 steps and 20 at 16 rise by 1.25 per step, which makes 40 at 32. Here
  // the time falls as steps rise, so the 10 seconds measured at 16 steps count instead.
  expect(estimateRender([take(100, 20, 8), take(100, 10, 16)], 100, 16)?.renderSeconds).toBeCloseTo(10);
});

// Each rung halves the one before, down to a floor that depends on the engine. From 20 come 10 and
// then 8 rather than 5; from 12 come 6 and then 5 rather than 3.
test.each([
  ['dedirarur', 64, [32, 16, 8]],
  ['dedirarur', 20, [10, 8]],
  ['supertonic3', 12, [6, 5]],
  ['dedirarur', 8, []],
])('%s goes down from %i steps by %o', (engine, steps, rungs) => {
  expect(stepLadder(engine, steps)).toEqual(rungs);
});

test('measurements are kept while they are new, long enough and whole', () => {
  for (let at = 0; at < 25; at++) recordRenderSample(`engine${at}`, take(100, 5));
  // With the sample from the loop above, `engine1` gets fourteen. The newest twelve stay, so that
  // first one and the one of 1 second drop out.
  for (let seconds = 1; seconds <= 13; seconds++) recordRenderSample('engine1', take(100, seconds));
  recordRenderSample('engine1', take(19, 5));
  expect(readRenderSamples('engine0')).toEqual([]);
  expect(readRenderSamples('engine1').map(({ renderSeconds }) => renderSeconds)).toEqual([
    2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13,
  ]);
  // Stored data may be malformed: a sample with zero steps, a bare number in the list, and an
  // entry that is no list. Reading must skip these rather than throw.
  localStorage.setItem(RENDER_SPEED_STORAGE_KEY, JSON.stringify({ key: [{ ...take(100, 5), steps: 0 }, 7], odd: 1 }));
  expect(readRenderSamples('key')).toEqual([]);
});

const voice = (id: string, kind: string, ref_audio_path: string | null) =>
  ({ id, kind, ref_audio_path }) as VoiceProfile;
const profiles = [voice('good', 'clone', 'a.wav'), voice('mute', 'clone', null), voice('designed', 'design', 'a.wav')];
const ready = { text: 'Hi', profileId: 'good', profiles, fileSize: 0 };

// Rows with two things missing fix the order: `busy` comes before an empty text, and so does a
// missing reference. A designed voice does not count as a reference here, even with audio.
test.each([
  [null, {}],
  ['preparing', { busy: true, text: '' }],
  ['text', { text: ' \n' }],
  ['reference', { profileId: 'mute' }],
  ['reference', { profileId: 'designed', text: '' }],
  ['loading', { profiles: undefined }],
  ['reference', { profileId: null }],
  [null, { profileId: null, fileSize: 1 }],
  [null, { profileId: null, needsReference: false }],
])('the first thing missing is %s for %o', (blocker, inputs) => {
  expect(cloneBlocker({ ...ready, ...inputs })).toBe(blocker);
});

// The name is taken from a bracket at the very end, after the slash and up to the comma. If that
// leaves nothing, the part before the bracket is used, and if that is empty too, the whole name.
test.each([
  ['Ondrelle (group/Model X, more details)', 'Model X'],
  ['Ondrelle (group/)', 'Ondrelle'],
  ['Chatter (fast) ', 'Chatter'],
  ['(nameless)', '(nameless)'],
  ['Chatter (fast) 2', 'Chatter (fast) 2'],
])('“%s” is called %s in a sentence', (display_name, name) => {
  expect(engineShortName({ id: 'x', available: true, display_name })).toBe(name);
});
