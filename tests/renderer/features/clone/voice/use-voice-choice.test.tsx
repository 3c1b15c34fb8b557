/*
 * Runs the hook that tells which voice speaks and in which phase the choice is: composing,
 * choosing or saving. The tests change the shared reference store from outside, as other parts of
 * the page would, and poll until the hook has followed. Requests for the list of voices are
 * answered by a double.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useVoiceChoice } from '#page/features/clone/voice/use-voice-choice.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import {
  referenceStore,
  replaceBySaved,
  selectCloneProfile,
  setReferenceFile,
} from '#page/lib/voices/reference-clip.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { voice } from '#tests/support/page/voices.ts';

afterEach(() => vi.unstubAllGlobals());

const renderChoice = () =>
  renderHook(useVoiceChoice, {
    wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>,
  });

test('choosing ends with any choice, also with that of the voice that speaks already', async () => {
  const [ada, ben] = [voice('Ada'), voice('Ben')];
  answerRequests({ 'GET /profiles': { body: [ada, ben] } });
  // Selected before the hook first renders, so that its very first phase can be read while the
  // list is still on its way.
  selectCloneProfile(ada);
  const { result } = await renderChoice();
  // The voice is most likely still there: until its list arrives nobody is asked to choose again.
  expect(result.current.phase).toBe('composing');
  // Ben comes twice: the second time the selected voice stays the same, and the choice has to end
  // nevertheless.
  for (const chosen of [ben, ben]) {
    // Gives no phase until the voice is known, so the round doesn't start before the list has
    // arrived.
    await expect.poll(() => result.current.voice && result.current.phase).toBe('composing');
    result.current.change();
    await expect.poll(() => result.current.phase).toBe('choosing');
    selectCloneProfile(chosen);
  }
  await expect.poll(() => result.current.phase).toBe('composing');
  expect(result.current.voice?.id).toBe('Ben');
});

test('a clip that has been saved speaks as a voice, and whoever chooses or records another one meanwhile goes on', async () => {
  const ada = voice('Ada');
  answerRequests({ 'GET /profiles': { body: [ada] } });
  const { result } = await renderChoice();
  // Whether somebody presses change during the saving, and the phase expected afterwards. The
  // second round starts from "choosing", which the new clip has to end.
  for (const [changing, phase] of [
    [true, 'choosing'],
    [false, 'composing'],
  ] as const) {
    const sound = await (await fetch(toneUrl())).blob();
    await setReferenceFile(new File([sound], 'recording.wav', { type: 'audio/wav' }), { recorded: true });
    await expect.poll(() => result.current.phase).toBe('saving');
    if (changing) result.current.change();
    // Stands for the end of saving: the clip, found by its id, gives way to the voice.
    replaceBySaved(referenceStore.getState().id!, ada);
    await expect.poll(() => result.current.voice?.id).toBe('Ada');
    expect(result.current.phase).toBe(phase);
  }
});
