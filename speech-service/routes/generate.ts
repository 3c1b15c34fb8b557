/*
 * Speaks a text with a chosen voice and answers with the sound. A request first settles its
 * profile, seed, voice and moods, then gathers them with the limited settings into one wish. That
 * wish is either spoken into a passing file or made into a take that is kept, with its facts in
 * the headers. The seed is always among the headers, since it may have been drawn by chance.
 */
import { randomInt } from 'node:crypto';
import { join } from 'node:path';
import { TAKE_HEADERS } from '#shared/wire/answer-headers.ts';
import type { SentFile } from '#shared/wire/fields.ts';
import * as routes from '#shared/wire/routes/generate.ts';
import { clamp } from '#shared/utils/clamp.ts';
import { file } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { hasMoods, PRESETS } from '../engines/catalogue.ts';
import { describeTiers } from '../engines/performance.ts';
import { Refusal, notFound } from '../refusal.ts';
import { weightsOf } from '../speech/delivery.ts';
import { describedVoice, restyle } from '../speech/designed-voice.ts';
import { cloneVoice } from '../studio/clone-voice.ts';
import { canListen } from '../studio/listener.ts';
import { styledVoice, voiceOfProfile } from '../studio/sample.ts';
import { withTranscript } from '../studio/clip-pace.ts';
import { clipIn } from '../studio/line-speaker.ts';
import { makeTake } from '../studio/make-take.ts';
import { speak, type Wish } from '../studio/studio.ts';
import { USUAL_CRAFT } from '../speech/refinement.ts';
import type { Voice } from '../speech/voice.ts';
import type { Bits } from '../sound/wav.ts';
import { say } from '../texts.ts';

/**
 * The usual value steps in only when nothing was sent; a sent 0 is kept and then limited. For
 * steps, 200 becomes 128 and 0 becomes 1.
 */
const within = (value: number | undefined, low: number, high: number, usual: number) =>
  clamp(value ?? usual, low, high);

export const generate = serve(routes, {
  speak: async (call, wish) => {
    const { service, signal } = call;
    const { activeEngine: engine, conditions, takes } = service;
    // Taken before the voice is prepared, so the start handed to makeTake includes the time for
    // learning a voice.
    const began = performance.now();
    const profile = wish.profile_id ? service.voices.find(wish.profile_id) : undefined;
    // An id that matches nothing is refused, while an empty one means speaking without a profile.
    if (wish.profile_id && !profile) throw notFound(say('Voice not found'));
    // The wish comes first, then the seed of a locked profile, then chance, from 0 to
    // 2,147,483,647. A seed of 0 is a real choice and is not replaced.
    const seed = wish.seed ?? (profile?.is_locked ? profile.seed : null) ?? randomInt(2 ** 31);
    const instruct = wish.instruct ?? '';
    const voice = await chooseVoice(call, { ...wish, seed, instruct });
    // Only an engine that takes free directions lets them colour the mood. For others they still
    // reach chooseVoice, but not the moods.
    const directions = engine.instruct_vocabulary === 'freeform' ? instruct : '';
    // The first source that applies wins: an explicit list of weights, then a named emotion if the
    // engine has moods, then the emotion text or the directions. The strength emo_alpha counts
    // only for the last of these.
    const moods =
      readWeights(wish.emo_vector) ??
      (wish.emotion && hasMoods(engine)
        ? await weightsOf(wish.emotion)
        : await weightsOf(wish.emo_text || directions, wish.emo_alpha ?? 1));

    // What the wish leaves open follows the choice between speed and quality.
    const tier = describeTiers(service).targets?.tts ?? {};
    // An uploaded clip is passed on only without a profile, so the two cannot compete. For steps
    // and polish the order is wish, tier, usual value. A duration of 0 or less leaves the length
    // open, and 5000 is cut to 3600. Mastering is left out for the preset "raw" alone.
    const said: Wish = {
      text: wish.text,
      language: wish.language,
      usualLanguage: profile?.language,
      voice,
      clip: wish.ref_audio && !profile ? clipIn(wish.ref_audio.path) : undefined,
      speed: clamp(wish.speed ?? 1, 0.25, 4),
      moods,
      bits: Number(wish.wav_bits ?? 16) as Bits,
      mastered: wish.effect_preset !== 'raw',
      craft: {
        seed,
        steps: within(wish.num_step, 1, 128, tier.steps ?? USUAL_CRAFT.steps),
        guidance: within(wish.guidance_scale, 0, 6, USUAL_CRAFT.guidance),
        timing: within(wish.t_shift, 0, 1, USUAL_CRAFT.timing),
        order: within(wish.position_temperature, 0, 10, USUAL_CRAFT.order),
        variation: within(wish.class_temperature, 0, 2, USUAL_CRAFT.variation),
        balance: within(wish.layer_penalty_factor, 0, 10, USUAL_CRAFT.balance),
        denoise: wish.denoise ?? USUAL_CRAFT.denoise,
        polish: wish.postprocess_output ?? tier.postprocess ?? USUAL_CRAFT.polish,
      },
      seconds: wish.duration && wish.duration > 0 ? Math.min(wish.duration, 3600) : undefined,
    };
    // Only an explicit false skips keeping; a missing value makes a take. The sound then lives in
    // the folder of this call and has no take id to send along.
    if (wish.kept === false) {
      const path = join(await call.folder(), 'speech.wav');
      await speak(service, { ...said, speaker: profile?.id }, path, signal);
      return file(path, 'audio/wav', { [TAKE_HEADERS.seed]: String(seed) });
    }
    // The mode depends on whether a design recipe was sent, not on the kind of the profile.
    const about = {
      began,
      mode: wish.design_recipe ? 'design' : 'clone',
      instruct,
      profile_id: profile?.id ?? null,
      seed,
      design_recipe: wish.design_recipe ?? null,
      by_workflow: wish.by_workflow,
    } as const;
    const { id, audio_path, duration_seconds, generation_time } = await makeTake(service, said, about, signal);

    // Read after makeTake has finished, so the headers show how things stand once the sound is
    // made.
    const { routing, droppedText } = conditions;
    // Header values have to be strings, hence the fixed three decimals: 2.5 becomes "2.500". The
    // reason for the routing and the dropped text appear only when there is something to tell.
    return file(takes.pathOf(audio_path), 'audio/wav', {
      [TAKE_HEADERS.id]: id,
      [TAKE_HEADERS.file]: audio_path,
      [TAKE_HEADERS.seconds]: duration_seconds.toFixed(3),
      [TAKE_HEADERS.secondsToMake]: generation_time.toFixed(3),
      [TAKE_HEADERS.seed]: String(seed),
      [TAKE_HEADERS.routing]: routing?.status ?? engine.routing_status,
      ...(routing?.reason && { [TAKE_HEADERS.routingReason]: routing.reason }),
      ...(droppedText.length > 0 && {
        [TAKE_HEADERS.droppedPieces]: String(droppedText.length),
        [TAKE_HEADERS.droppedText]: droppedText.join(' '),
      }),
    });
  },

  budget: () => ({
    modelLoad: 1200,
    queueWait: 1800,
    executionBase: 900,
    progressExtensionCap: 1800,
  }),
});

