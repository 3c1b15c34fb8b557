/*
 * Settings for what the service reaches outside itself: the token and address of the model hub, a
 * server for transcription, and the providers of language models. Each handler checks or reshapes
 * its input and leaves storing and asking to the matching part of the service. Saving a provider
 * is a separate step from using it: connect takes it into use if it answers, and test only asks.
 */
import { flag, oneOf, optional, text } from '../../http/fields.ts';
import { type Call, jsonRoute, route } from '../../http/route.ts';
import { Refusal } from '../../refusal.ts';

/**
 * The query flags are compared with exact words: fresh counts only as “1”, and also_clear_hf_cli
 * only as “true”. Anything else is taken as no.
 */
const account = [
  route('GET /api/settings/hf-token/state', 'Which tokens there are for the model hub, without showing them', (call) =>
    call.service.account.describe(call.query.get('fresh') === '1'),
  ),
  jsonRoute(
    'POST /api/settings/hf-token',
    'Keep a token for the model hub',
    { token: text },
    async ({ service }, { token }) => {
      // The field reader lets a string of blanks through, so it is refused here before it can
      // replace a kept token.
      if (!token.trim()) throw new Refusal(422, 'The token is empty');
      // Trimmed, because a copied token easily brings a line break or blanks along.
      await service.account.save(token.trim());
      return {};
    },
  ),
  route('DELETE /api/settings/hf-token', 'Forget the token', async ({ service, query }) => {
    await service.account.forget(query.get('also_clear_hf_cli') === 'true');
    return {};
  }),
];

/**
 * The address and the mode are both required and go to the source as one choice; its result is the
 * reply.
 */
const mirror = [
  route('GET /api/settings/hf-mirror', 'Where models are downloaded from', ({ service }) => service.source.describe()),
  jsonRoute(
    'PUT /api/settings/hf-mirror',
    'Download models from somewhere else',
    { url: text, mode: oneOf('auto', 'manual') },
    ({ service }, choice) => service.source.choose(choice),
  ),
  route('POST /api/settings/hf-mirror/test', 'Whether the hub can be reached', ({ service }) => service.source.test()),
];

/**
 * The key is optional and travels apart from the address and the model. If none is sent, save is
 * given undefined for it, which differs from an empty string. The test takes no address, so it
 * asks the server that has been saved.
 */
const transcription = [
  route('GET /api/settings/asr-openai-compat', 'The server that writes down recordings', ({ service }) =>
    service.transcriptionServer.describe(),
  ),
  jsonRoute(
    'PUT /api/settings/asr-openai-compat',
    'Name a server that writes down recordings',
    { base_url: text, model: text, api_key: optional(text) },
    ({ service }, { api_key, ...server }) => service.transcriptionServer.save(server, api_key),
  ),
  route('POST /api/settings/asr-openai-compat/test', 'Ask that server for its models', ({ service, signal }) =>
    service.transcriptionServer.test(signal),
  ),
];

/**
 * Shared by the routes for providers and for skills, whose ids both come from the path.
 */
const idOf = ({ params }: Call) => params['id'] ?? '';

/**
 * The routes that ask a provider something pass on the signal of the call, so that the asking can
 * be tied to the request. Reading and changing skills needs no signal, as does saving.
 */
const languageModels = [
  route('GET /api/settings/llm-providers', 'Where a language model can be had', ({ service }) =>
    service.languageModels.describe(),
  ),
  jsonRoute(
    'PUT /api/settings/llm-providers/{id}',
    'Set a provider up, without using it yet',
    {
      base_url: optional(text),
      model: optional(text),
      account_id: optional(text),
      allow_plain_http: optional(flag),
      api_key: optional(text),
    },
    async (call, settings) => {
      // Every field is optional, so a request may carry just one of them. The reply is empty and
      // does not repeat the settings.
      await call.service.languageModels.save(idOf(call), settings);
      return {};
    },
  ),
  route('POST /api/settings/llm-providers/{id}/test', 'Ask a provider for one short answer', (call) =>
    call.service.languageModels.test(idOf(call), call.signal),
  ),
  route('POST /api/settings/llm-providers/{id}/connect', 'Use a provider, if it answers', (call) =>
    call.service.languageModels.connect(idOf(call), call.signal),
  ),
  route('GET /api/settings/llm-providers/{id}/models', 'The models of a provider', (call) =>
    call.service.languageModels.models(idOf(call), call.signal),
  ),

  route('GET /api/settings/llm-skills', { summary: 'What a language model is used for', guests: true }, ({ service }) =>
    service.languageModels.skills(),
  ),
  jsonRoute(
    'PUT /api/settings/llm-skills/{id}',
    'Use a language model for something, or another one',
    { enabled: optional(flag), provider_override: optional(text) },
    (call, change) => call.service.languageModels.changeSkill(idOf(call), change),
  ),
];

export const outsideSettings = [...account, ...mirror, ...transcription, ...languageModels];
