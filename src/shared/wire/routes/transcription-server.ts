/*
 * Reads, saves and tries out the outside server that writes down recordings.
 */
import { optional, text } from '../fields.ts';
import type { AsrCompatTestResult, AsrOpenAiCompatConfig } from '../outside.ts';
import { gives, route } from '../route.ts';

export const state = route('GET /api/settings/asr-openai-compat', {
  summary: 'The server that writes down recordings',
  gives: gives<AsrOpenAiCompatConfig>(),
});

/**
 * Address and model are required each time, even if just one changes; the key can be left out.
 */
export const save = route('PUT /api/settings/asr-openai-compat', {
  summary: 'Name a server that writes down recordings',
  json: { base_url: text, model: text, api_key: optional(text) },
  gives: gives<AsrOpenAiCompatConfig>(),
});

/**
 * Takes no body, so an address typed into a page has to be saved before it can be tried.
 */
export const test = route('POST /api/settings/asr-openai-compat/test', {
  summary: 'Ask that server for its models',
  gives: gives<AsrCompatTestResult>(),
});
