import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { engineFamilyState, type EngineList } from '#page/lib/engines/engines.ts';
import { parseLength } from '#page/lib/format/seconds.ts';
import type { DesignRecipe } from '#page/lib/voices/design-draft.ts';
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
}

/** The style as the engine reads it: word for word, or reduced to the words it knows. */
export function instructField({ instruct, instructVocabulary }: GenerateInput): string {
  if (!instruct) return '';
  return instructVocabulary === 'freeform' ? instruct.trim() : sanitizeInstruct(instruct).instruct;
}

export const activeEngineId = (): string | null | undefined =>
  engineFamilyState(queryClient.getQueryData<EngineList>(queryKeys.engines), 'tts')?.active;

function appendVoice(form: FormData, { profileId, refAudio, refAudioName, refText }: GenerateInput): void {
  if (profileId) {
    form.append('profile_id', profileId);
    if (refText?.trim()) form.append('ref_text', refText);
  } else if (refAudio) {
    const ownName = refAudio instanceof File ? refAudio.name : '';
    form.append('ref_audio', refAudio, refAudioName || ownName || 'audio.wav');
    form.append('ref_text', refText ?? '');
  }
}

function appendEmotion(form: FormData, { emoVector, emoText, emoAlpha }: GenerateInput): void {
  if (emoVector) form.append('emo_vector', JSON.stringify(emoVector));
  else if (emoText?.trim()) {
    form.append('emo_text', emoText.trim());
    if (emoAlpha !== undefined) form.append('emo_alpha', String(emoAlpha));
  }
}

export function toGenerateForm(input: GenerateInput, engineId: string | null | undefined = activeEngineId()): FormData {
  const form = new FormData();
  const add = (name: string, value: string | number | boolean) => form.append(name, String(value));
  const duration = parseLength(input.duration ?? '');
  const instruct = instructField(input);

  add('text', input.text);
  if (Number.isInteger(input.seed)) add('seed', input.seed!);
  if (input.language) add('language', input.language);
  add('num_step', effectiveSamplingSteps(input.steps, engineId));
  add('wav_bits', input.wavBits ?? 16);
  add('effect_preset', input.effectPreset ?? 'broadcast');
  if (input.presetVoice) add('preset_voice', input.presetVoice);
  add('guidance_scale', input.cfg);
  add('speed', input.speed);
  add('denoise', input.denoise);
  add('t_shift', input.tShift);
  add('position_temperature', input.posTemp);
  add('class_temperature', input.classTemp);
  add('layer_penalty_factor', input.layerPenalty);
  add('postprocess_output', input.postprocess);
  if (duration !== null) add('duration', duration);
  appendVoice(form, input);
  if (instruct) add('instruct', instruct);
  if (input.designRecipe) add('design_recipe', JSON.stringify(input.designRecipe));
  appendEmotion(form, input);
  return form;
}
