/*
 * Sets up providers of language models and decides what the models are used for. A provider is
 * saved first, then tested or connected by the same `{id}`; the skills are read and changed apart
 * from that.
 */
import { flag, optional, text } from '../fields.ts';
import type { LlmProviderCatalogue, LlmSkills, ProviderCheck } from '../language-models.ts';
import { gives, route } from '../route.ts';

export const providers = route('GET /api/settings/llm-providers', {
  summary: 'Where a language model can be had',
  gives: gives<LlmProviderCatalogue>(),
});

/**
 * All fields are optional, so a body may carry just the model and nothing of the address or key.
 */
export const save = route('PUT /api/settings/llm-providers/{id}', {
  summary: 'Set a provider up, without using it yet',
  json: {
    base_url: optional(text),
    model: optional(text),
    account_id: optional(text),
    allow_plain_http: optional(flag),
    api_key: optional(text),
    /** Other backends would use the provider at once. */
    make_active: optional(flag),
    activate_if_unset: optional(flag),
  },
  gives: gives<object>(),
});

export const test = route('POST /api/settings/llm-providers/{id}/test', {
  summary: 'Ask a provider for one short answer',
  gives: gives<ProviderCheck>(),
});

/**
 * Answers with the same type as `test`; the difference is that a provider which answers is then
 * also used.
 */
export const connect = route('POST /api/settings/llm-providers/{id}/connect', {
  summary: 'Use a provider, if it answers',
  gives: gives<ProviderCheck>(),
});

export const models = route('GET /api/settings/llm-providers/{id}/models', {
  summary: 'The models of a provider',
  gives: gives<ProviderCheck>(),
});

export const skills = route('GET /api/settings/llm-skills', {
  summary: 'What a language model is used for',
  guests: true,
  gives: gives<LlmSkills>(),
});

/**
 * The `{id}` is that of a skill here, not of a provider, which goes into `provider_override`. The
 * answer has the type of the whole list.
 */
export const changeSkill = route('PUT /api/settings/llm-skills/{id}', {
  summary: 'Use a language model for something, or another one',
  json: { enabled: optional(flag), provider_override: optional(text) },
  gives: gives<LlmSkills>(),
});