/**
 * The instruction and the seed are required because speak has already filled them in; the
 * described voice needs both.
 */
interface VoiceWish {
  profile_id?: string | undefined;
  ref_audio?: SentFile | undefined;
  ref_text?: string | undefined;
  language?: string | undefined;
  preset_voice?: string | undefined;
  instruct: string;
  seed: number;
  design_recipe?: string | undefined;
}

/**
 * A saved profile goes before an uploaded clip, a clip before a preset, and a voice made from the
 * description comes last. Each step returns, so later sources are not looked at.
 */
async function chooseVoice(call: Call, wish: VoiceWish): Promise<Voice> {
  const { service, signal } = call;
  const { activeEngine: engine, voices } = service;
  const saved = wish.profile_id ? voices.find(wish.profile_id) : undefined;
  // A transcript of blanks only is ignored, and the saved profile is used as it is.
  const profile = saved && wish.ref_text?.trim() ? await withTranscript(call, saved, wish.ref_text) : saved;
  // The workspace of designs sends the description that the saved voice came from.
  const asSaved = profile?.kind === 'design' && wish.design_recipe;
  // The description is already in such a saved voice, so it is not applied a second time. Any
  // other profile is styled by the instruction.
  if (profile) return asSaved ? voiceOfProfile(profile) : styledVoice(profile, wish.instruct);
  if (wish.ref_audio) {
    // Both refusals come before the learning starts. A clip without words needs a model that can
    // listen; a sent transcript makes that model unnecessary.
    if (!engine.supports_cloning) throw new Refusal(422, say('This engine speaks with its own voices only'));
    if (!wish.ref_text?.trim() && !canListen(service))
      throw new Refusal(409, say('Automatic reference transcription needs an installed speech-to-text model'), {
        docs_topic: 'REFERENCE_STT_MISSING',
      });
    const transcript = { words: wish.ref_text, usualLanguage: wish.language };
    return restyle(await cloneVoice(service, { path: wish.ref_audio.path, signal }, transcript), wish.instruct);
  }
  // A name that is not among the presets finds nothing, and the voice is then made from the
  // instruction and the seed.
  const preset = PRESETS[wish.preset_voice || engine.default_voice || ''];
  return preset ?? describedVoice(wish.instruct, wish.seed);
}

/**
 * Nothing sent gives undefined, which lets the caller turn to the next source of moods. A list
 * that was sent but is malformed is refused, not passed over.
 */
function readWeights(list: string | undefined) {
  if (!list) return undefined;
  let weights: unknown;
  try {
    weights = JSON.parse(list);
  } catch {
    // Text that is no JSON ends in the same check, and so in the same refusal, as JSON of the
    // wrong shape.
    weights = undefined;
  }
  // "[0,0,0,0,0,0,0,1]" passes; seven numbers, or a number written as a string, do not.
  if (!Array.isArray(weights) || weights.length !== 8 || !weights.every((weight) => typeof weight === 'number'))
    throw new Refusal(422, say('emo_vector must be a list of eight numbers'));
  return weights as number[];
}
