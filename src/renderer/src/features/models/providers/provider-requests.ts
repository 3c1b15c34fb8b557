import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import type { LlmProvider, ProviderCheck } from '#shared/wire/language-models.ts';
import * as languageRoutes from '#shared/wire/routes/language-models.ts';

/** What a person can set of a provider. The key is only ever sent. */
export interface ProviderFields {
  account_id: string;
  api_key: string;
  base_url: string;
  model: string;
  allow_plain_http: boolean;
}

export type ProviderAction = 'save' | 'test' | 'connect' | 'models';

/** Some backends would otherwise use a provider as soon as it is set up. */
const NOT_IN_USE_YET = { make_active: false, activate_if_unset: false };

/** Leaves out what the environment fixes, and an empty key, which would forget the stored one. */
export const providerSettings = (provider: LlmProvider, fields: ProviderFields) => ({
  base_url: provider.base_url_from_env ? undefined : fields.base_url.trim(),
  model: provider.model_from_env ? undefined : fields.model.trim(),
  account_id: provider.needs_account && !provider.account_from_env ? fields.account_id.trim() : undefined,
  allow_plain_http: provider.supports_plain_http ? fields.allow_plain_http : undefined,
  api_key: provider.key_from_env ? undefined : fields.api_key || undefined,
  ...NOT_IN_USE_YET,
});

export const saveProvider = (provider: LlmProvider, fields: ProviderFields, signal: AbortSignal) =>
  apiJson(languageRoutes.save, { path: { id: provider.id }, json: providerSettings(provider, fields), signal });

const QUESTIONS = { test: languageRoutes.test, connect: languageRoutes.connect, models: languageRoutes.models };

export const askProvider = (
  { id }: LlmProvider,
  question: Exclude<ProviderAction, 'save'>,
  signal: AbortSignal,
): Promise<ProviderCheck> => apiJson(QUESTIONS[question], { path: { id }, signal });

const DEPENDENTS = [
  queryKeys.llmProviders,
  queryKeys.llmSkills,
  queryKeys.translationEngines,
  queryKeys.dictationRefinement,
  queryKeys.engines,
  queryKeys.modelStatus,
];

/** Reads again whatever works with the language model. */
export const refreshLanguageModel = () =>
  Promise.all(DEPENDENTS.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
