/*
 * Runs the readiness hook in a real React tree against faked answers for the engine and model
 * lists. The hook yields null when speech can be made, or else a word for what stands in the way.
 * All tests share the page's one query client, so each clears it before rendering; the answers
 * must also be in place before the hook mounts and starts asking.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const within = {
  wrapper: ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  ),
};
const engine = (more: object = {}) => ({ id: 'e', available: true, ...more });
/**
 * Shapes an engine list whose active id is that of the engine built above, so a case need only
 * state what differs.
 */
const tts = (backend: object, active_model?: string) => ({
  body: { tts: { active: 'e', active_model, backends: [backend] } },
});
const presetVoices = { supports_cloning: false, preset_voices: ['Ada'] };

// A model missing from the catalogue does not block, but one marked incomplete does, even though
// it is also marked installed. Preset voices make up for missing cloning support, as the last row
// shows.
test.each<[what: string, engines: Answer, operation: 'tts' | 'clone', readiness: string | null]>([
  ['all is there', tts(engine(), 'm/there'), 'clone', null],
  ['the model is unknown to the catalogue', tts(engine(), 'm/other'), 'tts', null],
  ['the model is broken', tts(engine(), 'm/half'), 'tts', 'engine'],
  ['the engine is not ready', tts(engine({ available: false })), 'tts', 'engine'],
  ['the engine’s family has no list', { body: { tts: { active: 'e' } } }, 'tts', 'engine'],
  ['the engines cannot be read', { status: 503, body: { detail: 'x' } }, 'tts', 'engine'],
  ['the engine cannot clone', tts(engine({ supports_cloning: false })), 'clone', 'cloning'],
  ['the engine has voices of its own', tts(engine(presetVoices)), 'clone', null],
])('%s', async (_what, engines, operation, readiness) => {
  // Without this, the answers cached by the previous case would be served to this one.
  queryClient.clear();
  answerRequests({
    'GET /engines': engines,
    'GET /models': {
      body: {
        models: [
          { repo_id: 'm/there', role: 'tts', installed: true },
          { repo_id: 'm/half', role: 'tts', installed: true, incomplete: true },
        ],
      },
    },
  });
  const { result } = await renderHook(() => useTtsReadiness(operation), within);
  // The first render comes before the answers, so the value has to be polled.
  await expect.poll(() => result.current).toBe(readiness);
});

test('engines that could not be read once are asked for again by themselves', async () => {
  // Only intervals are faked: the minute below passes at once, while timeouts and promises go on
  // as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  queryClient.clear();
  let answer = tts(engine()) as Answer;
  // A function is given so that each request reads the variable anew, and later assignments change
  // what the backend says.
  answerRequests({ 'GET /engines': () => answer });
  const { result } = await renderHook(() => useTtsReadiness(), within);
  await expect.poll(() => result.current).toBeNull();
  answer = { status: 503, body: { detail: 'Restarting' } };
  await queryClient.invalidateQueries({ queryKey: queryKeys.engines });
  await expect.poll(() => result.current).toBe('engine');
  answer = tts(engine());
  // Nothing invalidates the query this time; the recovery has to come from the hook's own
  // interval.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.poll(() => result.current).toBeNull();
});
