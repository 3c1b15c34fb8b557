/*
 * Lays what is typed over the settings read from the backend: an untouched field shows the stored
 * value, an edited one its edit. Save and test go through one useOneAction, and its `running`
 * tells which of them is under way. An edit takes back the saved note and the last test result,
 * since both spoke of the earlier values.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { describeError } from '#page/lib/api/api-error.ts';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { AsrCompatTestResult } from '#shared/wire/outside.ts';
import { EMPTY_CONFIG, readServer, saveServer, testServer } from './asr-server.ts';

interface Edits {
  baseUrl?: string;
  model?: string;
  apiKey?: string;
}

/** The settings of the server as they are typed. A test saves them first, since the backend tests what it holds. */
export function useAsrServerForm() {
  const {
    data,
    isPending,
    error: readError,
  } = useQuery({
    queryKey: queryKeys.asrServer,
    queryFn: ({ signal }) => readServer(signal),
    enabled: useBackendReachable(),
  });
  const server = data ?? EMPTY_CONFIG;
  const [edits, setEdits] = useState<Edits>({});
  const { run, running, failure, dismiss } = useOneAction<'save' | 'test'>();
  const [saved, setSaved] = useState(false);
  const [result, setResult] = useState<AsrCompatTestResult | null>(null);

  // An address cleared to an empty text stays cleared and counts as an edit; only undefined falls
  // back to the stored one.
  const baseUrl = edits.baseUrl ?? server.base_url;
  const model = edits.model ?? server.model;
  const apiKey = edits.apiKey ?? '';
  const dirty = baseUrl !== server.base_url || model !== server.model || apiKey !== '';

  function edit(change: Edits) {
    setEdits((before) => ({ ...before, ...change }));
    setSaved(false);
    setResult(null);
  }

  async function write() {
    const answer = await saveServer(baseUrl, model, apiKey);
    // Keep the answer before the edits are dropped, so that the fields fall back to the new values
    // and not to the old ones.
    await keepAnswer(queryKeys.asrServer, answer);
    setEdits({});
    setSaved(true);
    await queryClient.invalidateQueries({ queryKey: queryKeys.engines });
  }

  return {
    server,
    reading: isPending && !readError,
    baseUrl,
    model,
    apiKey,
    dirty,
    edit,
    running,
    saved: saved && !dirty,
    result,
    error: failure?.reason ?? (readError ? describeError(readError) : ''),
    clearError: failure && dismiss,
    save: () => run(write, 'save'),
    test: () =>
      run(async () => {
        setResult(null);
        // If the write fails, its error skips the test, so no result appears for settings that
        // weren't stored.
        if (dirty) await write();
        setResult(await testServer());
      }, 'test'),
  };
}
