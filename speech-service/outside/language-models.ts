import { Refusal } from '../refusal.ts';
import type { Preferences } from '../state/preferences.ts';
import type { Environment } from './environment.ts';
import type { Secrets } from './secrets.ts';
import { askServer, type Fault, faultOf, isLoopback, modelNamesIn } from './server-answer.ts';
import { askJson } from './outlet.ts';

/** What the user said of one provider. Its key lies with the secrets. */
export interface ProviderSettings {
  base_url?: string | undefined;
  model?: string | undefined;
  account_id?: string | undefined;
  allow_plain_http?: boolean | undefined;
}

export interface LanguageModelChoices {
  active?: string;
  /** Kept apart from the choice of a provider, so that it can be switched off and on again. */
  on?: boolean;
  providers?: Record<string, ProviderSettings>;
  skills?: Record<string, { enabled?: boolean | undefined; provider_override?: string | undefined }>;
}

interface Provider {
  id: string;
  display_name: string;
  transport: 'http' | 'cli';
  local: boolean;
  notes: string;
  base_url?: string;
  needs_account?: true;
}

const SERVERS: readonly Provider[] = [
  {
    id: 'local-server',
    display_name: 'Model server on this computer',
    transport: 'http',
    local: true,
    notes: 'Any program that offers language models under an address of this computer.',
    base_url: 'http://127.0.0.1:11434/v1',
  },
  {
    id: 'hosted',
    display_name: 'Hosted models',
    transport: 'http',
    local: false,
    notes: 'Any service that speaks the chat interface most model servers share.',
  },
  {
    id: 'hosted-account',
    display_name: 'Hosted models of an account',
    transport: 'http',
    local: false,
    notes: 'For services whose address holds the number of your account. Write {account_id} in its place.',
    needs_account: true,
  },
];

const AGENT_NAMES: Readonly<Record<string, string>> = {
  codex: 'Codex',
  claude: 'Claude',
  opencode: 'OpenCode',
  pi: 'Pi',
};
const SKILLS = ['dictation_refinement'] as const;
const MOST_MODELS = 200;
/** Large models on slow machines take their time for the first word. */
const PATIENCE_MS = 60_000;

export type Verdict = { ok: true; model: string; latency_ms: number } | { ok: false; kind: Fault };

interface Message {
  role: 'system' | 'user' | 'assistant';
  content: string;
}

/** Language models outside this service: who offers them, and what they are used for. */
export class LanguageModels {
  readonly #preferences: Preferences;
  readonly #environment: Environment;
  readonly #secrets: Secrets;

  constructor(preferences: Preferences, environment: Environment, secrets: Secrets) {
    this.#preferences = preferences;
    this.#environment = environment;
    this.#secrets = secrets;
  }

  get active(): Provider | undefined {
    const { active, on } = this.#choices;
    return on ? this.#providers.find(({ id }) => id === active) : undefined;
  }

  get ready(): boolean {
    return this.active !== undefined && this.#isConfigured(this.active);
  }

