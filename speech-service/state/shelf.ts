/*
 * Keeps two lists on disk, of installed models and of installed engines, and runs the downloads
 * that add to them. A download here is a timer that counts bytes up at a rate taken from the
 * conditions; nothing is fetched. Its job object is changed in place at each tick, so whoever
 * holds it sees the progress. Only a full count writes the id to its list, and the callback for
 * changes is called after a download has ended or a model was removed.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Conditions } from '../control/conditions.ts';
import { type Engine, type Model, MODELS } from '../engines/catalogue.ts';
import { isList, JsonFile } from './json-file.ts';

export interface InstallJob {
  repo_id: string;
  state: 'queued' | 'downloading' | 'cancelling' | 'done' | 'failed' | 'cancelled';
  total_bytes: number;
  bytes_done: number;
  rate?: number;
  eta_seconds?: number;
  error?: string;
  docs_topic?: string;
  retry_after_seconds?: number;
  failed_at?: number;
}

const TICK_MS = 100;
/** An ended download stays listed so long that every reader sees its end. */
const LISTED_MS = 10_000;
const FAILURE_LISTED_MS = 600_000;

/**
 * A job being cancelled still counts as running, so installing the same id again does nothing
 * until the next tick has ended it.
 */
export const isRunning = ({ state }: InstallJob) => ['queued', 'downloading', 'cancelling'].includes(state);

/** The models on disk, and the downloads that bring them there. */
export class Shelf {
  readonly #models: JsonFile<string[]>;
  readonly #engines: JsonFile<string[]>;
  readonly #conditions: Conditions;
  readonly #changed: () => void;
  readonly #jobs = new Map<string, InstallJob>();

  constructor(dataDir: string, modelsDir: string, conditions: Conditions, changed: () => void) {
    for (const folder of [modelsDir, join(dataDir, 'engines')]) mkdirSync(folder, { recursive: true });
    // These stand in only while there is no readable list on disk. The first change writes them
    // out with the rest, so an included model that is removed stays removed.
    const included = MODELS.filter((model) => model.included).map(({ repo_id }) => repo_id);
    this.#models = new JsonFile<string[]>(join(modelsDir, 'installed.json'), included, isList);
    this.#engines = new JsonFile<string[]>(join(dataDir, 'engines', 'installed.json'), [], isList);
    this.#conditions = conditions;
    this.#changed = changed;
  }

  has = (repoId: string) => this.#models.value.includes(repoId);

  /** An engine that comes as a package of its own works only once that is installed. */
  isAvailable = ({ id, sidecar }: Engine) => !sidecar || this.#engines.value.includes(id);

  get jobs(): InstallJob[] {
    return [...this.#jobs.values()];
  }

  job = (id: string) => this.#jobs.get(id);

  install({ repo_id, size_gb }: Model) {
    this.#start(repo_id, size_gb * 2 ** 30, this.#models);
  }

  installEngine({ id }: Engine) {
    this.#start(id, 60 * 2 ** 20, this.#engines);
  }

  /**
   * Only marks the job; the next tick of its timer ends it.
   */
  cancel(id: string) {
    const job = this.#jobs.get(id);
    if (job && isRunning(job)) job.state = 'cancelling';
  }

  async remove(repoId: string) {
    await this.#models.change((models) => models.filter((installed) => installed !== repoId));
    this.#changed();
  }

  #start(id: string, size: number, shelf: JsonFile<string[]>) {
    const running = this.#jobs.get(id);
    if (running && isRunning(running)) return;
    const total = Math.round(size);
    const job: InstallJob = { repo_id: id, state: 'queued', total_bytes: total, bytes_done: 0 };
    // The lower bound keeps a setting of 0 seconds from dividing by zero. An engine of 62,914,560
    // bytes in 6 seconds gives 10,485,760 a second, or 1,048,576 a tick: full after 60 ticks, and
    // written to the list at the 61st.
    const rate = total / Math.max(0.1, this.#conditions.installSeconds);
    this.#jobs.set(id, job);
    const timer = setInterval(() => {
      const failure = this.#conditions.installFailures[id];
      // Asked first, or the last branch would set the state back to downloading and the cancel
      // would be lost.
      if (job.state === 'cancelling') end('cancelled');
      else if (failure && job.bytes_done > total / 3) end('failed', { ...failure, failed_at: Date.now() / 1000 });
      else if (job.bytes_done >= total) {
        // Stopped before the write, which may outlast a tick: the next one would find the count
        // full and write again.
        clearInterval(timer);
        shelf
          .change((installed) => [...new Set([...installed, id])])
          .then(
            () => end('done'),
            (error: Error) =>
              end('failed', { error: error.message, docs_topic: 'DISK_FULL', failed_at: Date.now() / 1000 }),
          );
      } else {
        job.state = 'downloading';
        job.bytes_done = Math.min(total, Math.round(job.bytes_done + (rate * TICK_MS) / 1000));
        job.rate = Math.round(rate);
        job.eta_seconds = (total - job.bytes_done) / rate;
      }
    }, TICK_MS);

    // The timer may name this before it is defined, since its first tick comes after the method
    // has returned.
    const end = (state: InstallJob['state'], more: Partial<InstallJob> = {}) => {
      clearInterval(timer);
      Object.assign(job, { state, rate: undefined, eta_seconds: undefined }, more);
      // By then a new download may have taken the same id; the comparison leaves that one listed.
      setTimeout(
        () => this.#jobs.get(id) === job && this.#jobs.delete(id),
        state === 'failed' ? FAILURE_LISTED_MS : LISTED_MS,
      ).unref();
      this.#changed();
    };
  }
}
