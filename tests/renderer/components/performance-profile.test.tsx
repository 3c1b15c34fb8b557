/*
 * Shows the performance control in a studio page against a small backend that remembers the tier
 * last chosen. The helper show answers the profile route from that state, notes each choice it
 * receives, and lets a test queue a different answer for the next one. Work in progress comes from
 * two sides, the faked batch jobs and beginAppActivity, and both must lock the control. The tests
 * watch what the control displays as well as what it sends, because the two differ while a choice
 * is pending, fails or is interrupted.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PerformanceProfile } from '#page/components/performance/performance-profile.tsx';
import { ProfileSection } from '#page/features/performance/profile-section.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import type { TierChoice } from '#page/lib/performance/performance-profile.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import type { PerformanceProfileState } from '#shared/wire/performance.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const PATH = '/api/settings/performance-profile';
/**
 * The override is shallow: passing effective replaces that whole object, so a test that gives one
 * family loses the default for tts.
 */
const profile = (more: Partial<PerformanceProfileState> = {}): PerformanceProfileState => ({
  global: 'balanced',
  effective: { tts: 'balanced' },
  applicable_families: ['tts'],
  selections: { tts: { engine: 'pocket', label: 'Pocket' } },
  targets: { tts: { steps: 16 }, asr: { engine: 'faster-whisper' } },
  plan: { status: 'limited', resolved: 'quality', max_status: 'limited', hardware: { cpu_threads: 8 } },
  ...more,
});

/** A backend that takes each choice, unless the test has something else for it. */
async function show(Control: () => React.ReactNode, more: Parameters<typeof answerRequests>[0] = {}) {
  let state = profile();
  const chosen: TierChoice[] = [];
  // Answers for the next choices, used up from the front. Tests push to the returned array, so
  // this has to happen before the press that sends the choice.
  const answers: Answer[] = [];
  const requests = answerRequests({
    [`GET ${PATH}`]: () => ({ body: state }),
    [`PUT ${PATH}`]: async (request) => {
      const choice = (await request.json()) as TierChoice;
      // Noted before the answer is picked, so a choice that the backend refuses is in the list
      // too.
      chosen.push(choice);
      const answer = answers.shift();
      // A queued answer leaves the state as it was. After a queued error, a new GET therefore
      // still gives the tier that was saved last.
      if (answer) return answer;
      // Starts again from the defaults, so only the latest choice is remembered. A choice for one
      // family puts the global tier back to balanced.
      state = profile(choice.family ? { effective: { [choice.family]: choice.tier } } : { global: choice.tier });
      return { body: state };
    },
    'GET /batch/jobs': { body: [] },
    ...more,
  });
  await showStudio({ pages: { '/': Control }, frame: undefined });
  return { chosen, answers, requests };
}

const slider = () => page.getByRole('slider', { name: 'Speed and quality' });
const auto = () => page.getByRole('switch', { name: 'Auto' });

test('one slider goes from fast to best, or follows the machine', async () => {
  const { chosen, answers } = await show(() => <PerformanceProfile />);
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Balanced');
  await expect.element(slider()).toBeEnabled();

  await auto().click();
  await expect.element(auto()).toBeChecked();
  // With auto in force the slider shows what the plan resolved to, which is "quality" in the
  // default profile.
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Quality');
  // Switching auto off keeps the tier the machine had arrived at, which is why "quality" and not
  // the earlier "balanced" is the second entry in chosen.
  await auto().click();
  await expect.element(auto()).not.toBeChecked();
  (await slider().findElement()).focus();
  await userEvent.keyboard('{Home}');
  await expect.element(page.getByText('Fast is in use')).toBeVisible();
  expect(chosen.map(({ tier }) => tier)).toEqual(['auto', 'quality', 'fast']);

  // Meant for the next PUT, the one that End sends below.
  answers.push({ status: 500, body: { detail: 'The disk is full' } });
  // Whoever works with the keyboard stays on the slider.
  await expect.element(slider()).toHaveFocus();
  await userEvent.keyboard('{End}');
  await expect.element(page.getByText('The disk is full').first()).toBeInTheDocument();
  // The refused "max" must not stay on show: the slider goes back to the tier that was saved last.
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Fast');
  const retry = page.getByRole('alert').getByRole('button', { name: 'Retry' });
  // The queue is empty again, so the repeated choice gets the ordinary answer and is saved.
  await retry.click();
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Maximum');
  await expect.element(retry).not.toBeInTheDocument();
});

test('no tier changes under work that runs, here or on the backend', async () => {
  // The route reads this variable at each request, so assigning a new list changes what the
  // backend reports from then on.
  let jobs: object[] = [{ id: 'film', status: 'running', progress: { stage: 'transcribe' } }];
  await show(() => <PerformanceProfile />, { 'GET /batch/jobs': () => ({ body: jobs }) });
  await expect.element(slider()).toHaveAccessibleDescription('Wait until the current job is finished.');
  await expect.element(slider()).toBeDisabled();
  // Nothing in the page is told of this. The control has to ask for the jobs again by itself to
  // become free.
  jobs = [];
  await expect.element(slider()).toBeEnabled();
  const release = beginAppActivity('synthesis');
  await expect.element(slider()).toBeDisabled();
  // The switch is locked through aria-disabled, where the slider is checked for being disabled.
  await expect.element(auto()).toHaveAttribute('aria-disabled', 'true');
  release();
  await expect.element(slider()).toBeEnabled();
});

