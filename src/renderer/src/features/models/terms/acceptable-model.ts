import { ApiError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import type { LicenceAcceptance } from '#shared/wire/model-terms.ts';
import * as modelRoutes from '#shared/wire/routes/models.ts';

/** A model whose terms can be accepted, or whose acceptance can be taken back. */
export interface AcceptableModel {
  repo_id: string;
  label: string;
  /** Of the terms that an acceptance is recorded for. */
  fingerprint: string;
  required: boolean;
  accepted: boolean;
  category?: unknown;
  /** False while the terms can't be read yet: then they can't be accepted either. */
  termsLoaded?: boolean;
}

export const toAcceptable = (
  label: string,
  { repo_id, fingerprint, required, accepted, category }: LicenceAcceptance,
): AcceptableModel => ({ repo_id, label, fingerprint, required, accepted, category });

/** What stands in the way of using a model: its own terms and those of the models that it needs. */
export const openTerms = ({ license_acceptance, license_dependencies = [] }: CatalogueModel): LicenceAcceptance[] =>
  [license_acceptance, ...license_dependencies].filter(
    (terms) => terms?.required === true && !terms.accepted,
  ) as LicenceAcceptance[];

export const acceptTerms = ({ repo_id, fingerprint }: AcceptableModel) =>
  apiJson(modelRoutes.acceptTerms, { json: { repo_id, fingerprint, accepted: true } });

export const withdrawAcceptance = ({ repo_id }: AcceptableModel) =>
  apiJson(modelRoutes.withdrawAcceptance, { json: { repo_id } });

/** The terms are no longer those that were shown. */
export const termsChanged = (error: unknown): boolean =>
  error instanceof ApiError && error.status === 409 && JSON.stringify(error.payload).includes('terms_changed');
