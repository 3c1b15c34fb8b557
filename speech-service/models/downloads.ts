import type { ModelDownload } from '#shared/wire/models.ts';
import type { HubSource } from '../hub/source.ts';
import { forLog, Refusal } from '../refusal.ts';
import type { Activity } from '../state/activity.ts';
import type { Journal } from '../state/journal.ts';
import { Queues } from '../state/queues.ts';
import { plainWords } from '../texts.ts';
import type { Model } from './catalogue.ts';
import { DownloadFailure } from './download-failure.ts';
import { fetchFiles } from './fetch-files.ts';
import type { FileLists } from './file-lists.ts';
import { type Manifest, presenceIn, sizeOf } from './manifest.ts';
import { reviewed, type Shelf } from './shelf.ts';

export interface DownloadJob extends ModelDownload {
  state: 'queued' | 'downloading' | 'cancelling' | 'done' | 'failed' | 'cancelled';
  /** Unknown until the files are listed. */
  total_bytes?: NonNullable<ModelDownload['total_bytes']>;
  bytes_done: NonNullable<ModelDownload['bytes_done']>;
}

/** More lines at once would only share the same width. */
const AT_ONCE = 3;
const SAMPLE_MS = 500;
/** The speed is the average of so many samples, or the time left would jump about. */
const SAMPLES = 30;
/** An ended download stays listed so long that every reader sees its end. */
const LISTED_MS = 60_000;
const FAILURE_LISTED_MS = 600_000;
const GATED = new Set<unknown>(['HF_AUTH_FAILED', 'HF_MIRROR_GATED']);

export const isRunning = ({ state }: DownloadJob) => ['queued', 'downloading', 'cancelling'].includes(state);

/** The wait before another try is counted from now: whoever looks again later has less of it left. */
function withWaitLeft(job: DownloadJob): DownloadJob {
  const { failed_at, retry_after_seconds } = job;
  if (!failed_at || !retry_after_seconds) return job;
  return { ...job, retry_after_seconds: Math.max(0, failed_at + retry_after_seconds - Date.now() / 1000) };
}

interface Entry {
  model: Model;
  job: DownloadJob;
  cancel: AbortController;
}

interface Means {
  shelf: Shelf;
  source: HubSource;
  lists: FileLists;
  activity: Activity;
  journal: Journal;
  changed: (id: string) => void;
}

/** Brings models from the hub. A download goes on when nobody looks, and keeps what it has when it ends. */
export class Downloads {
  readonly #means: Means;
  readonly #jobs = new Map<string, Entry>();
  /** Two works on the same files would spoil each other's. */
  readonly #works = new Queues();
  #running = 0;
  readonly #waiting: (() => void)[] = [];

  constructor(means: Means) {
    this.#means = means;
  }

  get list(): DownloadJob[] {
    return [...this.#jobs.values()].map(({ job }) => withWaitLeft(job));
  }

  find = (id: string): DownloadJob | undefined => this.#jobs.get(id)?.job;

  /** Whether everything is there, and nothing is about to change that. */
  has = (model: Model) => !this.#works.isBusy(model.repo_id) && this.#means.shelf.has(model);

  /** Goes on where an earlier download stopped. Whoever asks for a running one joins it. */
  start(model: Model) {
    const { repo_id } = model;
    const before = this.#jobs.get(repo_id)?.job;
    if (before && isRunning(before) && before.state !== 'cancelling') return;
    const job: DownloadJob = { repo_id, state: 'queued', bytes_done: 0 };
    const cancel = new AbortController();
    // At the end of the list, so that no row of a running download moves.
    this.#jobs.delete(repo_id);
    this.#jobs.set(repo_id, { model, job, cancel });
    void this.#means.activity.during('install', () =>
      this.#works.add(repo_id, () => this.#run(model, job, cancel.signal)),
    );
  }

  cancel(id: string) {
    const { job, cancel } = this.#jobs.get(id) ?? {};
    if (!job || !isRunning(job)) return;
    job.state = 'cancelling';
    cancel?.abort();
  }