test('a drag that work interrupts leaves the tier in force on show', async () => {
  const { chosen } = await show(() => <PerformanceProfile />);
  await expect.element(slider()).toBeEnabled();
  const track = document.querySelector('[data-slot=slider] > div')!;
  const { left, top, height } = track.getBoundingClientRect();
  // Aims at the left end of the track, which is the lowest tier, halfway down its height. The
  // value 1 for buttons means that the primary button is held.
  const point = (type: string, target: EventTarget, buttons = 1) =>
    target.dispatchEvent(
      new PointerEvent(type, { bubbles: true, cancelable: true, clientX: left, clientY: top + height / 2, buttons }),
    );
  point('pointerdown', track);
  // The drag is still open here: the slider previews the tier under the pointer and has sent
  // nothing.
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Fast');
  const release = beginAppActivity('synthesis');
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Balanced');
  // Lets go while the work still runs, and on the document, since a drag may end anywhere. Neither
  // this nor the release below may turn the preview into a choice, so chosen stays empty.
  point('pointerup', document, 0);
  release();
  await expect.element(slider()).toBeEnabled();
  await expect.element(slider()).toHaveAttribute('aria-valuetext', 'Balanced');
  expect(chosen).toEqual([]);
});

test('a choice that no engine follows is not called in use', async () => {
  const { answers } = await show(() => <PerformanceProfile />);
  // The backend accepts auto but names no family that follows it. The control must then explain
  // this and not claim a tier in use.
  answers.push({ body: profile({ global: 'auto', applicable_families: [] }) });
  await auto().click();
  await expect.element(page.getByText('The selected engine has no choice of speed and quality.')).toBeVisible();
  await expect.element(page.getByText(/is in use/)).not.toBeInTheDocument();
});

test('a family shows what its tier drives, or what it needs first', async () => {
  const { chosen } = await show(
    () => (
      <>
        <PerformanceProfile variant="settings" family="tts" />
        <PerformanceProfile variant="settings" family="asr" />
      </>
    ),
    {
      'GET /engines': { body: { tts: { backends: [{ id: 'pocket', available: true, display_name: 'Pocket 2' }] } } },
    },
  );
  const speech = page.getByRole('radiogroup', { name: 'Speed and quality' });
  // Joins three sources: the label from selections, the display name from the engine list, and the
  // 16 steps from targets.
  await expect.element(page.getByText('Pocket · Pocket 2 · Refinement 16')).toBeVisible();
  await speech.getByRole('radio', { name: 'Maximum' }).click();
  await expect.element(speech.getByRole('radio', { name: 'Maximum' })).toBeChecked();
  // The family goes along with the tier, so the backend can tell this from a choice for
  // everything.
  expect(chosen).toEqual([{ tier: 'max', family: 'tts' }]);

  // The profile names an engine as the target for asr but does not list the family as applicable.
  // Its tiers are therefore locked, and the text names what to install first.
  const recognition = page.getByRole('radiogroup', { name: 'Not available' });
  await expect.element(recognition.getByRole('radio', { name: 'Fast' })).toHaveAttribute('aria-disabled', 'true');
  await expect.element(page.getByText(/Install and select Faster-Whisper/)).toBeVisible();
});

test('each family has its place in the settings, and the choice for everything says whom it concerns', async () => {
  await show(ProfileSection);
  // The sentence is built from the applicable families, which is tts alone in the default profile.
  await expect.element(page.getByText('Applies to: Text to speech.')).toBeVisible();
  // The two counts pin the layout, so adding or removing a family in the section changes them.
  expect(page.getByRole('radiogroup').elements()).toHaveLength(7);
  expect(page.getByRole('link', { name: 'Models' }).elements()).toHaveLength(5);
});

test('the panel of a choice that a hung backend never saves can be closed', async () => {
  await show(() => <PerformanceProfile extra={<p>Engines</p>} />, {
    // A promise that does not settle keeps the choice pending for the whole test.
    [`PUT ${PATH}`]: () => new Promise<Answer>(() => {}),
  });
  await expect.element(slider()).toBeEnabled();
  const chosenAt = performance.now();
  // Stops the clock of the page, so however slow the test runs, no time passes between the choice
  // and the first Escape.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(chosenAt);
  // Registered right away, so the real clock comes back even if a check below fails.
  onTestFinished(() => clock.mockRestore());
  await auto().click();
  await expect.element(page.getByText('Engines')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Right after a choice the panel holds on to its place while the saving is pending.
  await expect.element(page.getByText('Engines')).toBeVisible();
  // Two seconds later the same key must work, although the choice is still not saved. The limit
  // lies somewhere between the two moments.
  clock.mockReturnValue(chosenAt + 2000);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('Engines')).not.toBeInTheDocument();
});
