import { notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import { PRESETS } from '../engines/catalogue.ts';
import { designVoice, restyle } from '../speech/designed-voice.ts';
import { styledVoice } from '../studio/sample.ts';
import type { Profile } from '../studio/voices.ts';
import { say } from '../texts.ts';
import { isSameClient } from './client-id.ts';

/** What clients ask for that were written for another service. Unless a saved voice is called so, any voice will do. */
const ANY_VOICE = new Set(
  'default alloy ash ballad cedar coral echo fable marin nova onyx sage shimmer verse'.split(' '),
);

function findProfile({ voices, preferences }: Service, client: string, asked: string): Profile | undefined {
  if (asked) {
    const wanted = asked.toLowerCase();
    const named = voices.find(asked) ?? voices.list.find(({ name }) => name.toLowerCase() === wanted);
    if (named) return named;
    if (!ANY_VOICE.has(wanted)) throw notFound(say('Voice “{{asked}}” not found', { asked }));
  }
  const own = preferences.choices.client_voices?.find(({ client_id }) => isSameClient(client_id, client));
  return own?.profile_id ? voices.find(own.profile_id) : undefined;
}

/** The voice that a client asks for by id or name, else its own, else the default one, which is always the same. */
export async function voiceForClient(service: Service, client: string, asked = '', instruct = '') {
  const profile = findProfile(service, client, asked.trim());
  if (profile) return { profile, voice: await styledVoice(profile, instruct) };
  const usual = PRESETS[service.activeEngine.default_voice ?? ''] ?? designVoice({}, 0);
  return { profile, voice: await restyle(usual, instruct) };
}
