/*
 * Checks the hook that reads and sets the performance tier, and what it passes on to the clone
 * settings used for takes. Requests are answered by `answerRequests`, with bodies built by
 * `profile`, whose `targets.tts` hold the steps and postprocess that a tier brings. The hook gets
 * the same `queryClient` that the tests reach into, and it and `cloneSettingsStore` live as long
 * as the module, so both are put back before each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore, patchCloneSettings, resetAudioQuality } from '#page/lib/clone-settings.ts';
import {
  type TierChoice,
  tierSettingsForTakes,
  usePerformanceProfile,
} from '#page/lib/performance/performance-profile.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';

const PATH = '/api/settings/performance-profile';

// `steps: null` means that no number has been set, and `postprocess: true` is the opposite of what
// `profile` carries, so a tier that was applied shows in both fields.
beforeEach(() => {
  queryClient.clear();
  patchCloneSettings({ steps: null, postprocess: true });
});
afterEach(() => vi.unstubAllGlobals());

const within = {
  wrapper: ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  ),
};
/**
 * The engine name decides whether the steps reach the takes: they do for the default name and for
 * 'dedirarur-subprocess', and do not for 'other'.
 */
const profile = (global: string, steps = 32, engine = 'dedirarur') => ({
  global,
  effective: { tts: global },
  selections: { tts: { engine } },
  targets: { tts: { steps, postprocess: false } },
});
const stepsForTakes = () => cloneSettingsStore.getState().steps;

test('tiers are set one after the other, and the last one counts for the next take', async () => {
  const answers: ((answer: Answer) => void)[] = [];
  const made = answerRequests({
    [`GET ${PATH}`]: { body: profile('auto') },
    // Each PUT stays open until the test calls its entry in `answers`, which makes the order of
    // the requests visible.
    [`PUT ${PATH}`]: () => new Promise<Answer>((answer) => answers.push(answer)),
  });
  const { result } = await renderHook(usePerformanceProfile, within);
  await expect.poll(() => result.current.data?.global).toBe('auto');

  const first = result.current.setTier({ tier: 'max', family: null });
  const second = result.current.setTier({ tier: 'fast', family: null });
  // Both tiers were asked for, yet one request is out: the second waits for the first answer. Sent
  // together, a late answer for 'max' could overwrite 'fast'.
  await expect.poll(() => answers.length).toBe(1);
  await expect.poll(() => result.current.isSaving).toBe(true);
  answers[0]!({ body: profile('max', 64) });
  await first;
  await expect.poll(() => answers.length).toBe(2);
  expect(stepsForTakes()).toBe(64);
  answers[1]!({ body: profile('fast', 8) });
  expect(await second).toMatchObject({ global: 'fast' });
  await expect.poll(() => result.current).toMatchObject({ data: { global: 'fast' }, isSaving: false });
  expect(cloneSettingsStore.getState()).toMatchObject({ steps: 8, postprocess: false });
  expect(made.filter((line) => line.startsWith('PUT'))).toHaveLength(2);
});

test('an engine without tiers leaves the settings of takes alone; a refused tier changes nothing', async () => {
  const choice: TierChoice = { tier: 'fast', family: 'tts' };
  let answer: Answer = { body: profile('fast', 8, 'other') };
  answerRequests({ [`GET ${PATH}`]: { body: profile('auto') }, [`PUT ${PATH}`]: () => answer });
  const { result } = await renderHook(usePerformanceProfile, within);
  await expect.poll(() => result.current.data?.global).toBe('auto');
  await result.current.setTier(choice);
  expect(stepsForTakes()).toBeNull();

  answer = { status: 409, body: { detail: 'Busy' } };
  // An entry has to be in the cache first, since `getQueryState` has nothing to return for a key
  // without one.
  queryClient.setQueryData(queryKeys.engines, {});
  await expect(result.current.setTier(choice)).rejects.toThrow('Busy');
  // 'fast' comes from the answer to the first `setTier`; the 409 has not put it back to 'auto'.
  await expect.poll(() => result.current.data?.global).toBe('fast');
  // What the engines really use now is read anew all the same.
  expect(queryClient.getQueryState(queryKeys.engines)?.isInvalidated).toBe(true);
});

test('takes follow the tier to another engine; what somebody sets stays until then, or until a reset', async () => {
  let state = profile('fast', 8);
  answerRequests({ [`GET ${PATH}`]: () => ({ body: state }) });
  const { result } = await renderHook(usePerformanceProfile, within);
  await expect.poll(() => result.current.data?.global).toBe('fast');
  patchCloneSettings({ steps: 24 });
  await result.current.refetch();
  expect(stepsForTakes()).toBe(24);
  resetAudioQuality(tierSettingsForTakes());
  expect(stepsForTakes()).toBe(8);

  patchCloneSettings({ steps: 24 });
  // Tier and steps stay the same and the engine alone differs, which is enough to replace the 24
  // by 8.
  state = profile('fast', 8, 'dedirarur-subprocess');
  await result.current.refetch();
  expect(stepsForTakes()).toBe(8);
});
