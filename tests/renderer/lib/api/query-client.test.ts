/*
 * Checks that the shared query client asks again when a request begun around a reconnect fails
 * with status 0.
 */
import { onlineManager, QueryObserver } from '@tanstack/react-query';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ApiError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';

test('a list that was asked for just before the backend came back is there all the same', async () => {
  // Mounting ties the client to onlineManager; without it, going online would not reach the
  // queries.
  queryClient.mount();
  onlineManager.setOnline(false);
  const first = Promise.withResolvers<string>();
  const queryFn = vi.fn(() => Promise.resolve('Ada')).mockReturnValueOnce(first.promise);
  const observer = new QueryObserver(queryClient, { queryKey: queryKeys.profiles, queryFn });
  onTestFinished(observer.subscribe(() => {}));
  onlineManager.setOnline(true);
  // The failure comes after the switch to online, so no further reconnect will follow to start
  // another fetch.
  first.reject(new ApiError(0, 'The backend is away'));
  await expect.poll(() => observer.getCurrentResult().data).toBe('Ada');
});
