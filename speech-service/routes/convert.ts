/*
 * Gives a recording or a film another voice and stores the result as a take. The handler bundles
 * the request into a wish, and one of two ways writes the sound to the path in it: a film is
 * revoiced, while a recording is either written down and spoken anew or reshaped directly. Both
 * return the same shape, from which the take and the answer are built. The take is added only once
 * its sound exists, and its files are removed if anything on the way fails.
 */
import { addressOf } from '#shared/wire/request.ts';
import * as audioRoutes from '#shared/wire/routes/audio.ts';
import * as routes from '#shared/wire/routes/convert.ts';
import type { ConversionResult } from '#shared/wire/takes.ts';
import { findFilm, type Film, revoiceFilm } from '../dubbing/revoice-film.ts';
import { canConvert, listening } from '../engines/availability.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { Refusal, notFound } from '../refusal.ts';
import type { Service } from '../service.ts';
import { cloneVoice } from '../studio/clone-voice.ts';
import { examine, type Recording, transcribe } from '../studio/transcribe.ts';
import { commonCode, findLanguage, isAuto } from '../speech/languages.ts';
import { readableSound, tooLong } from '../sound/readable-sound.ts';
import { voiceOfProfile } from '../studio/sample.ts';
import { speak } from '../studio/studio.ts';
import { type Voice, writeVoice } from '../speech/voice.ts';
import { say } from '../texts.ts';

/**
 * Ten minutes, in seconds, for films and for recordings that are reshaped.
 */
const LONGEST_S = 10 * 60;

interface Wish {
  /** The recording. */
  from: string;
  voice: Voice;
  /** The saved voice. */
  speaker: string;
  /** Where the take comes. */
  id: string;
  /**
   * Path of the new sound, named after the id. A film made for the same take lies beside it as an
   * .mp4.
   */
  to: string;
  /**
   * Rules out speaking the words anew, so a conversion engine is needed from the start.
   */
  keepsDelivery: boolean;
  /**
   * Has an effect only where the words are spoken anew.
   */
  keepsLength: boolean;
  /**
   * Undefined when the request leaves the choice open.
   */
  language: string | undefined;
  /** What the voice speaks as a rule. */
  usualLanguage: string;
}

interface Converted {
  /**
   * Length of the new sound, stored as the take's duration.
   */
  seconds: number;
  text?: string;
  language?: string;
  /** The name of the film with its new sound. */
  film?: string;
  notes?: ConversionResult['notes'];
}

/**
 * The length is checked before any work begins.
 */
async function convertFilm({ service, signal, folder }: Call, film: Film, { voice, id, to }: Wish): Promise<Converted> {
  if (film.seconds > LONGEST_S) throw tooLong(LONGEST_S);
  const name = `${id}.mp4`;
  const places = { folder: await folder(), sound: to, film: service.takes.pathOf(name) };
  const { seconds, notes } = await revoiceFilm(service, film, voice, places, signal);
  // With the note "audio_only" no film is named, so the take and the answer offer the sound alone.
  return { seconds, notes, ...(!notes.includes('audio_only') && { film: name }) };
}

/** A rough draft would put wrong words into somebody's mouth. What a take of this service says is known without it. */
async function wordsOf(service: Service, recording: Recording, spoken?: string) {
  const ears = listening(service, spoken && commonCode(spoken));
  if (!ears.rough) return transcribe(service, recording, spoken, ears);
  // Only rough ears are there, so the text comes from examine or not at all. The language stays
  // undefined, and the caller falls back on the one wished for.
  const { text, seconds } = await examine(service, recording);
  return { text, duration_s: seconds, language: undefined };
}

