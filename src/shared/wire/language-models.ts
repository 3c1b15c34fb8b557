/** Where a language model can be had: a service, a server or a program. */
export interface LlmProvider {
  id: string;
  display_name: string;
  /** "cli": a program; "sdk": the maker's library; anything else an address. */
  transport: string;
  /** A server on this machine. */
  local: boolean;
  configured: boolean;
  notes?: string;
  signup_url?: string;
  base_url: string;
  model: string;
  account_id?: string;
  needs_account: boolean;
  has_api_key?: boolean;
  /** Says the same for older backends; only of providers elsewhere. */
  has_key: boolean;
  allow_plain_http: boolean;
  supports_plain_http: boolean;
  supports_model_listing?: boolean;
  /** Fixed by the backend's environment, like the next ones. */
  key_from_env: boolean;
  base_url_from_env: boolean;
  model_from_env: boolean;
  account_from_env: boolean;
  active_from_env: boolean;
  activation_blocked?: boolean;
}

export interface LlmProviderCatalogue {
  providers: LlmProvider[];
  active: string;
  /** "openai-compat" while a provider is in use. */
  engine_active: string;
  engine_from_env: boolean;
}

/** One task for which the backend may use a language model. */
export interface LlmSkill {
  id: string;
  /** Keys of the interface's texts. */
  name_key: string;
  description_key: string;
  enabled: boolean;
  /** It can work now. */
  ready: boolean;
  /** The provider that it uses in place of the active one. */
  provider_override?: string;
  provider_display_name?: string;
}

export interface LlmSkills {
  skills: LlmSkill[];
}

/** How a provider answered when it was really asked. */
export interface ProviderCheck {
  ok: boolean;
  /** Of a failure: "config", "auth", "not_found", "rate_limit", "network" or another word. */
  kind?: string;
  model?: string;
  latency_ms?: number;
  /** Of a list of models. */
  models?: string[];
  truncated?: boolean;
}
