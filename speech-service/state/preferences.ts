import { join } from 'node:path';
import type { CallSettings } from '#shared/wire/calls.ts';
import type { ClientVoice } from '#shared/wire/client-voices.ts';
import type { PauseFill } from '#shared/wire/pause-fill.ts';
import { JsonFile, recordOf } from './json-file.ts';
import { fullPath, portablePath } from './portable-path.ts';
import type { MirrorChoice } from '../hub/source.ts';
import type { LanguageModelChoices } from '../outside/language-models.ts';
import type { TierChoices } from '../engines/performance.ts';
import type { ToolChoices } from '../media/tools.ts';
import type { WordChoices } from '../studio/refine-words.ts';
import type { TelephonyChoices } from '../telephony/setup.ts';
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

/** The same choices, with the path of each models folder written another way. */
function withPaths<T extends Choices>(choices: T, write: (path: string) => string): T {
  const { models_dir, local_models } = choices;
  const written = Object.entries(local_models ?? {}).map(([engine, path]) => [engine, write(path)]);
  return {
    ...choices,
    ...(models_dir && { models_dir: write(models_dir) }),
    ...(local_models && { local_models: Object.fromEntries(written) as Record<string, string> }),
  };
}

/** `prefs.json`. The application writes keys of its own into it, also while the service runs: they stay. */
export class Preferences {
  readonly #dataDir: string;
  readonly #file: JsonFile<Choices>;

  constructor(dataDir: string) {
    this.#dataDir = dataDir;
    this.#file = new JsonFile<Choices>(join(dataDir, 'prefs.json'), {}, recordOf());
    const stored = this.#file.value;
    // Earlier versions stored whole paths.
    if (JSON.stringify(this.#toStored(stored)) !== JSON.stringify(stored)) {
      this.change({}).catch((error: unknown) => console.error('Could not rewrite the paths of models', error));
    }
  }

  #toStored = (choices: Choices) => withPaths(choices, (path) => portablePath(this.#dataDir, this.#toFull(path)));
  #toFull = (path: string) => fullPath(this.#dataDir, path);

  get lastSetAside() {
    return this.#file.lastSetAside;
  }

  get choices(): Readonly<Choices> {
    return withPaths(this.#file.value, this.#toFull);
  }

  /** What the new choices follow from is read only when their turn has come. */
  async change(choices: Choices | ((before: Readonly<Choices>) => Choices)) {
    await this.#file.change(() => {
      const before = withPaths(this.#file.read(), this.#toFull);
      return this.#toStored({ ...before, ...(typeof choices === 'function' ? choices(before) : choices) });
    });
  }
}
