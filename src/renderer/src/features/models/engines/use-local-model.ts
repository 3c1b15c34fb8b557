/*
 * Reads the model folder of an engine and runs the operations on it: save, search and reset. They
 * go through run, which clears the last notice and lets useOneAction track progress and failure.
 * Saving and resetting end in change, which reloads the folder's state before it reports success.
 * A request that fails skips that report and surfaces as failure.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { LocalModelDiscovery } from '#shared/wire/engines.ts';
import * as modelSettingsRoutes from '#shared/wire/routes/model-settings.ts';
import type { FolderEngine } from './local-model-state.ts';

type Operation = 'save' | 'search' | 'reset';

/**
 * An error that did not come as an ApiError gets the general text without detail. Status 409 is
 * worded as busy.
 */
function describeRefusal(error: unknown): { text: PlainKey; detail?: string } {
  if (!(error instanceof ApiError)) return { text: 'modelSettings.localModelError' };
  const { status, detail } = error;
  return { text: status === 409 ? 'modelSettings.localModelBusy' : 'modelSettings.localModelError', detail };
}

/** The model folder of an engine. The page names no path: the host has the user pick one and gives a grant for it. */
export function useLocalModel(engineId: FolderEngine) {
  const path = { engine: engineId };
  // The query and the invalidation in change share this key, so a change reloads the state of this
  // engine.
  const queryKey = queryKeys.localModelPath('tts', engineId);
  const state = useQuery({
    queryKey,
    queryFn: ({ signal }) => apiJson(modelSettingsRoutes.localModel, { path, signal }),
  });
  const action = useOneAction<Operation>();
  const [notice, setNotice] = useState<PlainKey | null>(null);
  const [found, setFound] = useState<LocalModelDiscovery | null>(null);

  const run = (operation: Operation, work: () => Promise<void>) =>
    action.run(() => {
      setNotice(null);
      return work();
    }, operation);

  async function change(request: Promise<unknown>, done: PlainKey) {
    // What was found could be used once: its grants are spent with the first try.
    setFound(null);
    await request;
    // Waiting here makes the notice appear after the new state has been fetched, not beside the
    // old one.
    await queryClient.invalidateQueries({ queryKey });
    setNotice(done);
  }

  const redeem = (authorization: string) =>
    change(
      apiJson(modelSettingsRoutes.changeLocalModel, { path, json: { authorization } }),
      'modelSettings.localModelSaved',
    );

  /** Lets the user pick a folder, and goes on with its grant. */
  const withFolder = (then: (grant: string) => Promise<void>) => async () => {
    const choice = await getBridge()?.files.chooseEngineModelDirectory(engineId);
    // A missing bridge gives no choice either and counts as cancelled. Models found earlier stay
    // listed then, because the list is cleared only once a grant is there.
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
    // The dialog opens inside run, so the control counts as busy while the user is still choosing.
    choose: () => run('save', withFolder(redeem)),
    search: () =>
      run(
        'search',
        withFolder(async (authorization) => {
          // Old candidates go before the request, so a search that fails leaves no outdated list
          // behind.
          setFound(null);
          setFound(await apiJson(modelSettingsRoutes.findLocalModels, { path, json: { authorization } }));
        }),
      ),
    // A found model brings its own grant, so this way needs no dialog.
    use: (grant: string) => run('save', () => redeem(grant)),
    reset: () =>
      run('reset', () =>
        change(apiJson(modelSettingsRoutes.forgetLocalModel, { path }), 'modelSettings.localModelResetDone'),
      ),
  };
}
