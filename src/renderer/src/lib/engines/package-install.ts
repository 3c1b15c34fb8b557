/*
 * Follows and starts the installation of a backend package, either one engine's own or the shared
 * runtime. Both exported hooks hand their routes to one common hook, which polls the status and
 * derives its flags from the answer. `start` begins the job and reads the status again at once, so
 * that the faster polling sets in without waiting for the slow interval. Once the package is
 * installed, the queries that depend on it are invalidated.
 */
import { useQuery, type QueryKey } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import type { PackageInstallStatus } from '#shared/wire/engines.ts';
import * as packageRoutes from '#shared/wire/routes/engine-packages.ts';
import { describeError } from '../api/api-error.ts';
import { apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable } from '../backend/status.ts';

interface PackageInstallOptions {
  queryKey: QueryKey;
  read: (signal: AbortSignal) => Promise<PackageInstallStatus>;
  /** Done once it has begun. */
  begin: () => Promise<unknown>;
  /** Whether to keep asking while nothing runs. */
  watched?: boolean;
}

const RUNNING_POLL_MS = 1500;
const IDLE_POLL_MS = 10_000;

const CHANGED = [queryKeys.engines, queryKeys.diarisationStatus, queryKeys.sidebarDiarisation];

function usePackageInstall({ queryKey, read, begin, watched = true }: PackageInstallOptions) {
  const { data, error, isPending, refetch } = useQuery({
    queryKey,
    queryFn: ({ signal }) => read(signal),
    enabled: useBackendReachable(),
    // A running job is polled every 1.5 seconds even if `watched` is false. Without one it is
    // every 10 seconds, or not at all when unwatched.
    refetchInterval: ({ state }) =>
      state.data?.job?.state === 'running' ? RUNNING_POLL_MS : watched ? IDLE_POLL_MS : false,
  });
  const [starting, setStarting] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);
  // Only an explicit false forbids it: before the first answer, or when the field is absent,
  // installing counts as allowed.
  const allowed = data?.install_allowed !== false;
  const installed = data?.installed === true;
  const jobState = data?.job?.state;

  // Besides the moment it becomes installed, this runs when the job's state changes while it is
  // installed, so a repeated installation refreshes the lists too.
  useEffect(() => {
    if (!installed) return;
    for (const key of CHANGED) queryClient.invalidateQueries({ queryKey: key }).catch(() => undefined);
  }, [installed, jobState]);

  async function start(): Promise<void> {
    if (!allowed) return;
    setStarting(true);
    setRefusal(null);
    try {
      await begin();
      // Awaited before `starting` is reset, so that `running` can pass to the job's own state
      // without a gap in between.
      await refetch();
    } catch (failure) {
      setRefusal(describeError(failure));
    } finally {
      setStarting(false);
    }
  }

  return {
    status: data,
    isPending,
    /** Why the state can't be read. */
    statusError: error && describeError(error),
    refetch,
    installed,
    allowed,
    running: starting || jobState === 'running',
    /** Whole percents. */
    percent: Math.round((data?.job?.progress ?? 0) * 100),
    /** Why the installation didn't start. */
    refusal,
    clearRefusal: () => setRefusal(null),
    start,
  };
}

export type PackageInstall = ReturnType<typeof usePackageInstall>;

/** An engine with a package of its own. */
export const useEngineInstall = (engineId: string, { watched = true } = {}): PackageInstall =>
  usePackageInstall({
    queryKey: queryKeys.engineInstall(engineId),
    read: (signal) => apiJson(packageRoutes.status, { path: { id: engineId }, signal }),
    begin: () => apiJson(packageRoutes.install, { path: { id: engineId } }),
    watched,
  });

/** The native program that several engines share. */
export const useAudioCppRuntime = (): PackageInstall =>
  usePackageInstall({
    queryKey: queryKeys.audioCppRuntime,
    read: (signal) => apiJson(packageRoutes.runtimeStatus, { signal }),
    begin: () => apiJson(packageRoutes.installRuntime),
  });
