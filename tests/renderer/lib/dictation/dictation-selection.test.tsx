/*
 * Renders the hook that joins the dictation preferences with the list of models, both answered by
 * doubles, and checks the joined result.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '#page/lib/api/query-client.ts';
import { useDictationSelection } from '#page/lib/dictation/dictation-selection.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

afterEach(() => vi.unstubAllGlobals());

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
);

// The second preference names a model that the list doesn't have. The selection still arrives with
// its model_id, but without a model, so whoever uses it has to expect that.
test.each([
  ['tiny', 'Tiny'],
  ['gone', undefined],
])('dictation with the model "%s"', async (model_id, label) => {
  // The client is shared by the whole page; without this the second case could be served the first
  // one's preferences from the cache.
  queryClient.clear();
  answerRequests({
    'GET /dictation/prefs': { body: { enabled: true, mode: 'hold', model_id } },
    'GET /dictation/models': { body: { engine_available: true, models: [{ id: 'tiny', label: 'Tiny' }] } },
  });
  const { result } = await renderHook(useDictationSelection, { wrapper });
  await expect.poll(() => result.current.data).toMatchObject({ enabled: true, available: true, model_id });
  expect(result.current.data?.model?.label).toBe(label);
});
