/*
 * Drives the `useGenerateClone` hook inside its real provider, while requests are answered from a
 * table. `maker` mounts the hook and waits until nothing blocks a take. A test then starts takes
 * through `act` and waits with `idle` before it reads the outcome. What was sent is collected in
 * `sent`, and `answer` decides how the next generation request ends. Settings, query cache and
 * latest output live outside the component, so they are reset before each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { toast } from '#page/lib/toast.ts';
import { GenerationProvider, useGenerateClone } from '#page/speech/generation/generation-provider.tsx';
import { clearLatestOutput, outputStore } from '#page/speech/generation/latest-output.ts';
import { takeSettings } from '#page/speech/takes/take-memory.ts';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { DEFAULT_CLONE_SETTINGS, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';

const engine = {
  id: 'dedirarur',
  available: true,
  supports_cloning: true,
  supported_language_names: ['English'],
  expression_caps: { emotion: 'direction', tags: [] },
};
const voice = { id: 'p', name: 'Ada', kind: 'clone', ref_audio_path: 'p.wav', ref_text: 'Said' };
const designed = { id: 'd', name: 'Ben', kind: 'design', ref_audio_path: 'd.wav' };

/**
 * Looked up when a request arrives, not when the routes are set up, so a test can change the
 * outcome after `maker` has returned.
 */
let answer: (request: Request) => Answer | Promise<Answer>;
let sent: FormData[];

beforeEach(() => {
  queryClient.clear();
  clearLatestOutput();
  localStorage.clear();
  sent = [];
  answer = () => ({ body: new Blob(['RIFF']), headers: { 'X-Audio-Id': 'take' } });
  // The spaces around the text are deliberate, since a take must send and remember them unchanged.
  // `refText` equals the stored transcript of voice `p`, which is why no `ref_text` is expected in
  // the form.
  patchCloneSettings({ ...DEFAULT_CLONE_SETTINGS, text: ' Hello ', selectedProfileId: 'p', refText: 'Said' });
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Fields in `more` override those of the engine, so a test can take an ability away before the
 * hook first sees it.
 */
async function maker(more: object = {}) {
  answerRequests({
    'GET /engines': { body: { tts: { active: engine.id, backends: [{ ...engine, ...more }] } } },
    'GET /profiles': { body: [voice, designed] },
    'GET /models': { body: { models: [] } },
    'GET /model/status': { body: { status: 'ready' } },
    'POST /design/describe': { body: { attrs: { Age: 'elderly' }, unmatched: ['wütend'] } },
    'POST /generate': async (request) => {
      // A request body can be read only once, so the form is read from a clone and `answer` still
      // gets an unread request.
      sent.push(await request.clone().formData());
      return answer(request);
    },
  });
  const { result, act } = await renderHook(useGenerateClone, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <GenerationProvider>{children}</GenerationProvider>
      </QueryClientProvider>
    ),
  });
  // Engines and profiles arrive asynchronously, and a take started before they do could be refused
  // for that reason alone.
  await expect.poll(() => result.current.cloneBlocker).toBeNull();
  const idle = () => expect.poll(() => result.current.isGenerating).toBe(false);
  // `take` is a function because `result.current` is replaced on each render. A value picked out
  // once would go on showing the old state.
  return { take: () => result.current, act, idle };
}

test('a take is made of the settings as they were when it was started, and remembered so', async () => {
  const { take, act, idle } = await maker();
  const warned = vi.spyOn(toast, 'warning');
  // The describe route answers with `elderly` and leaves `wütend` unmatched. The form therefore
  // carries `male, elderly`, and `wütend` turns up in the warning instead.
  patchCloneSettings({ instruct: 'male, alt, wütend', direction: ' slowly ', speed: 1.5, emotionMode: 'vector' });
  await act(() => take().generate());
  // Changed after the start, so neither value may reach the form or the memory of this take: speed
  // stays 1.5 and the text stays ` Hello `.
  patchCloneSettings({ speed: 2, text: 'Later' });
  await idle();
  const form = Object.fromEntries(sent[0]!);
  expect(form).toMatchObject({
    text: ' Hello ',
    profile_id: 'p',
    instruct: 'male, elderly',
    speed: '1.5',
    num_step: '32',
  });
  const description = tr('clone.style');
  expect(warned).toHaveBeenCalledWith(tr('tts_errors.ignored_unsupported', { items: 'wütend' }), { description });
  // The stored transcript is no correction, and this engine takes no emotion by degree.
  expect(form).not.toHaveProperty('ref_text');
  // The settings ask for `vector`, but the engine's emotion capability is `direction`. The vector
  // is left out, and the take is remembered with the mode `none`.
  expect(form).not.toHaveProperty('emo_vector');
  expect(outputStore.getState()).toMatchObject({
    text: ' Hello ',
    result: { id: 'take' },
    speaker: { kind: 'clone', profileId: 'p' },
  });
  // The id comes from the `X-Audio-Id` header of the answer. The direction is remembered without
  // its surrounding spaces, as `slowly`.
  const remembered = takeSettings({ id: 'take', text: '', instruct: 'male, elderly' });
  expect(remembered).toMatchObject({ speed: 1.5, steps: 32, direction: 'slowly', emotionMode: 'none' });

  // The same instruction is sent again, so the same word is left out again. Two requests with one
  // warning show that the notice is not repeated.
  await act(() => take().generate());
  await idle();
  expect(sent).toHaveLength(2);
  expect(warned, 'what is left out is told once').toHaveBeenCalledOnce();
});

