import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { engineFamilyState, type EngineList } from '#page/lib/engines/engines.ts';
import { namedFile } from '#page/lib/files/named-file.ts';
import { parseLength } from '#page/lib/format/seconds.ts';
import type { DesignRecipe } from '#page/lib/voices/design-draft.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import type { speak } from '#shared/wire/routes/generate.ts';
import { sanitizeInstruct } from '#shared/utils/voice-attributes.ts';
import { effectiveSamplingSteps } from './sampling-steps.ts';

export type InstructVocabulary = 'tags' | 'freeform';

/**
 * One take as it is asked for. The sampling and output fields are named as the clone settings, so that callers can
 * lay their own text and voice over those; whatever else such a record holds is ignored.
 */
export interface GenerateInput {
  text: string;
  seed?: number | undefined;
  language?: string | undefined;
  /** A saved voice; no reference clip goes out with it. */
  profileId?: string | null | undefined;
  refAudio?: Blob | null | undefined;
  refAudioName?: string | undefined;
  /** What the clip says; with a saved voice only a correction of what is stored. */
  refText?: string | undefined;
  instruct?: string | undefined;
  instructVocabulary?: InstructVocabulary | undefined;
  designRecipe?: DesignRecipe | undefined;
  emoVector?: readonly number[] | undefined;
  emoText?: string | undefined;
  emoAlpha?: number | undefined;
  steps: number | null;
  wavBits?: 16 | 24 | 32 | undefined;
  effectPreset?: 'broadcast' | 'raw' | undefined;
  presetVoice?: string | undefined;
  cfg: number;
  speed: number;
  denoise: boolean;
  tShift: number;
  posTemp: number;
  classTemp: number;
  layerPenalty: number;
  postprocess: boolean;
  duration?: string | undefined;
  /** A step of a workflow asks for it, and no person. */
  byWorkflow?: boolean | undefined;
}

/** The style as the engine reads it: word for word, or reduced to the words it knows. */
export function instructField({ instruct, instructVocabulary }: GenerateInput): string {
  if (!instruct) return '';
  return instructVocabulary === 'freeform' ? instruct.trim() : sanitizeInstruct(instruct).instruct;
}

export const activeEngineId = (): string | null | undefined =>
  engineFamilyState(queryClient.getQueryData<EngineList>(queryKeys.engines), 'tts')?.active;

type GenerateForm = AskedOf<typeof speak>['form'];

function voiceFields({ profileId, refAudio, refAudioName, refText }: GenerateInput) {
  if (profileId) return { profile_id: profileId, ref_text: refText?.trim() ? refText : undefined };
  if (!refAudio) return {};
  return { ref_audio: namedFile(refAudio, refAudioName, 'audio.wav'), ref_text: refText ?? '' };
}

function emotionFields({ emoVector, emoText, emoAlpha }: GenerateInput) {
  if (emoVector) return { emo_vector: JSON.stringify(emoVector) };
  return emoText?.trim() ? { emo_text: emoText.trim(), emo_alpha: emoAlpha } : {};
}

export const toGenerateForm = (
  input: GenerateInput,
  engineId: string | null | undefined = activeEngineId(),
): GenerateForm & { num_step: number } => ({
  text: input.text,
  seed: Number.isInteger(input.seed) ? input.seed : undefined,
  language: input.language || undefined,
  num_step: effectiveSamplingSteps(input.steps, engineId),
  wav_bits: `${input.wavBits ?? 16}`,
  effect_preset: input.effectPreset ?? 'broadcast',
  preset_voice: input.presetVoice || undefined,
  guidance_scale: input.cfg,
  speed: input.speed,
  denoise: input.denoise,
  t_shift: input.tShift,
  position_temperature: input.posTemp,
  class_temperature: input.classTemp,
  layer_penalty_factor: input.layerPenalty,
  postprocess_output: input.postprocess,
  duration: parseLength(input.duration ?? '') ?? undefined,
  ...voiceFields(input),
  instruct: instructField(input) || undefined,
  design_recipe: input.designRecipe && JSON.stringify(input.designRecipe),
  ...emotionFields(input),
  by_workflow: input.byWorkflow,
});
