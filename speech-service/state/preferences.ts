import { join } from 'node:path';
import { JsonFile, recordOf } from './json-file.ts';
import type { MirrorChoice } from '../hub/source.ts';
import type { LanguageModelChoices } from '../outside/language-models.ts';
import type { TierChoices } from '../engines/performance.ts';
import type { ToolChoices } from '../media/tools.ts';
import type { TermsAction } from '../models/terms.ts';

export interface Choices {
  tts_engine?: string;
  /** Every acceptance and withdrawal of a model's terms. */
  terms?: Record<string, TermsAction[]>;
  performance?: TierChoices;
  compute_device?: string;
  cuda_device?: string;
  offload_after_generation?: boolean;
  torch_compile_disabled?: boolean;
  video_export?: { encoder?: 'software' | 'hardware' | undefined; max_resolution?: string | undefined };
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
  hub_mirror?: MirrorChoice;
  hub_access?: string[];
  models_dir?: string;
  voice_previews?: { enabled: boolean; checked_at?: number; last_error?: string | undefined };
  dictation?: { enabled: boolean; model_id: string; mode: 'toggle' | 'hold'; prompt: string };
}

/** `prefs.json`. The application writes keys of its own into it, also while the service runs: they stay. */
export class Preferences {
  readonly #file: JsonFile<Choices>;

  constructor(dataDir: string) {
    this.#file = new JsonFile<Choices>(join(dataDir, 'prefs.json'), {}, recordOf());
  }

  get lastSetAside() {
    return this.#file.lastSetAside;
  }

  get choices(): Readonly<Choices> {
    return this.#file.value;
  }

  /** What the new choices follow from is read only when their turn has come. */
  async change(choices: Choices | ((before: Readonly<Choices>) => Choices)) {
    await this.#file.change(() => {
      const before = this.#file.read();
      return { ...before, ...(typeof choices === 'function' ? choices(before) : choices) };
    });
  }
}