test('whoever works elsewhere meanwhile is led to the finished take', async () => {
  const { take, act, idle } = await maker();
  const say = vi.spyOn(toast, 'success');
  location.hash = '/clone';
  await act(() => take().generate());
  await idle();
  // The second argument of the toast holds its options. On the clone page the take is already in
  // sight, so no action is offered.
  expect(say.mock.lastCall![1]).not.toHaveProperty('action');
  location.hash = '/projects';
  await act(() => take().generate());
  await idle();
  // From another page the toast carries an action, and running its handler must change the hash to
  // the clone page.
  say.mock.lastCall![1]!.action!.onClick();
  expect(location.hash).toBe('#/clone');
});

test('a failure is explained until the next take or another voice, and a stopped take is none', async () => {
  const { take, act, idle } = await maker();
  answer = () => ({ status: 409, body: { detail: { error: 'model_not_downloaded' } } });
  await act(() => take().generate());
  await idle();
  expect(take().error).toBe(tr('tts_errors.model_not_downloaded'));
  // Another choice of voice makes the old failure meaningless, so it disappears without a new
  // take. The voice is put back afterwards because the next take needs it.
  await act(() => patchCloneSettings({ selectedProfileId: null }));
  expect(take().error).toBeNull();
  await act(() => patchCloneSettings({ selectedProfileId: 'p' }));

  // An end that nobody asked for is the time-out's.
  answer = () => Promise.reject(new DOMException('Aborted', 'AbortError'));
  await act(() => take().generate());
  await idle();
  expect(take().error).toBe(tr('tts_errors.timeout'));

  // This answer never settles by itself. It rejects only when the request's signal aborts, which
  // keeps the take running until `cancel` is called.
  answer = ({ signal }) =>
    new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason as Error)));
  await act(() => take().generate());
  expect(take()).toMatchObject({ isGenerating: true, canGenerate: false, error: null });
  // Two failed requests came before, so the third is the one to stop. It is awaited because the
  // state turns to generating before the request has necessarily gone out.
  await expect.poll(() => sent.length).toBe(3);
  expect(activeAppWorkCount()).toBe(1);
  await act(() => take().cancel());
  await idle();
  // Both this end and the time-out above arrive as an abort. Because this one was asked for, no
  // error is left and a new take may start at once.
  expect(take()).toMatchObject({ error: null, canGenerate: true });
  expect(outputStore.getState().result).toBeNull();

  // The engine lists English alone, so the take is refused with a message and does not enter the
  // generating state.
  patchCloneSettings({ language: 'Thai' });
  await act(() => take().generate());
  expect(take()).toMatchObject({ isGenerating: false, error: tr('languagePicker.chooseSupported') });
});

test('a greeting that nobody asked for gives way to the first take that somebody wants, unless it says the same', async () => {
  const { take, act, idle } = await maker();
  // Starts a greeting that stays pending until it is aborted, and returns once its request has
  // arrived. What follows therefore meets a greeting that is really under way.
  const greet = async () => {
    answer = ({ signal }) =>
      new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason as Error)));
    await act(() => take().generateDesign({ text: 'Welcome', instruct: 'male', greeting: true }));
    await expect.poll(() => sent.at(-1)?.get('text')).toBe('Welcome');
  };
  await greet();
  // Same text and same instruction, now without the greeting flag. The running request serves this
  // call too, so the count stays at one.
  await act(() => take().generateDesign({ text: 'Welcome', instruct: 'male' }));
  expect(take().isGenerating).toBe(true);
  expect(sent).toHaveLength(1);
  answer = () => ({ body: new Blob(['RIFF']) });
  // Different words replace the pending greeting. Without that, the new take would be turned away,
  // as only one is made at a time.
  await act(() => take().generate());
  await expect.poll(() => outputStore.getState().text).toBe(' Hello ');
  await idle();
  await greet();
  answer = () => ({ body: new Blob(['RIFF']) });
  await act(() => take().generateDesign({ text: 'My own words', instruct: 'male' }));
  await expect.poll(() => outputStore.getState().text).toBe('My own words');
  // Four requests for five calls, because the wish for the same welcome was met by the greeting
  // already running.
  expect(sent.map((form) => form.get('text'))).toEqual(['Welcome', ' Hello ', 'Welcome', 'My own words']);
});

test('only one voice is made at a time', async () => {
  const { take, act, idle } = await maker();
  // Holding the slot here imitates a synthesis running elsewhere in the app. Until `release` is
  // called, `generate` only tells that one is in progress and sends nothing.
  const release = acquireSynthesis()!;
  const say = vi.spyOn(toast, 'info');
  await act(() => take().generate());
  expect(say).toHaveBeenCalledWith(tr('tts_errors.generation_in_progress'));
  release();
  await act(() => take().generate());
  await idle();
  expect(sent).toHaveLength(1);
});

test('a described voice needs an engine that designs, one with a sample an engine that clones', async () => {
  const { take, act, idle } = await maker({ supports_cloning: false, preset_voices: ['Ada'] });
  expect(take().designBlocker).toBeNull();
  // Voice `d` is designed but has a sample, so speaking with it takes cloning, which this engine
  // lacks. The call ends without a running take.
  await act(() => take().generateDesign({ text: 'Hi', profileId: 'd' }));
  expect(take().isGenerating).toBe(false);
  const recipe = { description: 'Calm', picks: {} };
  await act(() => take().generateDesign({ text: 'Hi', instruct: 'female', seed: 7, recipe }));
  await idle();
  // An array must match in length too, so this also shows that the refused call sent nothing. Form
  // values are strings: the seed 7 arrives as `7` and the recipe as JSON.
  expect(sent.map((form) => Object.fromEntries(form))).toMatchObject([
    { text: 'Hi', instruct: 'female', seed: '7', design_recipe: JSON.stringify(recipe), language: 'Auto' },
  ]);
});
