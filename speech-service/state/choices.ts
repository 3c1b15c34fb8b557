import * as v from 'valibot';
import { growing, ifSound, soundEntries, soundValues, sparse, usually } from '#shared/utils/stored.ts';
import { asText, number } from '#shared/wire/fields.ts';
import { PAUSE_FILLS } from '#shared/wire/pause-fill.ts';
import { performanceTiers, videoResolutions } from '#shared/wire/performance.ts';

const termsAction = growing({
  action: v.picklist(['accepted', 'withdrawn']),
  at: v.string(),
  fingerprint: v.string(),
  app_version: v.string(),
  /** A digest of each field as it was, so that a later change can be named. */
  fields: ifSound(soundValues(v.string())),
});
export type TermsAction = v.InferOutput<typeof termsAction>;

/** What the user chose; the choice for one family comes before the one for everything. */
const tierChoices = growing({
  global: usually(v.picklist([...performanceTiers, 'auto']), 'auto'),
  tts: ifSound(v.picklist(performanceTiers)),
});
export type TierChoices = v.InferOutput<typeof tierChoices>;

/** Which copy of a program the user wants: the system's, or the one at a path. Without a choice the best there is. */
const toolChoice = v.union([v.literal('system'), growing({ path: v.string() })]);
const toolChoices = sparse({ ffmpeg: toolChoice, ffprobe: toolChoice });
export type ToolChoices = v.InferOutput<typeof toolChoices>;

const mirrorChoice = growing({ mode: v.picklist(['auto', 'manual']), url: v.string() });
export type MirrorChoice = v.InferOutput<typeof mirrorChoice>;

/** What the user said of one provider. Its key lies with the secrets. */
const providerSettings = sparse({
  base_url: v.string(),
  model: v.string(),
  account_id: v.string(),
  allow_plain_http: v.boolean(),
});
export type ProviderSettings = v.InferOutput<typeof providerSettings>;

const skillSettings = sparse({
  enabled: v.boolean(),
  /** Another provider than the active one. */
  provider_override: v.string(),
});
export type SkillSettings = v.InferOutput<typeof skillSettings>;

const languageModelChoices = sparse({
  active: v.string(),
  /** Kept apart from the choice of a provider, so that it can be switched off and on again. */
  on: v.boolean(),
  providers: soundValues(providerSettings),
  skills: soundValues(skillSettings),
});
export type LanguageModelChoices = v.InferOutput<typeof languageModelChoices>;

/** What a person has settled about phone calls, but for the token. */
const telephonyChoices = {
  enabled: v.boolean(),
  account_sid: v.string(),
  public_base_url: v.string(),
  voice_id: v.string(),
  engine: v.string(),
  greeting: v.string(),
};
export type TelephonyChoices = v.InferOutput<v.ObjectSchema<typeof telephonyChoices, undefined>>;

/** All that people choose, in the form in which it is stored. A value that doesn't fit counts as not chosen. */
export const choices = sparse({
  /** In which the page asked last, by its code. */
  language: v.string(),
  tts_engine: v.string(),
  /** Every acceptance and withdrawal of a model's terms. */
  terms: soundValues(soundEntries(termsAction)),
  performance: tierChoices,
  compute_device: v.string(),
  cuda_device: v.string(),
  offload_after_generation: v.boolean(),
  torch_compile_disabled: v.boolean(),
  video_export: sparse({
    encoder: v.picklist(['software', 'hardware']),
    max_resolution: v.picklist(videoResolutions),
  }),
  media_tools: toolChoices,
  /** The folder of a model that the user brought, by engine. */
  local_models: soundValues(v.string()),
  /** Engines whose own terms were accepted. */
  engine_terms: soundEntries(v.string()),
  asr_engine: v.string(),
  asr_model: v.string(),
  transcription_server: growing({ base_url: v.string(), model: usually(v.string(), '') }),
  language_models: languageModelChoices,
  translator: v.string(),
  diariser: v.string(),
  /** Settings that work like variables of the environment. A proxy's password shows as dots, and lies with the secrets. */
  environment: soundValues(asText),
  hub_mirror: mirrorChoice,
  models_dir: v.string(),
  voice_previews: sparse({ enabled: v.boolean(), checked_at: v.number(), last_error: v.string() }),
  /** The answer to whether usage may be reported. */
  usage_reports: v.boolean(),
  /** How many takes are kept, 0 for all. */
  history_cap: number,
  pause_fill: v.picklist(PAUSE_FILLS),
  /** What is done to dictated text. */
  dictated_words: sparse({
    smart_cleanup: v.boolean(),
    self_correction: v.boolean(),
    preserve_technical: v.boolean(),
    spoken_punctuation: v.boolean(),
  }),
  telephony: sparse(telephonyChoices),
  /** The outside clients that speak with a voice of their own. */
  client_voices: soundEntries(
    growing({
      client_id: v.string(),
      label: v.nullish(v.string(), null),
      profile_id: v.nullish(v.string(), null),
    }),
  ),
  calls: sparse({
    disclosure_template: v.string(),
    user_name: v.string(),
    inbound_mode: v.picklist(['greeting', 'agent']),
    inbound_brief: v.string(),
    allow_remote_control: v.boolean(),
    from_number: v.string(),
  }),
  dictation: sparse({
    enabled: v.boolean(),
    model_id: v.string(),
    mode: v.picklist(['toggle', 'hold']),
    prompt: v.string(),
  }),
});
export type Choices = v.InferOutput<typeof choices>;
