/*
 * Packs a voice into a bundle to take elsewhere and unpacks such a bundle into a new voice.
 * Packing either takes the voice whole or, with include_reference set to false, without its
 * recording, its transcript and its locked take. In both cases the bundle gets a clip, which is
 * spoken on the spot if there is no recording to give.
 */
import { join } from 'node:path';
import * as routes from '#shared/wire/routes/personas.ts';
import { bytes } from '../http/reply.ts';
import { serve } from '../http/serve.ts';
import { notFound } from '../refusal.ts';
import { speakSample, voiceOfProfile } from '../studio/sample.ts';
import { writeVoice } from '../speech/voice.ts';
import { packVoice, unpackVoice } from '../bundles/voice-bundle.ts';
import { say } from '../texts.ts';

export const personas = serve(routes, {
  pack: async (call) => {
    const { service, params, query, signal } = call;
    const { voices } = service;
    const profile = voices.find(params.id);
    if (!profile) throw notFound(say('Voice not found'));
    // A name that is null stays null, so the bundle can tell that a file does not exist.
    const pathOf = (name: string | null) => name && voices.pathOf(name);
    const [recording, locked, image] = [profile.ref_audio_path, profile.locked_audio_path, profile.image_path].map(
      pathOf,
    );
    const whole = query.include_reference ?? true;
    // Falls back to a fresh sample in two cases: the recording is held back, or the voice has
    // none. In both, clip differs from recording, and that is what makes the next step speak.
    const clip = (whole && recording) || join(await call.folder(), 'sample.wav');
    // Who keeps the recording back shares a sentence in the voice in its place.
    if (clip !== recording) await speakSample(service, { ...profile, ref_text: null }, clip, signal);
    // Without the recording, the voice data is replaced by what voiceOfProfile gives, and the
    // locked take is left out, so neither travels along unnoticed.
    const bundle = whole
      ? await packVoice(profile, { clip, locked, image }, signal)
      : await packVoice(
          { ...profile, ref_text: null, voice: writeVoice(voiceOfProfile(profile)) },
          { clip, image },
          signal,
        );
    return bytes(bundle, 'application/octet-stream');
  },

  unpack: async (call, { file }) => {
    const { voices } = call.service;
    // The bundle is read in full before anything is added, so one that cannot be unpacked leaves
    // no voice behind.
    const profile = await voices.add(await unpackVoice(call.service, file, await call.folder(), call.signal));
    call.service.announce('profiles');
    return { id: profile.id, name: profile.name, verified_own_voice: profile.verified_own_voice };
  },
});
