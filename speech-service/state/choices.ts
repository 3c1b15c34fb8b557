import type { CallSettings } from '#shared/wire/calls.ts';
import type { ClientVoice } from '#shared/wire/client-voices.ts';
import type { PauseFill } from '#shared/wire/pause-fill.ts';
import type { PerformanceTier, VideoExportState } from '#shared/wire/performance.ts';
import type { MediaTool } from '#shared/wire/machine.ts';

export interface TermsAction {
  action: 'accepted' | 'withdrawn';
  at: string;
  fingerprint: string;
  app_version: string;
  /** A digest of each field as it was, so that a later change can be named. */
  fields?: Record<string, string>;
}

/** What the user chose; the choice for one family comes before the one for everything. */
export interface TierChoices {
  global: PerformanceTier | 'auto';
  tts?: PerformanceTier;
}

/** Which copy of a program the user wants: the system's, or the one at a path. Without a choice the best there is. */
export type ToolChoices = Partial<Record<MediaTool, 'system' | { path: string }>>;

export interface MirrorChoice {
  mode: 'auto' | 'manual';
  url: string;
}

/** What the user said of one provider. Its key lies with the secrets. */
export interface ProviderSettings {
  base_url?: string | undefined;
  model?: string | undefined;
  account_id?: string | undefined;
  allow_plain_http?: boolean | undefined;
}

export interface SkillSettings {
  enabled?: boolean | undefined;
  /** Another provider than the active one. */
  provider_override?: string | undefined;
}

export interface LanguageModelChoices {
  active?: string;
  /** Kept apart from the choice of a provider, so that it can be switched off and on again. */
  on?: boolean;
  providers?: Record<string, ProviderSettings>;
  skills?: Record<string, SkillSettings>;
}

interface WordChoices {
  smart_cleanup?: boolean;
  self_correction?: boolean;
  preserve_technical?: boolean;
  spoken_punctuation?: boolean;
}

/** What a person has settled about phone calls, but for the token. */
export interface TelephonyChoices {
  enabled: boolean;
  account_sid: string;
  public_base_url: string;
  voice_id: string;
  engine: string;
  greeting: string;
}

/** All that people choose, in the form in which it is stored. */
export interface Choices {
  tts_engine?: string;
  /** Every acceptance and withdrawal of a model's terms. */
  terms?: Record<string, TermsAction[]>;
  performance?: TierChoices;
  compute_device?: string;
  cuda_device?: string;
  offload_after_generation?: boolean;
  torch_compile_disabled?: boolean;
  video_export?: {
    encoder?: VideoExportState['encoder'] | undefined;
    max_resolution?: VideoExportState['max_resolution'] | undefined;
  };
  media_tools?: ToolChoices;
  /** The model of an engine that has several, and the folder of one that the user brought. */
  tts_models?: Record<string, string>;
  local_models?: Record<string, string>;
  /** Engines whose own terms were accepted. */
  engine_terms?: string[];
  gguf_quant?: string | undefined;
  asr_engine?: string;
  asr_model?: string;
  transcription_server?: { base_url: string; model: string };
  language_models?: LanguageModelChoices;
  translator?: string;
  diariser?: string;
  /** Settings that work like variables of the environment. A proxy's password shows as dots, and lies with the secrets. */
  environment?: Record<string, string>;
  hub_mirror?: MirrorChoice;
  hub_access?: string[];
  models_dir?: string;
  voice_previews?: { enabled: boolean; checked_at?: number; last_error?: string | undefined };
  /** The answer to whether usage may be reported. */
  usage_reports?: boolean;
  /** How many takes are kept, 0 for all. */
  history_cap?: number;
  pause_fill?: PauseFill;
  /** What is done to dictated text. */
  dictated_words?: WordChoices;
  telephony?: TelephonyChoices;
  /** The outside clients that speak with a voice of their own. */
  client_voices?: ClientVoice[];
  calls?: Partial<CallSettings>;
  dictation?: { enabled: boolean; model_id: string; mode: 'toggle' | 'hold'; prompt: string };
}
