import { queryOptions, useQuery } from '@tanstack/react-query';
import type { LicenceInfo, LicenceAcceptance, ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';
import { apiJson } from '../api/client.ts';
import { fitShape, type Shape } from '../api/fit-shape.ts';
import { queryClient } from '../api/query-client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { hasTexts, notJson, unusableAnswer } from '../api/usable-answer.ts';
import { modelPath } from './model-path.ts';

const INFO = {
  license: 'string',
  license_category: 'string',
  review_status: 'string',
  commercial_inference: 'string',
  commercial_outputs: 'string',
  credit: 'string',
  evidence_url: 'string',
  source_url: 'string',
  variants: [
    {
      id: 'string',
      label: 'string',
      license_category: 'string',
      observations: { output_terms: 'string', license_status: 'string' },
      evidence_url: 'string',
    },
  ],
  notes: 'string',
  runtime_revision: 'string',
  evidence_revision: 'string',
  evidence_checked_at: 'string',
  registry_version: 'string',
  registry_digest: 'string',
  blockers: ['string'],
} as const satisfies Record<keyof LicenceInfo, Shape>;

const ACCEPTANCE = {
  repo_id: 'string',
  state: 'string',
  required: 'boolean',
  accepted: 'boolean',
  accepted_at: 'string',
  fingerprint: 'string',
  category: 'string',
  license: 'string',
  last_action: { at: 'string', fingerprint: 'string' },
  changed_fields: ['string'],
} as const satisfies Record<keyof LicenceAcceptance, Shape>;

const DETAILS = {
  info: INFO,
  acceptance: ACCEPTANCE,
  history: [{ action: 'string', at: 'string', fingerprint: 'string', app_version: 'string' }],
} as const satisfies Record<keyof ModelLicenceDetails, Shape>;

async function readDetails(repoId: string, signal: AbortSignal): Promise<ModelLicenceDetails> {
  const answer = await apiJson(modelRoutes.terms, { path: modelPath(repoId), signal }).catch(notJson);
  const details = fitShape(answer, DETAILS) as ModelLicenceDetails | undefined;
  // Some models have no terms to accept. Others can't be accepted without the fingerprint of what was read.
  if (!details || (details.acceptance && !hasTexts(details.acceptance, 'repo_id', 'fingerprint')))
    throw unusableAnswer();
  return details;
}

export const modelLicenceQuery = (repoId: string) =>
  queryOptions({
    queryKey: queryKeys.modelLicence(repoId),
    queryFn: ({ signal }) => readDetails(repoId, signal),
    // Nobody accepts terms that were read a while ago.
    staleTime: 0,
  });

export const useModelLicenceDetails = (repoId: string, enabled = true) =>
  useQuery({ ...modelLicenceQuery(repoId), enabled: enabled && repoId !== '' });

/** Reads again what an acceptance or its withdrawal has changed. */
export async function refreshLicenceQueries(repoIds: readonly string[]): Promise<void> {
  await Promise.allSettled([
    queryClient.invalidateQueries({ queryKey: queryKeys.modelCatalogue }),
    ...repoIds.map(async (repoId) => {
      // An answer that is on its way may still be the old one.
      await queryClient.cancelQueries({ queryKey: queryKeys.modelLicence(repoId) });
      await queryClient.fetchQuery(modelLicenceQuery(repoId));
    }),
  ]);
}