/** Where the words are not understood, or their delivery counts, the recording itself gets the other voice. */
async function convertRecording({ service, signal }: Call, wish: Wish): Promise<Converted> {
  const { voice, speaker, to, usualLanguage, keepsLength, keepsDelivery } = wish;
  // Stays undefined when the delivery is to be kept. That and an empty text both lead past the
  // next block to reshaping.
  const heard = keepsDelivery ? undefined : await wordsOf(service, { path: wish.from, signal }, wish.language);
  if (heard?.text) {
    // A recording of 7.5 seconds asks for 7.5 seconds of speech if the length is to be kept;
    // otherwise the speech takes the time it needs.
    const seconds = keepsLength ? heard.duration_s : undefined;
    const { text } = heard;
    // The language asked for goes before the one that was heard.
    const language = wish.language ?? findLanguage(heard.language)?.name;
    const spoken = await speak(service, { text, language, usualLanguage, speaker, voice, seconds }, to, signal);
    return { ...spoken, text };
  }
  // The handler has checked this already where the delivery counts. Here it catches the recording
  // whose words turned out not to be understood.
  requireConversion({ service });
  const from = await readableSound(wish.from, signal, { longest: LONGEST_S });
  // Refuses what nobody speaks in.
  await cloneVoice(service, { path: from, signal });
  const seconds = (await service.workshop.run('reshape', { from, to, voice }, signal)) ?? 0;
  // The note tells the person why the recording was reshaped though nobody asked to keep its
  // delivery.
  return { seconds, notes: keepsDelivery ? [] : ['not_understood'] };
}

/**
 * Asked early for films and kept delivery, and late when listening has failed, so all of them are
 * refused with the same error code.
 */
function requireConversion({ service }: Pick<Call, 'service'>) {
  if (canConvert(service)) return;
  throw new Refusal(409, {
    error: 'voice_conversion_engine_missing',
    message: say('No engine that can give a recording another voice is ready'),
  });
}

/**
 * Serves for the film, too: both files of a take are fetched through the sound route by their
 * name.
 */
const soundAt = (file: string) => addressOf(audioRoutes.sound, { path: { file } });

export const convert = serve(routes, {
  convert: async (
    call,
    { audio, profile_id, match_duration = false, language, keep_delivery = false, by_workflow },
  ) => {
    const { service, signal } = call;
    const { takes, voices, activity } = service;
    const profile = voices.find(profile_id);
    if (!profile) throw notFound(say('Voice not found'));
    const film = await findFilm(audio.path, signal);
    // Refused before an id is taken, so nothing has to be cleared away.
    if (film || keep_delivery) requireConversion(call);
    // Measures only how long the work took; the date of the take comes from Date.now below.
    const started = performance.now();
    const id = takes.newId();
    const wish = {
      from: audio.path,
      voice: voiceOfProfile(profile),
      speaker: profile.id,
      id,
      to: takes.pathOf(`${id}.wav`),
      keepsDelivery: keep_delivery,
      keepsLength: match_duration,
      language: isAuto(language) ? undefined : language,
      usualLanguage: profile.language,
    };
    try {
      const made = await activity.during('convert', () =>
        film ? convertFilm(call, film, wish) : convertRecording(call, wish),
      );
      // The text is empty for a film or a reshaped recording. The language is the one made, else
      // the one requested, else that of the profile.
      await takes.add({
        id,
        text: made.text ?? '',
        mode: 'convert',
        language: made.language ?? language ?? profile.language,
        instruct: '',
        profile_id,
        seed: null,
        created_at: Date.now() / 1000,
        duration_seconds: made.seconds,
        generation_time: (performance.now() - started) / 1000,
        audio_path: `${id}.wav`,
        starred: false,
        by_workflow,
        design_recipe: null,
        voice: writeVoice(wish.voice),
        source_name: audio.name,
        video_path: made.film,
      });
      service.announce('generation_history');
      return {
        id,
        audio_url: soundAt(`${id}.wav`),
        text: made.text ?? '',
        notes: made.notes,
        video_url: made.film && soundAt(made.film),
      };
    } catch (error) {
      // Takes away whatever was written under this id, such as a sound whose film then failed, and
      // passes the error on.
      await takes.removeFiles(id);
      throw error;
    }
  },
});
