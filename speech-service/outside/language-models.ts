import type { LlmProvider, LlmProviderCatalogue, LlmSkills, ProviderCheck } from '#shared/wire/language-models.ts';
import { atMost } from '#node/at-most.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { Refusal } from '../refusal.ts';
import type { LanguageModelChoices, ProviderSettings, SkillSettings } from '../state/choices.ts';
import type { Preferences } from '../state/preferences.ts';
import { say, sayIn, sayPhrase } from '../texts.ts';
import { type Answer, complete, type Line, listModels, type Message } from './chat.ts';
import type { Environment } from './environment.ts';
import type { ModelFault } from './model-faults.ts';
import { addressOf, type Agents, isAllowed, isConfigured, listProviders, type Provider } from './providers.ts';
import type { Secrets } from './secrets.ts';

/** What language models are used for, and whether that begins with the first connected one. */
const SKILLS = { dictation_refinement: false, cinematic_translation: true, slot_fitting: true };
export type Skill = keyof typeof SKILLS;
const SKILL_IDS = Object.keys(SKILLS) as Skill[];
const MOST_MODELS = 200;
/** One that has failed is asked again after so long, and whoever wonders waits at most so long for that. */
const REST_MS = 10_000;
const REVIEW_MS = 5000;

/** Language models outside this service: who offers them, and what they are used for. */
export class LanguageModels {
  readonly #preferences: Preferences;
  readonly #environment: Environment;
  readonly #secrets: Secrets;
  readonly #agents: Agents;
  /** The providers that have failed last, by their ids. */
  readonly #failed = new Map<string, { fault: ModelFault; asked: number }>();
  #isReviewing = false;
  /** A key is saved after its server: two that are saved at once would get each other's. */
  readonly #inTurn = createTurns();

  constructor(preferences: Preferences, environment: Environment, secrets: Secrets, agents: Agents) {
    this.#preferences = preferences;
    this.#environment = environment;
    this.#secrets = secrets;
    this.#agents = agents;
  }

  get active(): Provider | undefined {
    const { active, on } = this.#choices;
    return on ? this.#find(active) : undefined;
  }

  get ready(): boolean {
    return this.#works(this.active);
  }

  describe(): LlmProviderCatalogue {
    return {
      providers: listProviders(this.#agents).map((provider) =>
        this.#describe(sayIn(provider, 'display_name', 'notes')),
      ),
      active: this.#choices.active ?? '',
      engine_active: this.active ? 'openai-compat' : 'off',
      engine_from_env: false,
    };
  }

  save = (id: string, settings: ProviderSettings & { api_key?: string | undefined }) =>
    this.#inTurn(() => this.#save(id, settings));

