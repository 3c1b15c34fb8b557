/*
 * Lets a slow read finish after keepAnswer has stored a newer value, which has to stay in the
 * query cache.
 */
import { expect, test } from 'vitest';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';

test('an answer from before a change does not turn it back', async () => {
  const queryKey = queryKeys.pauseFill;
  const before = Promise.withResolvers<string>();
  // The catch lets this read end in a rejection, as a cancelled query does.
  const reading = queryClient.fetchQuery({ queryKey, queryFn: () => before.promise }).catch(() => undefined);
  await keepAnswer(queryKey, 'new');
  before.resolve('old');
  await reading;
  expect(queryClient.getQueryData(queryKey)).toBe('new');
});
