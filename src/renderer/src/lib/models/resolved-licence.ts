import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { modelLicenceRequirements } from '../model-licence.ts';
import { queryKeys } from '../api/query-keys.ts';
import type { ModelLicenceDetails } from './licence-details.ts';

/** Calls back once the terms that a failed action lacked are accepted, wherever that was done. */
export function useResolvedLicenceError(error: unknown, onResolved: () => void): void {
  const client = useQueryClient();
  const resolved = useEffectEvent(onResolved);
  useEffect(() => {
    const payload = typeof error === 'object' && error !== null && 'payload' in error ? error.payload : undefined;
    const models = modelLicenceRequirements(payload);
    if (!models) return;
    const check = () => {
      const settled = models.every(({ repo_id, fingerprint }) => {
        const acceptance = client.getQueryData<ModelLicenceDetails>(queryKeys.modelLicence(repo_id))?.acceptance;
        return acceptance?.accepted === true && acceptance.fingerprint === fingerprint;
      });
      if (settled) resolved();
    };
    check();
    return client.getQueryCache().subscribe(check);
  }, [client, error]);
}