  async #save(id: string, { api_key, ...changed }: ProviderSettings & { api_key?: string | undefined }) {
    const provider = this.#require(id);
    const before = this.#settingsOf(provider);
    const settings = { ...before, ...withoutGaps(changed) };
    if (provider.transport === 'http' && settings.base_url && !isAllowed(settings))
      throw new Refusal(
        400,
        say('The address must begin with https://, or unencrypted connections must be allowed for it'),
      );
    await this.#secrets.forgetElsewhere(keyName(id), addressOf(before), addressOf(settings));
    await this.#change(({ providers = {} }) => ({ providers: { ...providers, [id]: settings } }));
    if (api_key) await this.#secrets.set(keyName(id), api_key);
    // What was wrong may be mended.
    const failed = this.#failed.get(id);
    if (failed) failed.asked = -Infinity;
  }

  /** Why the provider in use has failed last; nothing once it has answered again. */
  get trouble(): ModelFault | undefined {
    return this.#failed.get(this.active?.id ?? '')?.fault;
  }

  /** Asks a provider that has failed once more. A slow one would be no faster with several questions at once. */
  async review() {
    const id = this.active?.id ?? '';
    const failed = this.#failed.get(id);
    if (!failed || this.#isReviewing || performance.now() - failed.asked < REST_MS) return;
    this.#isReviewing = true;
    // Some servers take a minute to load a model, and begin anew if nobody waits for that.
    const answered = this.test(id, new AbortController().signal)
      .catch(() => void (failed.asked = performance.now()))
      .finally(() => (this.#isReviewing = false));
    await atMost(REVIEW_MS, answered);
  }

  #note(id: string, fault: ModelFault | undefined) {
    // One that has no time just now hasn't failed.
    if (!fault) this.#failed.delete(id);
    else if (fault !== 'busy') this.#failed.set(id, { fault, asked: performance.now() });
  }

  /** Asks for one short answer, as all later work will. */
  async test(id: string, signal: AbortSignal): Promise<ProviderCheck> {
    const line = this.#lineTo(id);
    const began = performance.now();
    const { fault } = await complete(line, [{ role: 'user', content: 'Answer with the word ready.' }], signal);
    this.#note(id, fault);
    return fault
      ? { ok: false, kind: fault === 'busy' ? 'rate_limit' : fault }
      : { ok: true, model: line.settings.model ?? '', latency_ms: Math.round(performance.now() - began) };
  }

  /** Only a provider that answers becomes the active one. */
  async connect(id: string, signal: AbortSignal): Promise<ProviderCheck> {
    const verdict = await this.test(id, signal);
    if (verdict.ok) await this.#change(() => ({ active: id, on: true }));
    return verdict;
  }

  switch = (on: boolean) => this.#change(() => ({ on }));

  async models(id: string, signal: AbortSignal): Promise<ProviderCheck> {
    const answer = await listModels(this.#lineTo(id), signal);
    if (answer.fault) return { ok: false, kind: answer.fault };
    return { ok: true, models: answer.value.slice(0, MOST_MODELS), truncated: answer.value.length > MOST_MODELS };
  }

  skills(): LlmSkills {
    return {
      skills: SKILL_IDS.map((id) => {
        const { enabled, override, provider } = this.#skill(id);
        return {
          id,
          name_key: `settings.llmskills_${id}_name`,
          description_key: `settings.llmskills_${id}_desc`,
          enabled,
          provider_override: override,
          ready: this.can(id),
          provider_display_name: provider && sayPhrase(provider.display_name),
        };
      }),
    };
  }

  can(id: Skill): boolean {
    const { enabled, provider } = this.#skill(id);
    return enabled && this.#works(provider);
  }

  /** The answer of the provider that does this work. */
  async ask(id: Skill, messages: Message[], signal: AbortSignal) {
    const { provider } = this.#skill(id);
    return provider ? await complete(this.#lineTo(provider.id), messages, signal) : { fault: 'config' as const };
  }

  /** The answer of the provider in use. */
  async chat(messages: Message[], signal: AbortSignal): Promise<Answer<string, ModelFault>> {
    const { active } = this;
    if (!active) return { fault: 'config' };
    const answer = await complete(this.#lineTo(active.id), messages, signal).catch((error: unknown) => {
      if ((signal.reason as Error | undefined)?.name === 'TimeoutError') return { fault: 'timeout' as const };
      throw error;
    });
    this.#note(active.id, answer.fault);
    return answer;
  }

  #skill(id: Skill) {
    const { enabled = SKILLS[id], provider_override: override = '' } = this.#choices.skills?.[id] ?? {};
    return { enabled, override, provider: this.#find(override) ?? this.active };
  }

  async changeSkill(id: string, change: SkillSettings) {
    if (!Object.hasOwn(SKILLS, id)) throw new Refusal(404, say('There is no skill “{{id}}”', { id }));
    if (change.provider_override) this.#require(change.provider_override);
    await this.#change(({ skills = {} }) => ({
      skills: { ...skills, [id]: { ...skills[id], ...withoutGaps(change) } },
    }));
    return this.skills();
  }

  #describe(provider: Provider): LlmProvider {
    const { base_url = '', model = '', account_id = '', allow_plain_http = false } = this.#settingsOf(provider);
    const hasKey = this.#secrets.get(keyName(provider.id)) !== undefined;
    const isServer = provider.transport === 'http';
    return {
      ...provider,
      base_url,
      model,
      account_id,
      allow_plain_http,
      configured: this.#works(provider),
      needs_account: provider.needs_account === true,
      has_api_key: hasKey,
      has_key: hasKey,
      supports_plain_http: isServer && !provider.local,
      supports_model_listing: isServer,
      // Nothing of this is ever fixed by the environment here.
      key_from_env: false,
      base_url_from_env: false,
      model_from_env: false,
      account_from_env: false,
      active_from_env: false,
    };
  }

  get #choices(): LanguageModelChoices {
    return this.#preferences.choices.language_models ?? {};
  }

  #change = (edit: (before: LanguageModelChoices) => LanguageModelChoices) =>
    this.#preferences.change(({ language_models = {} }) => ({
      language_models: { ...language_models, ...edit(language_models) },
    }));

  #settingsOf = ({ id, base_url }: Provider): ProviderSettings => ({ base_url, ...this.#choices.providers?.[id] });

  #works = (provider: Provider | undefined) =>
    provider !== undefined && isConfigured(provider, this.#settingsOf(provider));

  #lineTo(id: string): Line {
    const provider = this.#require(id);
    return {
      provider,
      settings: this.#settingsOf(provider),
      key: this.#secrets.get(keyName(id)),
      environment: this.#environment,
      agents: this.#agents,
    };
  }

  #find = (id: string | undefined) => listProviders(this.#agents).find((provider) => provider.id === id);

  #require(id: string): Provider {
    const provider = this.#find(id);
    if (!provider) throw new Refusal(404, say('There is no provider “{{id}}”', { id }));
    return provider;
  }
}

const keyName = (provider: string) => `llm.${provider}`;
