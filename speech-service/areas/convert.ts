/*
 * Says a recording again in the voice of a profile and keeps the result as a take. Usually the
 * words are transcribed and spoken anew; when none are understood, or the delivery is to be kept,
 * the recording itself is reshaped. Both ways write to the same path and give seconds and a
 * language, from which the take is made. It is added and announced only after the sound is done.
 */
import { flag, optional, text, upload } from '../http/fields.ts';
import { formRoute } from '../http/route.ts';
import { Refusal, notFound } from '../refusal.ts';
import { cloneVoice, transcribe } from '../speech/reference.ts';
import { readableSound } from '../speech/readable-sound.ts';
import { voiceOfProfile } from '../speech/sample.ts';
import { SoundFile } from '../speech/sound-file.ts';
import { speak } from '../speech/studio.ts';
import { writeVoice } from '../speech/voice.ts';

const LONGEST_MINUTES = 10;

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
    async ({ service, signal }, { audio, profile_id, match_duration, language, keep_delivery }) => {
      const { takes, voices, activeEngine, workshop } = service;
      const profile = voices.find(profile_id);
      if (!profile) throw notFound('Voice');
      if (!activeEngine.supports_voice_conversion)
        throw new Refusal(409, {
          error: 'voice_conversion_engine_missing',
          message: 'The chosen engine cannot say a recording again',
        });
      // Taken before the transcription, so `generation_time` covers listening as well as speaking.
      const started = performance.now();
      const voice = voiceOfProfile(profile);
      const id = takes.newId();
      const path = takes.pathOf(`${id}.wav`);
      // Keeping the delivery skips the transcription, so `heard` stays undefined and the take is
      // stored with an empty text.
      const heard = keep_delivery ? undefined : await transcribe(service, { path: audio.path, signal });

      /** Where the words are not understood, or their delivery counts, the recording itself gets the other voice. */
      const reshape = async () => {
        const from = await readableSound(audio.path, signal);
        // The limit is 10 * 60 = 600 seconds: exactly 600 still passes, 601 is refused. A length
        // that cannot be read counts as 0 and passes here. Speaking from a transcript has no such
        // limit.
        if (((await SoundFile.open(from, ({ seconds }) => seconds)) ?? 0) > LONGEST_MINUTES * 60)
          throw new Refusal(413, `This recording is longer than ${LONGEST_MINUTES} minutes. Cut it into parts`);
        // Refuses what nobody speaks in.
        await cloneVoice(service, { path: from, signal });
        const seconds = await service.activity.during('convert', () =>
          workshop.run('reshape', { from, to: path, voice }, signal),
        );
        // Nothing was transcribed into a language here, so the wish of the caller counts, and
        // after it the language of the profile.
        return { seconds: seconds ?? 0, language: language ?? profile.language };
      };
      // An empty transcript is falsy and leads to reshaping too. `match_duration` matters only for
      // speaking, where it asks for the length of the original.
      const spoken = heard?.text
        ? await speak(
            service,
            { text: heard.text, language, voice, seconds: match_duration ? heard.duration_s : undefined },
            path,
            signal,
          )
        : await reshape();
      // Comes after the sound, so a failure or refusal above leaves no entry without audio.
      // `audio_path` repeats the file name chosen for `path`.
      await takes.add({
        id,
        text: heard?.text ?? '',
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
      // Told after the take was added, so that those who then load the history find it.
      service.announce('generation_history');
      return { id, audio_url: `/audio/${id}.wav`, text: heard?.text ?? '' };
    },
  ),
];
