import { statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { freemem } from 'node:os';
import { platformReason } from '#shared/utils/engine-reasons.ts';
import type { Journal } from '../state/journal.ts';
import { KeptModel } from './kept-model.ts';
import type { Following, Heard, HiredListener } from './ports.ts';
import type { Weights } from './program.ts';

/** That of Whisper and Parakeet comes in a package for each platform, and for some there is none. */
const hasLibrary = findsPackage(
  `sherpa-onnx-${process.platform === 'win32' ? 'win' : process.platform}-${process.arch}`,
);

function findsPackage(name: string) {
  try {
    createRequire(import.meta.url).resolve(`${name}/package.json`);
    return true;
  } catch {
    return false;
  }
}

/** A loaded model takes more than its files do. */
const MEMORY_PER_BYTE = 1.5;

/** The models in use, each in a process of its own. */
export class Engines {
  readonly #program: string;
  readonly #journal: Journal;
  readonly #models = new Map<string, KeptModel>();
  #sentences = 0;

  constructor(program: string, journal: Journal) {
    this.#program = program;
    this.#journal = journal;
  }

  /** Loads the model, unless it is loaded. An aborted `signal` ends whatever the listener was asked. */
  async listener(weights: Weights, signal: AbortSignal): Promise<HiredListener> {
    const model = this.#find(weights);
    const { follows } = await model.load(signal);
    return {
      listen: (sound, { language }) => model.ask({ listen: sound, language }, signal) as Promise<Heard>,
      follow: follows ? () => this.#follow(model, signal) : undefined,
    };
  }

  /** Why a model can't be used now. */
  whyNot = ({ id, engine }: Weights): string | undefined =>
    engine !== 'pocketsphinx' && !hasLibrary ? platformReason : this.#models.get(id)?.whyNot;

  isLoaded = ({ id }: Weights): boolean => this.#models.get(id)?.isLoaded === true;

  /** Gives whether there was any to unload. Who was asking one finds a new process. */
  unload(): boolean {
    const loaded = [...this.#models.values()].filter(({ isLoaded }) => isLoaded);
    for (const model of loaded) model.end();
    return loaded.length > 0;
  }

  /** For a model whose files change or go. */
  forget(id: string) {
    this.#models.get(id)?.end();
    this.#models.delete(id);
  }

  #find(weights: Weights): KeptModel {
    const known = this.#models.get(weights.id);
    if (known?.isLoaded) return known;
    this.#makeRoom(weights);
    const model = known ?? new KeptModel(this.#program, weights, this.#journal);
    this.#models.set(weights.id, model);
    return model;
  }

  #makeRoom({ files }: Weights) {
    const sizes = Object.values(files).map((path) => statSync(path, { throwIfNoEntry: false })?.size ?? 0);
    if (freemem() > MEMORY_PER_BYTE * sizes.reduce((sum, size) => sum + size, 0)) return;
    for (const model of this.#models.values()) if (model.isIdle) model.end();
  }

  #follow(model: KeptModel, signal: AbortSignal): Following {
    const sentence = ++this.#sentences;
    const drop = () => void model.tell({ settle: sentence });
    signal.addEventListener('abort', drop, { once: true });
    let begins = true;
    return {
      hear(more) {
        const order = { follow: sentence, begins, more };
        begins = false;
        return model.ask(order, signal) as Promise<string>;
      },
      end() {
        signal.removeEventListener('abort', drop);
        return model.ask({ settle: sentence }, signal) as Promise<Heard>;
      },
    };
  }
}
