import { useQuery } from '@tanstack/react-query';
import type { MediaTool, LongOperation, MediaToolsStatus } from '#shared/wire/machine.ts';
import * as mediaRoutes from '#shared/wire/routes/media-tools.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable, useBackendStatus } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { inPercent } from '../format/in-percent.ts';
import { useOneAction } from '../hooks/use-one-action.ts';

/** The programs with which the backend reads and writes other formats. */
export const useMediaTools = (pollMs: (status: MediaToolsStatus | undefined) => number | false) =>
  useQuery({
    queryKey: queryKeys.mediaTools,
    queryFn: ({ signal }) => apiJson(mediaRoutes.status, { signal }),
    enabled: useBackendReachable(),
    refetchInterval: ({ state }) => pollMs(state.data),
  });

export const percentOf = ({ progress = 0 }: LongOperation): string => inPercent(progress * 100);

/** Only the host can let the user pick a program, and only of this computer: the backend takes no bare path from the page. */
export const useCanChooseTool = (): boolean =>
  !useBackendStatus().remote && getBridge()?.files.authorizeMediaTool !== undefined;

export type MediaOperation = () => Promise<unknown>;

/** What can be done about the programs. */
export const mediaOperations = {
  acquire: () => apiFetch(mediaRoutes.acquire),
  updateDownloader: () => apiFetch(mediaRoutes.updateDownloader),
  restoreDownloader: () => apiFetch(mediaRoutes.restoreDownloader),
  takeFromSystem: (tool: MediaTool) => () => apiFetch(mediaRoutes.takeFromSystem, { path: { tool } }),
  restore: (tool: MediaTool) => () => apiFetch(mediaRoutes.restore, { path: { tool } }),
  choose: (tool: MediaTool) => async () => {
    const granted = await getBridge()?.files.authorizeMediaTool(tool);
    if (!granted) return;
    await apiJson(mediaRoutes.choose, { path: { tool }, json: { authorization: granted.authorization } });
  },
} satisfies Record<string, MediaOperation | ((tool: MediaTool) => MediaOperation)>;

/** Changes one thing about the programs at a time; `failure` says why the last change did not work. */
export function useMediaOperation() {
  const { run, busy, failure } = useOneAction();
  return {
    busy,
    failure: failure?.reason ?? '',
    run: (operation: MediaOperation) =>
      run(() =>
        operation().finally(() =>
          queryClient.invalidateQueries({ queryKey: queryKeys.mediaTools }).catch(() => undefined),
        ),
      ),
  };
}
