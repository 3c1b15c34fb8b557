/*
 * Holds the unsaved edits of a provider and runs one action at a time on it. An action first
 * saves, then refreshes the queries that depend on the language model, and then, unless it was a
 * plain save, asks the provider. Results land in `outcome`, or in `listing` for a successful model
 * fetch.
 */
import { useEffect, useRef, useState } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import type { LlmProvider, ProviderCheck } from '#shared/wire/language-models.ts';
import {
  askProvider,
  refreshLanguageModel,
  saveProvider,
  type ProviderAction,
  type ProviderFields,
} from './provider-requests.ts';

interface Outcome {
  saved?: boolean;
  /** Why a request failed. */
  failure?: PlainKey;
  /** What the provider itself answered. */
  check?: ProviderCheck;
}

/**
 * An unmapped error after a successful save must not claim that saving failed, hence `saved`.
 */
function failureOf(error: unknown, saved: boolean): PlainKey {
  const status = error instanceof ApiError ? error.status : undefined;
  if (status === 400) return 'settings.llmp_err_config';
  if (status === 409) return 'settings.llmp_active_env_pin';
  return saved ? 'settings.llmp_err_error' : 'settings.llmp_save_failed';
}

/** The settings of one provider as they are typed. Whatever is done with them, they are saved first. */
export function useProviderForm(provider: LlmProvider) {
  // Holds just the changed fields. They are spread last over the provider's values, so untouched
  // fields follow a refreshed provider.
  const [edits, setEdits] = useState<Partial<ProviderFields>>({});
  const { account_id = '', base_url, model, allow_plain_http } = provider;
  const fields: ProviderFields = { account_id, api_key: '', base_url, model, allow_plain_http, ...edits };
  const [running, setRunning] = useState<ProviderAction | null>(null);
  const [outcome, setOutcome] = useState<Outcome>({});
  const [listing, setListing] = useState<ProviderCheck | null>(null);
  const operation = useRef<AbortController | null>(null);
  useEffect(() => () => operation.current?.abort(), []);

  function edit(change: Partial<ProviderFields>) {
    setEdits((before) => ({ ...before, ...change }));
    setOutcome({});
  }

  async function run(action: ProviderAction): Promise<void> {
    // The ref is set at once, whereas `running` changes with the next render; a quick second press
    // would slip past a test of the state.
    if (operation.current) return;
    const { signal } = (operation.current = new AbortController());
    setRunning(action);
    setOutcome({});
    if (action === 'models') setListing(null);
    let saved = false;
    try {
      await saveProvider(provider, fields, signal);
      saved = true;
      // The stored key stays, because `providerSettings` leaves an empty one out of the next save.
      setEdits((before) => ({ ...before, api_key: '' }));
      setOutcome({ saved });
      await refreshLanguageModel();
      if (action === 'save') return;
      const check = await askProvider(provider, action, signal);
      // A successful listing leaves `outcome` at `{ saved }`, so no latency line appears for it.
      if (action === 'models' && check.ok) setListing(check);
      else setOutcome({ saved, check });
      if (action === 'connect' && check.ok) await refreshLanguageModel();
    } catch (error) {
      if (!signal.aborted) setOutcome({ saved, failure: failureOf(error, saved) });
      // What was on its way may have been saved all the same.
      else await refreshLanguageModel();
    } finally {
      // Released after an abort too, but state is no longer set, since the abort comes from
      // unmounting.
      operation.current = null;
      if (!signal.aborted) setRunning(null);
    }
  }

  return { fields, edit, running, outcome, listing, run };
}
