import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import type { LlmProvider, ProviderCheck } from '#shared/wire/language-models.ts';

/** What a person can set of a provider. The key is only ever sent. */
export interface ProviderFields {
  account_id: string;
  api_key: string;
  base_url: string;
  model: string;
  allow_plain_http: boolean;
}

export type ProviderAction = 'save' | 'test' | 'connect' | 'models';

const PROVIDERS = '/api/settings/llm-providers';
const pathOf = ({ id }: LlmProvider) => `${PROVIDERS}/${encodeURIComponent(id)}`;

/** Leaves out what the environment fixes, and an empty key, which would forget the stored one. */
export const providerSettings = (provider: LlmProvider, fields: ProviderFields) => ({
  ...(!provider.base_url_from_env && { base_url: fields.base_url.trim() }),
  ...(!provider.model_from_env && { model: fields.model.trim() }),
  ...(provider.needs_account && !provider.account_from_env && { account_id: fields.account_id.trim() }),
  ...(provider.supports_plain_http && { allow_plain_http: fields.allow_plain_http }),
  ...(fields.api_key && !provider.key_from_env && { api_key: fields.api_key }),
  make_active: false,
  activate_if_unset: false,
});

export const saveProvider = (provider: LlmProvider, fields: ProviderFields, signal: AbortSignal) =>
  apiJson(pathOf(provider), { method: 'PUT', body: JSON.stringify(providerSettings(provider, fields)), signal });

export const askProvider = (
  provider: LlmProvider,
  question: Exclude<ProviderAction, 'save'>,
  signal: AbortSignal,
): Promise<ProviderCheck> =>
  apiJson(`${pathOf(provider)}/${question}`, { method: question === 'models' ? 'GET' : 'POST', signal });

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
