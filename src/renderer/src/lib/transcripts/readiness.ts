import { useQuery } from '@tanstack/react-query';
import type { RecognitionReadiness } from '#shared/wire/dictation.ts';
import * as dictationRoutes from '#shared/wire/routes/dictation.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { relaxWhenBackendBusy } from '../backend/poll.ts';
import { useBackendReachable } from '../backend/status.ts';
import type { TranscriptionMode } from './transcription-job.ts';

const POLL_WHILE_UNREADY_MS = 15_000;

/** Dictation and the fast mode use one model, the accurate mode another. */
export const askReadiness = (mode: TranscriptionMode, signal: AbortSignal): Promise<RecognitionReadiness> =>
  apiJson(dictationRoutes.readiness, { query: { purpose: mode === 'accurate' ? 'transcribe' : null }, signal });

export interface Readiness {
  ready: boolean;
  /** Without a model for it, words come as a draft. */
  rough: boolean;
  /** The model that should do it, where its files are damaged. */
  damagedModel: string | undefined;
  /** Whether an answer or a failure has come: before that nobody is offered a model. */
  settled: boolean;
  /** Whether an answer has come: only then can a model be said to be missing. */
  answered: boolean;
  refetch: () => void;
}

/** Whether there is a model that writes down speech. Read again and again until there is, also after a failure. */
export function useTranscriptionReadiness(mode: TranscriptionMode, enabled = true): Readiness {
  const reachable = useBackendReachable();
  const { data, isFetched, refetch } = useQuery({
    queryKey: mode === 'accurate' ? queryKeys.accurateReadiness : queryKeys.transcriptionReadiness,
    queryFn: ({ signal }) => askReadiness(mode, signal),
    enabled: reachable && enabled,
    refetchInterval: ({ state }) => (state.data?.ready ? false : relaxWhenBackendBusy(POLL_WHILE_UNREADY_MS)),
  });
  return {
    ready: data?.ready === true,
    rough: data?.rough === true,
    damagedModel: data?.damaged_model,
    settled: isFetched,
    answered: data !== undefined,
    refetch: () => void refetch(),
  };
}
