import { join } from 'node:path';
import { isRecord, JsonFile } from './json-file.ts';

/** `prefs.json`. The application writes some keys of its own into it, so unknown ones stay. */
export interface Preferences {
  tts_engine?: string;
  asr_engine?: string;
  /** Models whose terms were accepted, with the version of the terms. */
  accepted_terms?: Record<string, string>;
  dictation?: { enabled: boolean; model_id: string; mode: 'toggle' | 'hold'; prompt: string };
  analytics?: { opted_in: boolean; prompted: boolean };
  [key: string]: unknown;
}

export const openPreferences = (dataDir: string) =>
  new JsonFile<Preferences>(join(dataDir, 'prefs.json'), {}, isRecord as (value: unknown) => value is Preferences);
