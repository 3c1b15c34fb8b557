import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useVoiceChoice } from '#page/features/clone/voice/use-voice-choice.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { selectCloneProfile } from '#page/lib/voices/reference-clip.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { voice } from '#tests/support/page/voices.ts';

afterEach(() => vi.unstubAllGlobals());

test('choosing ends with any choice, also with that of the voice that speaks already', async () => {
  const [ada, ben] = [voice('Ada'), voice('Ben')];
  answerRequests({ 'GET /profiles': { body: [ada, ben] } });
  selectCloneProfile(ada);
  const { result } = await renderHook(useVoiceChoice, {
    wrapper: ({ children }) => <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>,
  });
  // The voice is most likely still there: until its list arrives nobody is asked to choose again.
  expect(result.current.phase).toBe('composing');
  for (const chosen of [ben, ben]) {
    await expect.poll(() => result.current.voice && result.current.phase).toBe('composing');
    result.current.change();
    await expect.poll(() => result.current.phase).toBe('choosing');
    selectCloneProfile(chosen);
  }
  await expect.poll(() => result.current.phase).toBe('composing');
  expect(result.current.voice?.id).toBe('Ben');
});
