import { useQuery } from '@tanstack/react-query';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';

/** An engine that tells the speakers of a recording apart. */
export interface DiarisationOption {
  id: string;
  label: string;
  /** It can run, and so be selected. */
  installed: boolean;
  model_installed?: boolean;
  /** The program that some of them need apart from their model. */
  runtime_installed?: boolean;
  /** The name of its model. */
  model?: string;
  /** Why it isn't ready, or a short note. */
  reason?: string;
}

export interface DiarisationStatus {
  active?: string | null;
  options?: DiarisationOption[];
  /** Of the active one, like all below. */
  model?: string;
  label?: string;
  reason?: string;
  busy?: boolean;
  /** Older backends leave these two out. */
  loaded?: boolean;
  installed?: boolean;
}

/** With `pollMs` it is read again and again. */
export const useDiarisationStatus = ({ pollMs }: { pollMs?: () => number } = {}) =>
  useQuery({
    queryKey: queryKeys.diarisationStatus,
    queryFn: ({ signal }) => apiJson<DiarisationStatus>('/engines/diarisation', { signal }),
    enabled: useBackendReachable(),
    refetchInterval: pollMs ?? false,
  });
