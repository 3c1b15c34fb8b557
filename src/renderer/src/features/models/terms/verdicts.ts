/*
 * Turns what a licence record says into one verdict for each of four questions: use of the model,
 * its outputs, redistribution and the voice. The licence's category gives the verdict on the model
 * by way of a fixed table, and a stated restriction on use outranks it. The style table then
 * supplies the wording key, icon and colour for showing a verdict.
 */
import { CircleCheck, CircleHelp, CircleX, TriangleAlert, UserRound, type LucideIcon } from 'lucide-react';
import type { PlainKey } from '#page/i18n/index.ts';
import { modelLicenseCategory, type ModelLicenseCategory } from '#page/lib/models/model-licence.ts';
import type { LicenceInfo } from '#shared/wire/model-terms.ts';

type Verdict = 'allowed' | 'conditions' | 'not_allowed' | 'not_verified' | 'yours';

/** How each verdict is told. */
export const verdictStyle = {
  allowed: { label: 'modelLicense.chipAllowed', icon: CircleCheck, tone: 'text-success' },
  conditions: { label: 'modelLicense.chipConditions', icon: TriangleAlert, tone: 'text-warning' },
  not_allowed: { label: 'modelLicense.chipNotAllowed', icon: CircleX, tone: 'text-destructive' },
  not_verified: { label: 'modelLicense.chipNotVerified', icon: CircleHelp, tone: 'text-icon-muted' },
  yours: { label: 'modelLicense.chipYours', icon: UserRound, tone: 'text-primary' },
} as const satisfies Record<Verdict, { label: PlainKey; icon: LucideIcon; tone: string }>;

/**
 * Typed over the whole category union, so a new category fails to compile until it has a verdict
 * here.
 */
const BY_CATEGORY: Readonly<Record<ModelLicenseCategory, Verdict>> = {
  commercial: 'allowed',
  conditions: 'conditions',
  noncommercial: 'not_allowed',
  unknown: 'not_verified',
};

/**
 * A missing value counts as not restricted, since undefined fails both tests.
 */
const restricted = (use: string | undefined) => use === 'restricted' || use?.startsWith('noncommercial') === true;

/** What a licence says to the four questions that people have. Nobody has checked more than it says itself. */
export function licenceVerdicts(
  info: LicenceInfo | undefined,
): Record<'model' | 'outputs' | 'redistribution' | 'voice', Verdict> {
  // Outputs can only be refused or left unverified: a commercial category with no restriction
  // gives `allowed` for the model, yet `not_verified` for outputs.
  const category = modelLicenseCategory(info?.license_category);
  return {
    model: restricted(info?.commercial_inference) ? 'not_allowed' : BY_CATEGORY[category],
    outputs: restricted(info?.commercial_outputs) || category === 'noncommercial' ? 'not_allowed' : 'not_verified',
    redistribution: 'not_verified',
    voice: 'yours',
  };
}
