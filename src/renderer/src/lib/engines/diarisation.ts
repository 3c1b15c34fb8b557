/*
 * Keeps the diarisation status in one react-query entry, fetched only while the backend can be
 * reached; without `pollMs` no timer reads it again.
 */
import { useQuery } from '@tanstack/react-query';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';

/** With `pollMs` it is read again and again. */
export const useDiarisationStatus = ({ pollMs }: { pollMs?: () => number } = {}) =>
  useQuery({
    queryKey: queryKeys.diarisationStatus,
    // The signal lets react-query abort a request nobody waits for.
    queryFn: ({ signal }) => apiJson(engineRoutes.diarisers, { signal }),
    enabled: useBackendReachable(),
    refetchInterval: pollMs ?? false,
  });
