import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { LocalModelDiscovery, LocalModelPathState } from '#shared/wire/engines.ts';
import type { FolderEngine } from './local-model-state.ts';

type Operation = 'save' | 'search' | 'reset';

const authorized = (method: string, authorization: string): RequestInit => ({
  method,
  body: JSON.stringify({ authorization }),
});

function describeRefusal(error: unknown): { text: PlainKey; detail?: string } {
  if (!(error instanceof ApiError)) return { text: 'modelSettings.localModelError' };
  const { status, detail } = error;
  return { text: status === 409 ? 'modelSettings.localModelBusy' : 'modelSettings.localModelError', detail };
}

/** The model folder of an engine. The page names no path: the host has the user pick one and gives a grant for it. */
export function useLocalModel(engineId: FolderEngine) {
  const endpoint = `/api/settings/engines/tts/${engineId}/local-model`;
  const queryKey = queryKeys.localModelPath('tts', engineId);
  const state = useQuery({ queryKey, queryFn: ({ signal }) => apiJson<LocalModelPathState>(endpoint, { signal }) });
  const action = useOneAction<Operation>();
  const [notice, setNotice] = useState<PlainKey | null>(null);
  const [found, setFound] = useState<LocalModelDiscovery | null>(null);

  const run = (operation: Operation, work: () => Promise<void>) =>
    action.run(() => {
      setNotice(null);
      return work();
    }, operation);

  async function change(init: RequestInit, done: PlainKey) {
    // What was found could be used once: its grants are spent with the first try.
    setFound(null);
    await apiJson(endpoint, init);
    await queryClient.invalidateQueries({ queryKey });
    setNotice(done);
  }

  const redeem = (grant: string) => change(authorized('PUT', grant), 'modelSettings.localModelSaved');

  /** Lets the user pick a folder, and goes on with its grant. */
  const withFolder = (then: (grant: string) => Promise<void>) => async () => {
    const choice = await getBridge()?.files.chooseEngineModelDirectory(engineId);
    if (choice) await then(choice.authorization);
    else setNotice('modelSettings.localModelCancelled');
  };

  return {
    state: state.data,
    reading: state.isLoading,
    unreadable: state.isError,
    busy: action.running,
    failure: action.failure && describeRefusal(action.failure.error),
    notice,
    found,
    choose: () => run('save', withFolder(redeem)),
    search: () =>
      run(
        'search',
        withFolder(async (grant) => {
          setFound(null);
          setFound(await apiJson<LocalModelDiscovery>(`${endpoint}/discover`, authorized('POST', grant)));
        }),
      ),
    use: (grant: string) => run('save', () => redeem(grant)),
    reset: () => run('reset', () => change({ method: 'DELETE' }, 'modelSettings.localModelResetDone')),
  };
}
