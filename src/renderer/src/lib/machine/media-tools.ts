import { useQuery } from '@tanstack/react-query';
import type { MediaTool, LongOperation, MediaToolsStatus } from '#shared/wire/machine.ts';
import { apiFetch, apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { useBackendReachable, useBackendStatus } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { useOneAction } from '../hooks/use-one-action.ts';

export type MediaOperation =
  | 'acquire'
  | `ytdlp/${'update' | 'restore'}`
  | `${MediaTool}/${'use-system' | 'restore' | 'custom-path'}`;

/** The programs with which the backend reads and writes other formats. */
export const useMediaTools = (pollMs: (status: MediaToolsStatus | undefined) => number | false) =>
  useQuery({
    queryKey: queryKeys.mediaTools,
    queryFn: ({ signal }) => apiJson<MediaToolsStatus>('/media-tools/status', { signal }),
    enabled: useBackendReachable(),
    refetchInterval: ({ state }) => pollMs(state.data),
  });

export const percentOf = ({ progress = 0 }: LongOperation): string => `${Math.round(progress * 100)}%`;

/** Only the host can let the user pick a program, and only of this computer: the backend takes no bare path from the page. */
export const useCanChooseTool = (): boolean =>
  !useBackendStatus().remote && getBridge()?.files.authorizeMediaTool !== undefined;

async function perform(operation: MediaOperation): Promise<void> {
  const [tool, change] = operation.split('/') as [MediaTool, string | undefined];
  if (change !== 'custom-path') {
    await apiFetch(`/media-tools/${operation}`, { method: 'POST' });
    return;
  }
  const granted = await getBridge()?.files.authorizeMediaTool(tool);
  if (!granted) return;
  const body = JSON.stringify({ authorization: granted.authorization });
  await apiJson(`/media-tools/${operation}`, { method: 'POST', body });
}

/** Changes one thing about the programs at a time; `failure` says why the last change did not work. */
export function useMediaOperation() {
  const { run, busy, failure } = useOneAction();
  return {
    busy,
    failure: failure?.reason ?? '',
    run: (operation: MediaOperation) =>
      run(() =>
        perform(operation).finally(() =>
          queryClient.invalidateQueries({ queryKey: queryKeys.mediaTools }).catch(() => undefined),
        ),
      ),
  };
}
