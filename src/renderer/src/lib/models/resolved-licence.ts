import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';
import type { ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import { modelLicenceRequirements, type ModelLicenceRequirement } from './model-licence.ts';
import { queryKeys } from '../api/query-keys.ts';

/** The models of refused work that goes on by itself once their terms are accepted. */
const awaited = new Set<readonly ModelLicenceRequirement[]>();

/** Whether accepting these terms is all that anybody has to do. */
export const goesOnWithTerms = (models: readonly ModelLicenceRequirement[]): boolean =>
  models.every(({ repo_id }) => [...awaited].some((others) => others.some((other) => other.repo_id === repo_id)));

/**
 * Calls back once the terms that a failed action lacked are accepted, wherever that was done. `goesOn`: the callback does
 * the refused work.
 */
export function useResolvedLicenceError(error: unknown, onResolved: () => void, { goesOn = false } = {}): void {
  const client = useQueryClient();
  const resolved = useEffectEvent(onResolved);
  /** A backend that refuses what was accepted isn't asked over and over. */
  const wentOnWith = useRef('');
  useEffect(() => {
    const payload = typeof error === 'object' && error !== null && 'payload' in error ? error.payload : undefined;
    const models = modelLicenceRequirements(payload);
    if (!models) return;
    const terms = models.map(({ repo_id, fingerprint }) => `${repo_id} ${fingerprint}`).join('\n');
    if (goesOn && terms === wentOnWith.current) return;
    let told = false;
    const refusedAt = Date.now();
    const check = () => {
      const settled = models.every(({ repo_id, fingerprint }) => {
        const { data, dataUpdatedAt = 0 } =
          client.getQueryState<ModelLicenceDetails>(queryKeys.modelLicence(repo_id)) ?? {};
        // What was read before the refusal may tell of older terms; what is read later counts, whatever has changed.
        const current = dataUpdatedAt > refusedAt || data?.acceptance?.fingerprint === fingerprint;
        return current && data?.acceptance?.accepted === true;
      });
      if (!settled || told) return;
      told = true;
      if (goesOn) wentOnWith.current = terms;
      resolved();
    };
    check();
    if (goesOn) awaited.add(models);
    const stop = client.getQueryCache().subscribe(check);
    return () => {
      awaited.delete(models);
      stop();
    };
  }, [client, error, goesOn]);
}
