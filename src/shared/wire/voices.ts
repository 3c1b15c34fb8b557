import type { TimeStamp } from './time-stamp.ts';

/** A saved voice. */
export interface VoiceProfile {
  id: string;
  name: string;
  kind: 'clone' | 'design';
  /** A language's name; empty and "Auto" leave it to the engine. */
  language: string;
  ref_text: string | null;
  instruct: string | null;
  seed: number | null;
  /** JSON: the value picked in each category of a designed voice. */
  vd_states: string | null;
  /** JSON: how the designed voice was described. */
  design_recipe: string | null;
  image_url: string | null;
  /** Carries a version that changes with the clip. */
  audio_url: string | null;
  /** A designed voice has none until its sample is first asked for. */
  ref_audio_path: string | null;
  is_locked: boolean | number;
  locked_audio_path: string | null;
  verified_own_voice: boolean | number;
  consent_recorded_at: number;
  /** Counts only with the time of the attestation. */
  consent_basis: ConsentBasis | null;
  consent_attested_at: number | null;
  created_at: TimeStamp | null;
}

/** Whose voice it is, as the user states it. */
export type ConsentBasis = 'own_voice' | 'speaker_permission';

/** Where a saved voice speaks. */
export interface ProfileUsage {
  /** How many takes. */
  synth_total: number;
  /** How many lines of saved dubs. */
  project_total_segments: number;
  projects: { project_id: string; project_name: string; segment_count: number }[];
}

/** The backend's store of samples that play without a voice model. */
export interface VoicePreviewStatus {
  enabled: boolean;
  featured_cached?: number;
  featured_total?: number;
  /** Nothing: never. */
  checked_seconds_ago?: number | null;
  last_error?: string | null;
}
