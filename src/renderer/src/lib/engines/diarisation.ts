import { useQuery } from '@tanstack/react-query';
import type { DiarisationStatus } from '#shared/wire/engines.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';

/** With `pollMs` it is read again and again. */
export const useDiarisationStatus = ({ pollMs }: { pollMs?: () => number } = {}) =>
  useQuery({
    queryKey: queryKeys.diarisationStatus,
    queryFn: ({ signal }) => apiJson<DiarisationStatus>('/engines/diarisation', { signal }),
    enabled: useBackendReachable(),
    refetchInterval: pollMs ?? false,
  });
