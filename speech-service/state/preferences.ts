import { join } from 'node:path';
import { isRecord, JsonFile } from './json-file.ts';
import type { TierChoices } from '../engines/performance.ts';
import type { TermsAction } from './terms.ts';

export interface Choices {
  tts_engine?: string;
  /** Every acceptance and withdrawal of a model's terms. */
  terms?: Record<string, TermsAction[]>;
  performance?: TierChoices;
  dictation?: { enabled: boolean; model_id: string; mode: 'toggle' | 'hold'; prompt: string };
}

/** `prefs.json`. The application writes keys of its own into it, also while the service runs: they stay. */
export class Preferences {
  readonly #file: JsonFile<Choices>;

  constructor(dataDir: string) {
    this.#file = new JsonFile<Choices>(
      join(dataDir, 'prefs.json'),
      {},
      isRecord as (value: unknown) => value is Choices,
    );
  }

  get choices(): Readonly<Choices> {
    return this.#file.value;
  }

  async change(choices: Choices) {
    await this.#file.change(() => ({ ...this.#file.read(), ...choices }));
  }
}
