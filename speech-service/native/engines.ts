import { statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { freemem } from 'node:os';
import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '#node/files/json-file.ts';
import { platformReason } from '#shared/utils/engine-reasons.ts';
import { soundEntries } from '#shared/utils/stored.ts';
import { isSpoken } from '../hearing/detector.ts';
import type { Journal } from '../state/journal.ts';
import { GrowingSound } from './growing-sound.ts';
import { type Hindrance, KeptModel } from './kept-model.ts';
import type { Following, Heard, HiredDiariser, HiredListener, HiredSpeaker, Sound, ToldApart } from './ports.ts';
import type { Weights } from './program.ts';

/** That of all but PocketSphinx comes in a package for each platform, and for some there is none. */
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

/** Of less than that not all is understood even of those who speak clearly. */
const TELLING_S = 2;

/** A loaded model takes more than its files do. */
const MEMORY_PER_BYTE = 1.5;

/** What has a process of its own beside that of the model, so that neither waits for the other. */
const apart = (id: string, work: 'live' | 'books') => `${id} (${work})`;
const allOf = (id: string) => [id, apart(id, 'live'), apart(id, 'books')];

const stampOf = ({ files }: Weights) =>
  Object.values(files)
    .map((path) => {
      const facts = statSync(path, { throwIfNoEntry: false });
      return `${facts?.size} ${facts?.mtimeMs}`;
    })
    .join();

/** The models in use, each in a process of its own. */
export class Engines {
  readonly #program: string;
  readonly #journal: Journal;
  readonly #models = new Map<string, KeptModel>();
  /** The files that each model was loaded from, as they were then. */
  readonly #stamps = new Map<string, string>();
  #sentences = 0;
  /**
   * Those that have understood whoever they followed last. Most people are alone at their computer, so a quit changes
   * nothing.
   */
  readonly #understand: JsonFile<string[]>;
  /** How high the voices of each speak. */
  readonly #pitches = new WeakMap<KeptModel, readonly number[]>();

  constructor(program: string, journal: Journal, dataDir: string) {
    this.#program = program;
    this.#journal = journal;
    this.#understand = new JsonFile(join(dataDir, 'understood.json'), [], soundEntries(v.string()));
  }

  /**
   * Loads the model, unless it is loaded. An aborted `signal` ends whatever the listener was asked. Who is listened to while
   * they speak can't wait for the half minute of a recording that is being heard: `live` has a process of its own, which
   * stays loaded while it `isAwaited`.
   */
  async listener(weights: Weights, signal: AbortSignal, live?: { isAwaited: () => boolean }): Promise<HiredListener> {
    const model = this.#find(live ? { ...weights, id: apart(weights.id, 'live') } : weights);
    const { follows } = await model.load(signal, live?.isAwaited);
    return {
      listen: (sound, { language }) => model.ask({ listen: sound, language }, signal) as Promise<Heard>,
      follow: follows ? () => this.#follow(model, weights.id, signal) : undefined,
    };
  }

  async diariser(weights: Weights, signal: AbortSignal): Promise<HiredDiariser> {
    const model = this.#find(weights);
    await model.load(signal);
    return { tellApart: (extract) => model.ask({ tellApart: extract }, signal) as Promise<ToldApart> };
  }

  /** Of a book many lines wait at a time, and no take waits for them. */
  async speaker(weights: Weights, signal: AbortSignal, { books = false } = {}): Promise<HiredSpeaker> {
    const model = this.#find(books ? { ...weights, id: apart(weights.id, 'books') } : weights);
    await model.load(signal);
    return {
      speak: (utterance) => model.ask({ speak: utterance }, signal) as Promise<Sound>,
      pitches: async () => {
        const known = this.#pitches.get(model) ?? ((await model.ask({ pitches: true }, signal)) as number[]);
        this.#pitches.set(model, known);
        return known;
      },
    };
  }

  /** Why a model can't be used now. */
  whyNot = (weights: Weights): Hindrance | undefined => {
    const { id, engine } = weights;
    if (engine !== 'pocketsphinx' && !hasLibrary) return { kind: 'platform', text: platformReason };
    const stamp = stampOf(weights);
    // Other files may be better than those that failed.
    const tried = allOf(id).filter((one) => this.#stamps.get(one) === stamp);
    return tried.map((one) => this.#models.get(one)?.whyNot).find(Boolean);
  };

  isLoaded = ({ id }: Weights): boolean => this.#models.get(id)?.isLoaded === true;

  /** Gives whether there was any to unload. Who was asking one finds a new process. */
  unload(): boolean {
    const loaded = [...this.#models.values()].filter(({ isLoaded }) => isLoaded);
    for (const model of loaded) model.end();
    return loaded.length > 0;
  }

  /** For a model whose files change or go. */
  forget(id: string) {
    for (const one of allOf(id)) {
      this.#models.get(one)?.end();
      this.#models.delete(one);
    }
  }

  #find(weights: Weights): KeptModel {
    const stamp = stampOf(weights);
    const known = this.#stamps.get(weights.id) === stamp ? this.#models.get(weights.id) : undefined;
    if (known?.isLoaded) return known;
    this.#makeRoom(weights);
    if (!known) this.#models.get(weights.id)?.end();
    this.#stamps.set(weights.id, stamp);
    const model = known ?? new KeptModel(this.#program, weights, this.#journal);
    this.#models.set(weights.id, model);
    return model;
  }

  #makeRoom({ files }: Weights) {
    const sizes = Object.values(files).map((path) => statSync(path, { throwIfNoEntry: false })?.size ?? 0);
    if (freemem() > MEMORY_PER_BYTE * sizes.reduce((sum, size) => sum + size, 0)) return;
    for (const model of this.#models.values()) if (model.isIdle) model.end();
  }

  #follow(model: KeptModel, id: string, signal: AbortSignal): Following {
    const sentence = ++this.#sentences;
    const drop = () => void model.tell({ settle: sentence });
    signal.addEventListener('abort', drop, { once: true });
    let begins: { isKnown: boolean } | undefined = { isKnown: this.#understand.value.includes(id) };
    let sound: GrowingSound | undefined;
    return {
      hear: (more) => {
        const order = { follow: sentence, begins, more };
        begins = undefined;
        (sound ??= new GrowingSound(more.sampleRate)).add(more.samples);
        return model.ask(order, signal) as Promise<string>;
      },
      end: async () => {
        signal.removeEventListener('abort', drop);
        const heard = (await model.ask({ settle: sentence }, signal)) as Heard;
        if (heard.lines.length > 0) this.#trust(id, true);
        else if (sound && sound.seconds >= TELLING_S && isSpoken(sound.read(0), sound.sampleRate))
          this.#trust(id, false);
        return heard;
      },
    };
  }

  #trust(id: string, understands: boolean) {
    const change = (all: string[]) => {
      if (all.includes(id) === understands) return all;
      return understands ? [...all, id] : all.filter((one) => one !== id);
    };
    this.#understand.change(change).catch((error: Error) => {
      this.#journal.write(`Whether ${id} understands who speaks is not kept: ${error.message}`);
    });
  }
}
