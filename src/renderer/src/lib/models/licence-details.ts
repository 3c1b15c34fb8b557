/*
 * Reads a model's licence terms and the state of their acceptance into the query cache, one entry
 * per model id. An answer has to pass the details schema in readDetails before it is cached. The
 * hook and refreshLicenceQueries both go through modelLicenceQuery, so they share key and reader.
 * The refresh belongs after the backend's change, since it caches whatever the backend says at
 * that moment.
 */
import * as v from 'valibot';
import { queryOptions, useQuery } from '@tanstack/react-query';
import { ifSound, soundList } from '#shared/utils/stored.ts';
import type { LicenceInfo, LicenceAcceptance, ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';
import { apiJson } from '../api/client.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { hasTexts, notJson, unusableAnswer } from '../api/usable-answer.ts';
import { modelPath } from './model-path.ts';

const text = ifSound(v.string());
const flag = ifSound(v.boolean());
const texts = ifSound(soundList(v.string()));

/** Older backends leave out some of it. */
const details = v.object({
  info: ifSound(
    v.object({
      license: text,
      license_category: text,
      review_status: text,
      commercial_inference: text,
      commercial_outputs: text,
      credit: text,
      evidence_url: text,
      source_url: text,
      variants: ifSound(
        soundList(
          v.object({
            id: text,
            label: text,
            license_category: text,
            observations: ifSound(v.object({ output_terms: text, license_status: text })),
            evidence_url: text,
          }),
        ),
      ),
      notes: text,
      runtime_revision: text,
      evidence_revision: text,
      evidence_checked_at: text,
      registry_version: text,
      registry_digest: text,
      blockers: texts,
    } satisfies Record<keyof LicenceInfo, v.GenericSchema>),
  ),
  acceptance: ifSound(
    v.object({
      repo_id: text,
      state: text,
      required: flag,
      accepted: flag,
      accepted_at: text,
      fingerprint: text,
      category: text,
      license: text,
      last_action: ifSound(v.object({ at: text, fingerprint: text })),
      changed_fields: texts,
    } satisfies Record<keyof LicenceAcceptance, v.GenericSchema>),
  ),
  history: ifSound(soundList(v.object({ action: text, at: text, fingerprint: text, app_version: text }))),
} satisfies Record<keyof ModelLicenceDetails, v.GenericSchema>);

async function readDetails(repoId: string, signal: AbortSignal): Promise<ModelLicenceDetails> {
  const answer = await apiJson(modelRoutes.terms, { path: modelPath(repoId), signal }).catch(notJson);
  const { success, output } = v.safeParse(details, answer);
  // Some models have no terms to accept. Others can't be accepted without the fingerprint of what was read.
  if (!success || (output.acceptance && !hasTexts(output.acceptance, 'repo_id', 'fingerprint'))) throw unusableAnswer();
  // Only keys that the schema names arrive here, because v.object drops the others: a field that
  // is new in the wire type has to be added there too. The satisfies clauses compare key names,
  // not value types, hence the cast.
  return output as ModelLicenceDetails;
}

export const modelLicenceQuery = (repoId: string) =>
  queryOptions({
    queryKey: queryKeys.modelLicence(repoId),
    queryFn: ({ signal }) => readDetails(repoId, signal),
    // Nobody accepts terms that were read a while ago.
    staleTime: 0,
  });

/**
 * An empty id would give modelPath an empty owner and name, so nothing is asked then.
 */
export const useModelLicenceDetails = (repoId: string, enabled = true) =>
  useQuery({ ...modelLicenceQuery(repoId), enabled: enabled && repoId !== '' });

/** Reads again what an acceptance or its withdrawal has changed. */
export async function refreshLicenceQueries(repoIds: readonly string[]): Promise<void> {
  // With allSettled one model's failed reading neither stops the others nor rejects; callers can't
  // tell from the promise that something failed.
  await Promise.allSettled([
    queryClient.invalidateQueries({ queryKey: queryKeys.modelCatalogue }),
    ...repoIds.map(async (repoId) => {
      // An answer that is on its way may still be the old one.
      await queryClient.cancelQueries({ queryKey: queryKeys.modelLicence(repoId) });
      // Unlike an invalidation, this reads even when no component shows the terms. The new entry
      // in the cache is what useResolvedLicenceError waits for.
      await queryClient.fetchQuery(modelLicenceQuery(repoId));
    }),
  ]);
}
