import * as v from 'valibot';
import { readSound, soundList, wholeOrNull } from '#shared/utils/stored.ts';
import type { ModelInstallPlan } from '#shared/wire/model-terms.ts';

/**
 * Some models may be used only after their terms were accepted. The backend then refuses in one form, on whatever
 * channel; recognised here, it opens the application's one licence dialog through a window event.
 */
const requirement = v.looseObject({ repo_id: v.string(), fingerprint: v.string() });
export type ModelLicenceRequirement = v.InferOutput<typeof requirement>;
const refusal = v.object({ code: v.literal('model_licence_required'), models: soundList(requirement) });
const refused = wholeOrNull(v.union([refusal, v.object({ detail: refusal })]));

export const MODEL_LICENCE_REQUIRED_EVENT = 'ks:model-licence-required';

export function modelLicenceRequirements(payload: unknown): ModelLicenceRequirement[] | null {
  const body = readSound(refused, payload);
  if (!body) return null;
  const { models } = 'detail' in body ? body.detail : body;
  return models.length > 0 ? models : null;
}

/** True when the payload is such a refusal and the dialog is on its way; callers still show their own error. */
export function announceModelLicenceRequired(payload: unknown): boolean {
  const models = modelLicenceRequirements(payload);
  if (!models) return false;
  if (typeof window !== 'undefined')
    window.dispatchEvent(new CustomEvent(MODEL_LICENCE_REQUIRED_EVENT, { detail: models }));
  return true;
}

/** The studio asks for what is announced in this window, which has no room for the question. Returns the way to stop. */
export function askInStudio(): () => void {
  const studio = new BroadcastChannel(MODEL_LICENCE_REQUIRED_EVENT);
  const ask = (event: Event) => studio.postMessage((event as CustomEvent).detail);
  window.addEventListener(MODEL_LICENCE_REQUIRED_EVENT, ask);
  return () => {
    window.removeEventListener(MODEL_LICENCE_REQUIRED_EVENT, ask);
    studio.close();
  };
}

/** Calls back with the models whose terms somebody has to accept. Returns the way to stop. */
export function onModelLicenceRequired(ask: (models: readonly ModelLicenceRequirement[]) => void): () => void {
  const here = (event: Event) => ask((event as CustomEvent<ModelLicenceRequirement[]>).detail);
  const others = new BroadcastChannel(MODEL_LICENCE_REQUIRED_EVENT);
  others.onmessage = ({ data }) => ask(data as ModelLicenceRequirement[]);
  window.addEventListener(MODEL_LICENCE_REQUIRED_EVENT, here);
  return () => {
    window.removeEventListener(MODEL_LICENCE_REQUIRED_EVENT, here);
    others.close();
  };
}

const CATEGORY_KEYS = {
  commercial: ['modelLicense.categoryCommercial', 'modelLicense.shortCommercial'],
  conditions: ['modelLicense.categoryConditions', 'modelLicense.shortConditions'],
  noncommercial: ['modelLicense.categoryNoncommercial', 'modelLicense.shortNoncommercial'],
  unknown: ['modelLicense.categoryUnknown', 'modelLicense.shortUnknown'],
} as const;
export type ModelLicenseCategory = keyof typeof CATEGORY_KEYS;

export const modelLicenseCategory = (value: unknown): ModelLicenseCategory =>
  value === 'commercial' || value === 'conditions' || value === 'noncommercial' ? value : 'unknown';
export const modelLicenseCategoryKey = (value: unknown) => CATEGORY_KEYS[modelLicenseCategory(value)][0];
export const modelLicenseShortKey = (value: unknown) => CATEGORY_KEYS[modelLicenseCategory(value)][1];

/** Licence links come from upstream model data: only secure ones without credentials are ever opened. */
export function modelLicenseUrl(value: string | null | undefined): string | null {
  const url = value ? URL.parse(value) : null;
  return url && url.protocol === 'https:' && !url.username && !url.password ? url.href : null;
}

/** Whether a reviewed plan is complete and still the one that the model's current terms ask for. */
export function canAcknowledgeModelPlan(
  plan: ModelInstallPlan | null | undefined,
  repoId: string,
  registryDigest: string | null | undefined,
): boolean {
  return Boolean(
    plan &&
    plan.enforcement === 'reviewed_install_only' &&
    plan.readiness === 'ready' &&
    plan.blockers?.length === 0 &&
    plan.repo_id === repoId &&
    plan.target === 'local' &&
    registryDigest &&
    plan.registry_digest === registryDigest &&
    plan.plan_id &&
    plan.plan_digest &&
    plan.components?.length &&
    plan.documents?.length &&
    plan.documents.every((document) => !document.agreement_required && document.text && document.sha256),
  );
}
