/*
 * Lists the other libraries the host knows of and switches to one of them. The list is asked for
 * only with a bridge and a local backend; otherwise it is empty.
 */
import { useQuery } from '@tanstack/react-query';
import { tr } from '#page/i18n/index.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { mayStopWork } from '#page/lib/backend/stop-question.ts';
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
    // Looks again only while some missed library is not there. Once all of those are back, the
    // interval is false and the polling stops.
    refetchInterval: ({ state }) => (state.data?.some(({ missed, there }) => missed && !there) ? LOOK_EVERY_MS : false),
  });
  return data;
}

export async function openLibrary(path: string): Promise<void> {
  if (!(await mayStopWork())) return;
  // Comes after the question, which may end it all, and before the switch, because the reload
  // drops what the page still holds.
  flushDocuments();
  try {
    await getBridge()!.maintenance.openLibrary(path);
    // It still shows what lies in the other one.
    location.reload();
  } catch (error) {
    toast.error(relocationError(tr, error));
  }
}
