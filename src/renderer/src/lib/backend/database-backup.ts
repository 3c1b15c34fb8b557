import { useQuery } from '@tanstack/react-query';
import * as versionRoutes from '#shared/wire/routes/versions.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from './status.ts';

const FRESH_MS = 5 * 60_000;
const ANSWER_MS = 10_000;

/** The copy that the backend makes of its database before it changes the form of it. */
export const useDatabaseBackup = () =>
  useQuery({
    queryKey: queryKeys.databaseBackup,
    queryFn: ({ signal }) =>
      apiJson(versionRoutes.databaseBackup, {
        signal: AbortSignal.any([signal, AbortSignal.timeout(ANSWER_MS)]),
      }),
    enabled: useBackendReachable(),
    staleTime: FRESH_MS,
  });
