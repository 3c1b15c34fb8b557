import { hashKey, type QueryKey } from '@tanstack/react-query';
import { queryClient } from '#page/lib/api/query-client.ts';

/** Tells of every new answer to the query that is wanted then. */
export function followQuery(wanted: () => QueryKey, tell: () => void): void {
  queryClient.getQueryCache().subscribe(({ type, query }) => {
    if (type === 'updated' && query.queryHash === hashKey(wanted())) tell();
  });
}
