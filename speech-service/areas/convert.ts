import { flag, optional, text, upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import { Refusal, notFound } from '../refusal.ts';
import { transcribe } from '../speech/reference.ts';
import { voiceOfProfile } from '../speech/sample.ts';
import { speak } from '../speech/studio.ts';
import { writeVoice } from '../speech/voice.ts';

export const convert = [
  formRoute(
    'POST /convert',
    'Say a recording again in another voice',
    {
      audio: upload,
      profile_id: text,
      match_duration: optional(flag),
      language: optional(text),
      keep_delivery: optional(flag),
    },
    async ({ service, signal }, { audio, profile_id, match_duration, language }) => {
      const { takes, voices, activeEngine } = service;
      const profile = voices.find(profile_id);
      if (!profile) throw notFound('Voice');
      if (!activeEngine.supports_voice_conversion)
        throw new Refusal(409, {
          error: 'voice_conversion_engine_missing',
          message: 'The chosen engine cannot say a recording again',
        });
      const started = performance.now();
      const heard = await transcribe(service, { path: audio.path, signal });
      if (!heard.text)
        throw new Refusal(
          422,
          heard.segments.length > 0
            ? 'The built-in speech service does not understand the words of this recording. It can only say its own takes again'
            : 'Nobody speaks in this recording',
        );
      const voice = voiceOfProfile(profile);
      const id = takes.newId();
      const spoken = await speak(
        service,
        { text: heard.text, language, voice, seconds: match_duration ? heard.duration_s : undefined },
        takes.pathOf(`${id}.wav`),
        signal,
      );
      await takes.add({
        id,
        text: heard.text,
        mode: 'convert',
        language: spoken.language,
        instruct: '',
        profile_id,
        seed: null,
        created_at: Date.now() / 1000,
        duration_seconds: spoken.seconds,
        generation_time: (performance.now() - started) / 1000,
        audio_path: `${id}.wav`,
        starred: false,
        design_recipe: null,
        voice: writeVoice(voice),
      });
      service.announce('generation_history');
      return { id, audio_url: `/audio/${id}.wav`, text: heard.text };
    },
  ),
];
