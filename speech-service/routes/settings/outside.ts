/*
 * Connects the settings for services outside the app: the account and its token, the source of
 * models, the transcription server and the language models. Handlers mostly pass the request on to
 * the part of the service that keeps the setting. Tests and lookups that take a signal pass on
 * that of the request.
 */
import * as mirrorRoutes from '#shared/wire/routes/hub-mirror.ts';
import * as tokenRoutes from '#shared/wire/routes/hub-token.ts';
import * as languageRoutes from '#shared/wire/routes/language-models.ts';
import * as transcriptionRoutes from '#shared/wire/routes/transcription-server.ts';
import { serve } from '../../http/serve.ts';
import { Refusal } from '../../refusal.ts';
import { say } from '../../texts.ts';

const account = serve(tokenRoutes, {
  // Only the text 1 asks for a fresh look; any other value counts as no.
  state: ({ service, query }) => service.account.describe(query.fresh === '1'),
  save: async ({ service }, { token }) => {
    // Spaces around a pasted token are dropped, and a token of spaces alone is refused before the
    // saved one is touched.
    if (!token.trim()) throw new Refusal(422, say('The token is empty'));
    await service.account.save(token.trim());
    return {};
  },
  forget: async ({ service, query }) => {
    // Has to be asked for outright: without the flag, false is passed on.
    await service.account.forget(query.also_clear_hf_cli === true);
    return {};
  },
});

const mirror = serve(mirrorRoutes, {
  state: ({ service }) => service.source.describe(),
  choose: ({ service }, choice) => service.source.choose(choice),
  test: ({ service }) => service.source.test(),
});

const transcription = serve(transcriptionRoutes, {
  state: ({ service }) => service.transcriptionServer.describe(),
  // The key is split off and passed by itself, so it isn't among the settings of the server.
  save: ({ service }, { api_key, ...server }) => service.transcriptionServer.save(server, api_key),
  test: ({ service, signal }) => service.transcriptionServer.test(signal),
});

const languageModels = serve(languageRoutes, {
  providers: ({ service }) => service.languageModels.describe(),
  // Both flags are taken out by name, so that the rest holds nothing but settings to save.
  save: async ({ service, params: { id } }, { make_active: _active, activate_if_unset: _unset, ...settings }) => {
    await service.languageModels.save(id, settings);
    return {};
  },
  test: ({ service, params: { id }, signal }) => service.languageModels.test(id, signal),
  connect: ({ service, params: { id }, signal }) => service.languageModels.connect(id, signal),
  models: ({ service, params: { id }, signal }) => service.languageModels.models(id, signal),
  skills: ({ service }) => service.languageModels.skills(),
  changeSkill: ({ service, params: { id } }, change) => service.languageModels.changeSkill(id, change),
});

/**
 * One flat list, so that the four groups can be registered like a single one.
 */
export const outsideSettings = [...account, ...mirror, ...transcription, ...languageModels];
