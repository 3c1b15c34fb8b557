import { useQuery } from '@tanstack/react-query';
import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { findRunningWork } from '#page/lib/backend/running-work.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { flushDocuments } from '#page/lib/storage/open-documents.ts';
import { toast } from '#page/lib/toast.ts';
import { relocationError } from './relocation-error.ts';

/** A drive is soon seen again. */
const LOOK_EVERY_MS = 5000;

/** The libraries that were left for the one in use. */
export function useOtherLibraries() {
  const { remote } = useBackendStatus();
  const maintenance = getBridge()?.maintenance;
  const { data = [] } = useQuery({
    queryKey: queryKeys.otherLibraries,
    queryFn: () => maintenance!.otherLibraries(),
    enabled: maintenance !== undefined && !remote,
    networkMode: 'always',
    refetchInterval: ({ state }) => (state.data?.some(({ missed, there }) => missed && !there) ? LOOK_EVERY_MS : false),
  });
  return data;
}

/** The library whose opening would stop running work, while somebody is being asked about it. */
export const libraryQuestion = createStore<{ path: string | null }>(() => ({ path: null }));

export async function requestLibrary(path: string): Promise<void> {
  const { count, unknown } = await findRunningWork();
  if (count > 0 || unknown) libraryQuestion.setState({ path });
  else await openLibrary(path);
}

export async function openLibrary(path: string): Promise<void> {
  flushDocuments();
  try {
    await getBridge()!.maintenance.openLibrary(path);
    // It still shows what lies in the other one.
    location.reload();
  } catch (error) {
    toast.error(relocationError(tr, error));
  }
}