  /** What is known of an ended download goes with its files. */
  async remove(id: string) {
    const entry = this.#jobs.get(id);
    this.cancel(id);
    for (const one of [id, reviewed(id)]) await this.#works.add(one, () => this.#means.shelf.remove(one)).catch(refuse);
    if (this.#jobs.get(id) === entry) this.#jobs.delete(id);
    this.#means.changed(id);
  }

  /** Whether the account in use may have the files. */
  async isOpen(model: Model, signal: AbortSignal): Promise<boolean> {
    if (!model.gated) return true;
    try {
      await this.#means.lists.requireAccess(model, signal);
      return true;
    } catch (error) {
      if (error instanceof DownloadFailure && GATED.has(error.topic)) return false;
      return refuse(error);
    }
  }

  listFiles = (model: Model, signal: AbortSignal): Promise<Manifest> =>
    this.#means.lists.of(model, signal).catch(refuse);

  /** Fetches exactly these files to a place of their own, where nothing uses them. */
  async review(model: Model, manifest: Manifest) {
    const { activity, shelf, lists, source } = this.#means;
    const { signal } = new AbortController();
    const id = reviewed(model.repo_id);
    const folder = shelf.folderOf(id);
    const way = await lists.way(model, signal, source.origin);
    const begin = () => shelf.requireRoom(this.#missing() + sizeOf(manifest) - bytesIn(folder, manifest), id);
    const repository = model.source?.repository ?? '';
    const fetching = { repository, folder, manifest, begin, arrived: () => {}, ...way };
    await activity.during('install', () => this.#works.add(id, () => fetchFiles(fetching))).catch(refuse);
  }

  async #run(model: Model, job: DownloadJob, signal: AbortSignal) {
    const { journal, shelf } = this.#means;
    const { repo_id } = model;
    let end: Partial<DownloadJob>;
    let why = '';
    try {
      signal.throwIfAborted();
      await (model.source ? this.#inTurn(model, job, signal) : shelf.restore());
      end = { state: 'done' };
    } catch (error) {
      end = signal.aborted ? { state: 'cancelled' } : failureOf(error);
      // It may name a file or a size, in the language of whoever asked. Nobody's words are in it.
      if (!signal.aborted) why = ` (${end.error}): ${forLog(error)}`;
    }
    journal.write(`Download of ${repo_id}: ${end.state}${why}`);
    Object.assign(job, { rate: undefined, eta_seconds: undefined }, end);
    setTimeout(
      () => this.#jobs.get(repo_id)?.job === job && this.#jobs.delete(repo_id),
      end.state === 'failed' ? FAILURE_LISTED_MS : LISTED_MS,
    ).unref();
    this.#means.changed(repo_id);
  }

  async #inTurn(model: Model, job: DownloadJob, signal: AbortSignal) {
    this.#means.shelf.requireRoom(this.#missing(), model.repo_id);
    await this.#turn(signal);
    try {
      await this.#means.lists.use(model, signal, (manifest) => this.#fetch(model, job, manifest, signal));
    } finally {
      this.#running--;
      for (const goOn of this.#waiting.splice(0)) goOn();
    }
  }

  /** All that is still to come counts, not each download by itself. */
  #missing = () =>
    [...this.#jobs.values()]
      .filter(({ job }) => isRunning(job))
      .reduce((sum, { model, job: { total_bytes, bytes_done } }) => {
        const left = total_bytes === undefined ? this.#expected(model) : total_bytes - bytes_done;
        return sum + left;
      }, 0);

  #expected = (model: Model) => Math.max(0, model.megabytes * 1e6 - this.#means.shelf.presence(model).bytes);

  async #turn(signal: AbortSignal) {
    while (this.#running >= AT_ONCE) {
      await new Promise<void>((resolve) => {
        this.#waiting.push(resolve);
        signal.addEventListener('abort', () => resolve(), { once: true });
      });
      signal.throwIfAborted();
    }
    this.#running++;
  }

  async #fetch(model: Model, job: DownloadJob, manifest: Manifest, signal: AbortSignal) {
    const { shelf, lists, source } = this.#means;
    const { repo_id } = model;
    const folder = shelf.folderOf(repo_id);
    const total = sizeOf(manifest);
    let measure: NodeJS.Timeout | undefined;
    try {
      await fetchFiles({
        repository: model.source?.repository ?? '',
        folder,
        manifest,
        ...(await lists.way(model, signal, source.origin)),
        begin: () => {
          Object.assign(job, { state: 'downloading', total_bytes: total, bytes_done: bytesIn(folder, manifest) });
          shelf.requireRoom(this.#missing(), repo_id);
          measure = startMeasure(job, total);
        },
        arrived: (bytes) => {
          job.bytes_done += bytes;
        },
      });
    } finally {
      clearInterval(measure);
    }
  }
}

/** How much of the files has arrived. */
const bytesIn = (folder: string, manifest: Manifest) =>
  presenceIn(
    folder,
    manifest.files.map(({ path }) => path),
    manifest,
  ).bytes;

function refuse(error: unknown): never {
  if (!(error instanceof DownloadFailure)) throw error;
  throw new Refusal(502, error.message, { docs_topic: error.topic }, { cause: error });
}

function startMeasure(job: DownloadJob, total: number) {
  const samples = [{ at: performance.now(), bytes: job.bytes_done }];
  return setInterval(() => {
    samples.push({ at: performance.now(), bytes: job.bytes_done });
    if (samples.length > SAMPLES) samples.shift();
    const [first, last] = [samples[0]!, samples.at(-1)!];
    const rate = ((last.bytes - first.bytes) / (last.at - first.at)) * 1000;
    job.rate = rate > 0 ? Math.round(rate) : undefined;
    job.eta_seconds = rate > 0 ? (total - job.bytes_done) / rate : undefined;
  }, SAMPLE_MS);
}

function failureOf(error: unknown): Partial<DownloadJob> {
  const { topic, retryAfter } = error instanceof DownloadFailure ? error : {};
  return {
    state: 'failed',
    error: plainWords(error),
    docs_topic: topic,
    retry_after_seconds: retryAfter,
    failed_at: Date.now() / 1000,
  };
}
