import type { QueryKey } from '@tanstack/react-query';
import { createTurns } from '#shared/utils/in-turn.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { forgetProfile } from './forget-profile.ts';
import { listProfiles } from './profile-requests.ts';

const DELETION_CONFIRMATION_TIMEOUT_MS = 30_000;
const queryKey: QueryKey = queryKeys.profiles;
const list = { queryKey, exact: true };

const inTurn = createTurns();

/** A failed answer does not prove that the voice is still there: the next list tells. One question at a time. */
export function confirmDeletion(id: string): void {
  const cache = queryClient.getQueryCache();
  const entry = cache.build(queryClient, { queryKey });

  async function confirm(): Promise<void> {
    // The list was thrown away and made anew since: whoever did so reads it.
    if (cache.find(list) !== entry) return;
    await queryClient.cancelQueries(list);
    let watchdog: ReturnType<typeof setTimeout> | undefined;
    // Waiting for a backend that is away is no hanging request.
    const watch = () => {
      if (entry.state.fetchStatus === 'fetching')
        watchdog ??= setTimeout(() => void queryClient.cancelQueries(list), DELETION_CONFIRMATION_TIMEOUT_MS);
      else {
        clearTimeout(watchdog);
        watchdog = undefined;
      }
    };
    const stop = cache.subscribe(({ query }) => {
      if (query === entry) watch();
    });
    try {
      const profiles = await queryClient.fetchQuery({
        queryKey,
        queryFn: ({ signal }) => listProfiles(signal),
        staleTime: 0,
        networkMode: 'online',
      });
      if (!profiles.some((profile) => profile.id === id)) forgetProfile(id);
    } finally {
      stop();
      clearTimeout(watchdog);
    }
  }

  void inTurn(confirm).catch(() => undefined);
}