  describe() {
    const fixed = { key_from_env: false, base_url_from_env: false, model_from_env: false, account_from_env: false };
    return {
      providers: this.#providers.map((provider) => {
        const { base_url = '', model = '', account_id = '', allow_plain_http = false } = this.#settingsOf(provider);
        const hasKey = this.#keyOf(provider) !== undefined;
        return {
          ...provider,
          ...fixed,
          base_url,
          model,
          account_id,
          allow_plain_http,
          configured: this.#isConfigured(provider),
          needs_account: provider.needs_account === true,
          has_api_key: hasKey,
          has_key: hasKey,
          supports_plain_http: provider.transport === 'http' && !provider.local,
          supports_model_listing: provider.transport === 'http',
          active_from_env: false,
        };
      }),
      active: this.#choices.active ?? '',
      engine_active: this.active ? 'openai-compat' : 'off',
      engine_from_env: false,
    };
  }

  async save(id: string, { api_key, ...settings }: ProviderSettings & { api_key?: string | undefined }) {
    const provider = this.#require(id);
    const next = { ...this.#settingsOf(provider), ...dropUndefined(settings) };
    if (provider.transport === 'http' && next.base_url && !isReachable(next))
      throw new Refusal(400, 'The address must begin with https://, or unencrypted connections must be allowed for it');
    if (api_key) await this.#secrets.set(`llm.${id}`, api_key);
    await this.#change(({ providers = {} }) => ({ providers: { ...providers, [id]: next } }));
  }

  /** Asks for one short answer, as all later work will. */
  async test(id: string, signal: AbortSignal): Promise<Verdict> {
    const provider = this.#require(id);
    const began = performance.now();
    const answer = await this.#complete(provider, [{ role: 'user', content: 'Answer with the word ready.' }], signal);
    return 'kind' in answer
      ? { ok: false, kind: answer.kind }
      : { ok: true, model: this.#settingsOf(provider).model ?? '', latency_ms: Math.round(performance.now() - began) };
  }

  /** Only a provider that answers becomes the active one. */
  async connect(id: string, signal: AbortSignal): Promise<Verdict> {
    const verdict = await this.test(id, signal);
    if (verdict.ok) await this.#change(() => ({ active: id, on: true }));
    return verdict;
  }

  switch = (on: boolean) => this.#change(() => ({ on }));

  async models(id: string, signal: AbortSignal) {
    const provider = this.#require(id);
    const base = this.#addressOf(provider);
    if (!base) return { ok: false, kind: 'config' as const };
    const answer = await this.#ask(base, 'models', { key: this.#keyOf(provider), signal });
    if (answer.kind) return { ok: false, kind: answer.kind };
    const names = modelNamesIn(answer.value);
    return { ok: true, models: names.slice(0, MOST_MODELS), truncated: names.length > MOST_MODELS };
  }

  skills() {
    return {
      skills: SKILLS.map((id) => {
        const { enabled = false, provider_override = '' } = this.#choices.skills?.[id] ?? {};
        const provider = this.#providers.find((other) => other.id === provider_override) ?? this.active;
        return {
          id,
          name_key: `settings.llmskills_${id}_name`,
          description_key: `settings.llmskills_${id}_desc`,
          enabled,
          provider_override,
          ready: enabled && provider !== undefined && this.#isConfigured(provider),
          ...(provider && { provider_display_name: provider.display_name }),
        };
      }),
    };
  }

  async changeSkill(id: string, change: { enabled?: boolean | undefined; provider_override?: string | undefined }) {
    if (!SKILLS.some((skill) => skill === id)) throw new Refusal(404, `There is no skill "${id}"`);
    if (change.provider_override) this.#require(change.provider_override);
    await this.#change(({ skills = {} }) => ({
      skills: { ...skills, [id]: { ...skills[id], ...dropUndefined(change) } },
    }));
    return this.skills();
  }

  async #complete(
    provider: Provider,
    messages: Message[],
    signal: AbortSignal,
  ): Promise<{ text: string } | { kind: Fault }> {
    const { model } = this.#settingsOf(provider);
    if (provider.transport === 'cli') return await this.#askAgent(provider.id, model ?? '', messages, signal);
    const base = this.#addressOf(provider);
    if (!base || !model) return { kind: 'config' };
    const answer = await this.#ask(base, 'chat/completions', {
      key: this.#keyOf(provider),
      body: { model, messages, stream: false },
      signal,
    });
    if (answer.kind) return { kind: answer.kind };
    const text = (answer.value as { choices?: { message?: { content?: unknown } }[] } | undefined)?.choices?.[0]
      ?.message?.content;
    return typeof text === 'string' ? { text } : { kind: 'error' };
  }

  /** Programs are started by the application alone; it lends an address for asking them. */
  async #askAgent(agent: string, model: string, messages: Message[], signal: AbortSignal) {
    const { ONDRELLE_LLM_AGENT_URL: address, ONDRELLE_LLM_AGENT_TOKEN: token } = process.env;
    if (!address || !token) return { kind: 'config' as const };
    return await orFault(async () => {
      const body = JSON.stringify({ agent, model, messages, timeoutMs: PATIENCE_MS });
      const headers = { authorization: `Bearer ${token}`, 'content-type': 'application/json' };
      const { status, value } = await askJson(`${address}/complete`, {
        method: 'POST',
        headers,
        body,
        signal,
        silenceMs: PATIENCE_MS,
      });
      const text = (value as { text?: unknown } | undefined)?.text;
      const kind = faultOf(status);
      return kind ? { kind } : typeof text === 'string' ? { text } : { kind: 'error' as const };
    }, signal);
  }

  #ask(base: string, path: string, asking: { key: string | undefined; body?: object; signal: AbortSignal }) {
    return orFault(async () => {
      const { status, value } = await askServer(this.#environment, base, path, { ...asking, silenceMs: PATIENCE_MS });
      return { kind: faultOf(status), value };
    }, asking.signal);
  }

  get #choices(): LanguageModelChoices {
    return this.#preferences.choices.language_models ?? {};
  }

  #change = (edit: (before: LanguageModelChoices) => LanguageModelChoices) =>
    this.#preferences.change(({ language_models = {} }) => ({
      language_models: { ...language_models, ...edit(language_models) },
    }));

  get #providers(): Provider[] {
    return [...SERVERS, ...agentsFound()];
  }

  #require(id: string) {
    const provider = this.#providers.find((other) => other.id === id);
    if (!provider) throw new Refusal(404, `There is no provider "${id}"`);
    return provider;
  }

  #settingsOf = ({ id, base_url }: Provider): ProviderSettings => ({ base_url, ...this.#choices.providers?.[id] });
  #keyOf = ({ id }: Provider) => this.#secrets.get(`llm.${id}`);

  #addressOf(provider: Provider) {
    const settings = this.#settingsOf(provider);
    if (!settings.base_url || !isReachable(settings)) return undefined;
    return settings.base_url.replace('{account_id}', encodeURIComponent(settings.account_id ?? ''));
  }

  #isConfigured(provider: Provider) {
    if (provider.transport === 'cli') return true;
    const { base_url, model, account_id } = this.#settingsOf(provider);
    return Boolean(base_url && model && (account_id || !provider.needs_account));
  }
}

/** Keys and texts travel unencrypted only where the user allows it, or where they never leave this machine. */
function isReachable({ base_url = '', allow_plain_http }: ProviderSettings) {
  const { protocol } = URL.canParse(base_url) ? new URL(base_url) : {};
  return protocol === 'https:' || (protocol === 'http:' && (allow_plain_http === true || isLoopback(base_url)));
}

function agentsFound(): Provider[] {
  let found: unknown;
  try {
    found = JSON.parse(process.env['ONDRELLE_LLM_AGENTS'] ?? '[]');
  } catch {
    return [];
  }
  return (Array.isArray(found) ? found : [])
    .filter((id): id is string => typeof id === 'string' && Object.hasOwn(AGENT_NAMES, id))
    .map((id) => ({
      id,
      display_name: AGENT_NAMES[id]!,
      transport: 'cli',
      local: true,
      notes: 'The program on this computer, with the sign-in that it has.',
    }));
}

async function orFault<T>(
  work: () => Promise<T>,
  signal: AbortSignal,
): Promise<T | { kind: Fault; value?: undefined }> {
  try {
    return await work();
  } catch (error) {
    if (signal.aborted) throw error;
    return { kind: 'network' };
  }
}

const dropUndefined = <T extends object>(values: T) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)) as T;
