import {
  onlineManager,
  QueryClient,
  type InvalidateOptions,
  type InvalidateQueryFilters,
  type QueryKey,
} from '@tanstack/react-query';
import { i18n } from '../../i18n/index.ts';
import { ApiError } from './api-error.ts';

/** No backend, or one that says it is unavailable: trying again at once changes nothing. */
const HOPELESS = new Set([0, 502, 503]);

/**
 * A list that is being read for the first time may have missed the change that makes it old. The library would keep that
 * first answer; here it is read again, as any later one is.
 */
class ListClient extends QueryClient {
  override invalidateQueries<Key extends QueryKey = QueryKey>(
    filters?: InvalidateQueryFilters<Key>,
    options?: InvalidateOptions,
  ): Promise<void> {
    const reading = this.getQueryCache().findAll({ ...filters, type: 'active', fetchStatus: 'fetching' });
    for (const query of reading) if (query.state.data === undefined) void query.cancel({ silent: true });
    return super.invalidateQueries(filters, options);
  }
}

export const queryClient = new ListClient({
  defaultOptions: {
    queries: {
      retry: (failures, error) => failures < 1 && !(error instanceof ApiError && HOPELESS.has(error.status)),
      refetchOnWindowFocus: false,
      // A backend that is away is told at once, and whoever waits is free again; all is read anew when it is back.
      networkMode: 'always',
      refetchOnReconnect: true,
    },
    // What a person asks for must not happen minutes later.
    mutations: { networkMode: 'always' },
  },
});

// What the backend says of its voices, engines and models is in the language in which it was asked.
i18n.on('languageChanged', () => void queryClient.invalidateQueries());

// What was asked just before the backend came back may fail only now, and would stay so: all else is read anew already.
onlineManager.subscribe((isThere) => {
  if (isThere) void queryClient.invalidateQueries({ fetchStatus: 'fetching' });
});
