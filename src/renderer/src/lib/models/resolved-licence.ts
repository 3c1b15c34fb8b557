import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import type { ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import { modelLicenceRequirements } from '../model-licence.ts';
import { queryKeys } from '../api/query-keys.ts';

/** Calls back once the terms that a failed action lacked are accepted, wherever that was done. */
export function useResolvedLicenceError(error: unknown, onResolved: () => void): void {
  const client = useQueryClient();
  const resolved = useEffectEvent(onResolved);
  useEffect(() => {
    const payload = typeof error === 'object' && error !== null && 'payload' in error ? error.payload : undefined;
    const models = modelLicenceRequirements(payload);
    if (!models) return;
    const refusedAt = Date.now();
    const check = () => {
      const settled = models.every(({ repo_id, fingerprint }) => {
        const { data, dataUpdatedAt = 0 } =
          client.getQueryState<ModelLicenceDetails>(queryKeys.modelLicence(repo_id)) ?? {};
        // What was read before the refusal may tell of older terms; what is read later counts, whatever has changed.
        const current = dataUpdatedAt > refusedAt || data?.acceptance?.fingerprint === fingerprint;
        return current && data?.acceptance?.accepted === true;
      });
      if (settled) resolved();
    };
    check();
    return client.getQueryCache().subscribe(check);
  }, [client, error]);
}
