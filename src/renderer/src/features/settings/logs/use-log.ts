/*
 * Supplies the lines of either log in one shape, so the page need not know where they come from.
 * The backend's are fetched over the API and the interface's are taken from the captured console
 * output, and both go through the same polled query, cached per source. When the backend cannot be
 * reached, the tail kept in its status takes the place of the last answer.
 */
import { useQuery } from '@tanstack/react-query';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { relaxWhenBackendBusy } from '#page/lib/backend/poll.ts';
import { isBackendReachable } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { clearFrontendLogs, getFrontendLogs } from '#page/lib/diagnostics/console-capture.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import type { BackendLog } from '#shared/wire/system-info.ts';

export type LogSource = 'backend' | 'frontend';

const POLL_MS = 3000;
/**
 * One constant array, so that the fallback is the same object on each render.
 */
const NO_LINES: readonly string[] = [];

const readers: Record<LogSource, (signal: AbortSignal) => Promise<BackendLog>> = {
  backend: (signal) => apiJson(systemRoutes.log, { query: { tail: 1000 }, signal }),
  // Gives neither a path nor an exists flag, so no file is offered for this log. A message 'ready'
  // logged as info at time 0 reads '1970-01-01T00:00:00.000Z [info] ready'.
  frontend: () =>
    Promise.resolve({
      lines: getFrontendLogs().map(({ t, level, msg }) => `${new Date(t).toISOString()} [${level}] ${msg}\n`),
    }),
};

export async function clearLog(source: LogSource): Promise<void> {
  if (source === 'frontend') clearFrontendLogs();
  else await apiJson(systemRoutes.clearLog);
}

/** The newest lines of a log, followed while they are looked at. */
export function useLog(source: LogSource) {
  const { logTail, stage } = useBackendStatus();
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: queryKeys.log(source),
    queryFn: ({ signal }) => readers[source](signal),
    // A function, so the pause is worked out anew as the backend's load changes.
    refetchInterval: () => relaxWhenBackendBusy(POLL_MS),
  });
  // Only the backend can go; the interface's own log is read in the page and needs no connection.
  const gone = source === 'backend' && !isBackendReachable(stage);
  const lastWords = source === 'backend' ? logTail.map((line) => `${line}\n`) : NO_LINES;
  // What it answered before it went says nothing of its end.
  const lines = gone && lastWords.length > 0 ? lastWords : (data?.lines ?? lastWords);
  // While the backend is gone its failed polls are not reported as errors, since the caller learns
  // the reason from gone.
  return { lines, gone, file: data?.exists ? data.path : undefined, error: gone ? null : error, isFetching, refetch };
}
