import { DEFAULT_CLONE_SETTINGS, type CloneSettings } from '#page/lib/clone-settings.ts';
import { isPresetOnly, presetVoiceOf } from '#page/lib/engines/engines.ts';
import { lengthFor } from '#page/lib/takes/take-length.ts';
import type { DesignRecipe } from '#page/lib/voices/design-draft.ts';
import type { ReferenceClipState } from '#page/lib/voices/reference-clip.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';
import { expressionCaps } from './expression-caps.ts';
import type { GenerateInput } from './generate-form.ts';
import type { TakeSpeaker } from './latest-output.ts';

/** A take in a described voice. What isn't given comes from the clone settings. */
export interface DesignTakeRequest {
  text: string;
  instruct?: string | undefined;
  recipe?: DesignRecipe | undefined;
  seed?: number | undefined;
  /** The saved voice that this description belongs to. */
  profileId?: string | null | undefined;
  language?: string | undefined;
  /** Nobody asked for it: it greets whoever enters the studio for the first time. */
  greeting?: boolean | undefined;
}

/** Everything that decides a take, as it stood when the take was started. */
export interface TakeSituation {
  request?: DesignTakeRequest | undefined;
  settings: CloneSettings;
  reference: ReferenceClipState;
  engine: EngineBackend | undefined;
  profiles: readonly VoiceProfile[] | undefined;
}

/** A typed transcript counts with a saved voice only when it corrects the stored one. */
export const manualProfileTranscript = (typed: string, stored: string | null | undefined): string | undefined =>
  typed.trim() && typed !== (stored ?? '') ? typed : undefined;

const directionOf = ({ request, settings, engine }: TakeSituation) =>
  !request && expressionCaps(engine).emotion === 'direction' ? settings.direction.trim() : '';

function styleOf({ request, settings, engine }: TakeSituation): string {
  if (request?.instruct !== undefined) return request.instruct;
  return isPresetOnly(engine) && engine?.supports_voice_design === false ? '' : settings.instruct;
}

/** Style and direction as one instruction, before it is reduced to what the engine understands. */
export const writtenInstruct = (situation: TakeSituation): string =>
  [styleOf(situation).trim(), directionOf(situation)].filter(Boolean).join(', ');

type Voice = Pick<GenerateInput, 'profileId' | 'refAudio' | 'refText' | 'seed' | 'designRecipe'>;

function voiceOf({ request, settings, reference, engine, profiles }: TakeSituation): Voice {
  if (request) {
    const { profileId, seed, recipe } = request;
    return { profileId: profileId ?? null, seed, designRecipe: recipe };
  }
  if (isPresetOnly(engine)) return {};
  const { selectedProfileId: profileId, refText } = settings;
  if (!profileId) return { refAudio: reference.file, refText };
  const stored = profiles?.find(({ id }) => id === profileId)?.ref_text;
  return { profileId, refText: manualProfileTranscript(refText, stored) };
}

export function speakerOf(situation: TakeSituation): TakeSpeaker {
  const { request, settings, engine } = situation;
  const { profileId } = voiceOf(situation);
  if (request) return { kind: 'design', profileId, greeting: request.greeting };
  return {
    kind: 'clone',
    profileId,
    builtIn: isPresetOnly(engine) ? presetVoiceOf(engine, settings.presetVoice) : undefined,
  };
}

type Emotion = Pick<GenerateInput, 'emoVector' | 'emoText' | 'emoAlpha'>;

function emotionOf({ request, settings, engine }: TakeSituation): Emotion {
  const { emotionMode, emotionVector, emotionText, emotionAlpha } = settings;
  if (request || !engine?.supports_emotion) return {};
  if (emotionMode === 'vector') return { emoVector: [...emotionVector] };
  const emoText = emotionMode === 'text' ? emotionText.trim() : '';
  return emoText ? { emoText, emoAlpha: emotionAlpha } : {};
}

/** The request for a take whose instruction has been put into the engine's words. */
export function composeTake(situation: TakeSituation, instruct: string): GenerateInput {
  const { request, settings, engine } = situation;
  const text = request?.text ?? settings.text;
  return {
    text,
    language: request?.language ?? settings.language,
    ...voiceOf(situation),
    instruct,
    // What the engine doesn't know has been taken out already.
    instructVocabulary: 'freeform',
    ...emotionOf(situation),
    steps: settings.steps,
    presetVoice: engine?.preset_voices?.includes(settings.presetVoice) ? settings.presetVoice : undefined,
    wavBits: settings.wavBits,
    effectPreset: settings.effectPreset,
    cfg: settings.cfg,
    speed: settings.speed,
    denoise: settings.denoise,
    tShift: settings.tShift,
    posTemp: settings.posTemp,
    classTemp: settings.classTemp,
    layerPenalty: settings.layerPenalty,
    postprocess: settings.postprocess,
    duration: lengthFor(settings, text),
  };
}

/** The settings to remember with a cloned take: as they were, but only what reached the engine. */
export function settingsOfTake(situation: TakeSituation, input: GenerateInput, steps: number): CloneSettings {
  const { emotionMode, emotionText, emotionAlpha, emotionVector } = DEFAULT_CLONE_SETTINGS;
  const unfelt = !input.emoVector && !input.emoText;
  return {
    ...situation.settings,
    steps,
    duration: input.duration ?? '',
    direction: directionOf(situation),
    ...(unfelt && { emotionMode, emotionText, emotionAlpha, emotionVector }),
  };
}
