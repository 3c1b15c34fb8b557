/*
 * Keeps which voice a client speaks with, as a list in the preferences. Choosing checks the ID and
 * the voice first and then replaces the client's entry or adds one, so a refusal leaves the list
 * as it was.
 */
import { type ClientVoice, LONGEST_CLIENT_ID } from '#shared/wire/client-voices.ts';
import * as routes from '#shared/wire/routes/client-voices.ts';
import { isSameClient } from '../../clients/client-id.ts';
import { serve } from '../../http/serve.ts';
import { notFound, Refusal } from '../../refusal.ts';
import { say } from '../../texts.ts';

export const clientVoices = serve(routes, {
  list: ({ service }) => service.preferences.choices.client_voices ?? [],

  choose: async ({ service }, { client_id: typed, label = null, profile_id = null }) => {
    // Trimmed before the checks, so that length and emptiness are judged on what is kept.
    const client_id = typed.trim();
    if (!client_id || client_id.length > LONGEST_CLIENT_ID)
      throw new Refusal(422, say('The ID of a client has 1 to {{most}} characters', { most: LONGEST_CLIENT_ID }));
    // Trimming has removed breaks and tabs at the ends, so this finds those within: “a”, tab, “b”
    // is refused.
    if (/\p{Cc}/u.test(client_id)) throw new Refusal(422, say('The ID of a client has no line breaks or tabs'));
    if (profile_id && !service.voices.find(profile_id)) throw notFound(say('Voice not found'));
    const chosen: ClientVoice = { client_id, label, profile_id };
    await service.preferences.change(({ client_voices = [] }) => {
      const others = client_voices.filter((one) => !isSameClient(one.client_id, client_id));
      // The first match keeps its place, as no entry before it is filtered out. In A, B, C a new B
      // has place 1 and goes between A and C; an unknown client gives -1 and goes to the end.
      const place = client_voices.findIndex((one) => isSameClient(one.client_id, client_id));
      return { client_voices: others.toSpliced(place < 0 ? others.length : place, 0, chosen) };
    });
    return chosen;
  },

  remove: async ({ service, params: { client } }) => {
    // The ID has to match exactly as it is kept. One that isn't in the list changes nothing and is
    // no error.
    await service.preferences.change(({ client_voices = [] }) => ({
      client_voices: client_voices.filter(({ client_id }) => client_id !== client),
    }));
    return {};
  },
});
