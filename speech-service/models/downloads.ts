import { once } from 'node:events';
import { isDeepStrictEqual } from 'node:util';
import type { ModelDownload } from '#shared/wire/models.ts';
import type { Conditions } from '../control/conditions.ts';
import type { HubAccount } from '../hub/account.ts';
import type { Parcel } from '../hub/content.ts';
import type { HubSource } from '../hub/source.ts';
import { Refusal } from '../refusal.ts';
import type { Activity } from '../state/activity.ts';
import type { Journal } from '../state/journal.ts';
import { Queues } from '../state/queues.ts';
import { DownloadFailure } from './download-failure.ts';
import { fetchFiles, listFiles, type Way } from './fetch-files.ts';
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
  parcel: Parcel;
  job: DownloadJob;
  cancel: AbortController;
  ended: Promise<void>;
}

interface Means {
  shelf: Shelf;
  source: HubSource;
  account: HubAccount;
  conditions: Conditions;
  activity: Activity;
  journal: Journal;
  changed: (id: string) => void;
}

/** Brings models and engines from the hub. A download goes on when nobody looks, and keeps what it has when it ends. */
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
  has = (id: string) => !this.#works.isBusy(id) && this.#means.shelf.has(id);

  /** Goes on where an earlier download stopped. Whoever asks for a running one joins it. */
  start(parcel: Parcel) {
    const before = this.#jobs.get(parcel.id)?.job;
    if (before && isRunning(before) && before.state !== 'cancelling') return;
    const job: DownloadJob = { repo_id: parcel.id, state: 'queued', bytes_done: 0 };
    const cancel = new AbortController();
    const entry = { parcel, job, cancel, ended: Promise.resolve() };
    // At the end of the list, so that no row of a running download moves.
    this.#jobs.delete(parcel.id);
    this.#jobs.set(parcel.id, entry);
    entry.ended = this.#means.activity.during('install', () =>
      this.#works.add(parcel.id, () => this.#run(parcel, job, cancel.signal)),
    );
  }

  /** For work that needs the files at once. Giving up the wait doesn't stop the download. */
  async fetch(parcel: Parcel, signal: AbortSignal) {
    const left = once(signal, 'abort', { signal }).catch(() => {});
    this.start(parcel);
    await Promise.race([this.#jobs.get(parcel.id)?.ended, left]);
    signal.throwIfAborted();
    const { state, error, docs_topic } = this.find(parcel.id) ?? {};
    if (state !== 'done') throw new Refusal(502, error ?? 'The download was cancelled', { docs_topic });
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
  async isOpen(parcel: Parcel, signal: AbortSignal): Promise<boolean> {
    try {
      await this.listFiles(parcel, signal);
      return true;
    } catch (error) {
      if (error instanceof Refusal && GATED.has(error.body['docs_topic'])) return false;
      throw error;
    }
  }

  async listFiles(parcel: Parcel, signal: AbortSignal): Promise<Manifest> {
    return await listFiles(parcel, await this.#way(signal)).catch(refuse);
  }

  /** Fetches exactly these files to a place of their own, where nothing uses them. */
  async review(parcel: Parcel, manifest: Manifest) {
    const { activity, shelf } = this.#means;
    const { signal } = new AbortController();
    const id = reviewed(parcel.id);
    const folder = shelf.folderOf(id);
    // What the server sends later is measured by the reviewed list, not by this answer.
    if (!isDeepStrictEqual(await this.listFiles(parcel, signal), manifest))
      throw new Refusal(409, 'The files have changed since they were reviewed');
    const way = await this.#way(signal);
    const begin = () => shelf.requireRoom(this.#missing() + sizeOf(manifest) - presenceIn(folder, manifest).bytes, id);
    const fetching = { id: parcel.id, folder, manifest, begin, arrived: () => {}, ...way };
    await activity.during('install', () => this.#works.add(id, () => fetchFiles(fetching))).catch(refuse);
  }

  /** A mirror belongs to somebody else and never gets the user's token. */
  async #way(signal: AbortSignal): Promise<Way> {
    const { source, account } = this.#means;
    const origin = await source.origin();
    const token = origin.mirror ? undefined : await account.token();
    const headers = token && { authorization: `Bearer ${token}` };
    return { origin, signal, asking: { ...source.via(), ...(headers && { headers }) } };
  }

  async #run(parcel: Parcel, job: DownloadJob, signal: AbortSignal) {
    const { journal, shelf } = this.#means;
    let end: Partial<DownloadJob>;
    try {
      signal.throwIfAborted();
      shelf.requireRoom(this.#missing(), parcel.id);
      await this.#turn(signal);
      try {
        await this.#fetch(parcel, job, signal);
      } finally {
        this.#running--;
        for (const goOn of this.#waiting.splice(0)) goOn();
      }
      end = { state: 'done' };
    } catch (error) {
      end = signal.aborted ? { state: 'cancelled' } : failureOf(error);
    }
    journal.write(`Download of ${parcel.id}: ${end.state}${end.error ? ` (${end.error})` : ''}`);
    Object.assign(job, { rate: undefined, eta_seconds: undefined }, end);
    setTimeout(
      () => this.#jobs.get(parcel.id)?.job === job && this.#jobs.delete(parcel.id),
      end.state === 'failed' ? FAILURE_LISTED_MS : LISTED_MS,
    ).unref();
    this.#means.changed(parcel.id);
  }

  /** All that is still to come counts, not each download by itself. */
  #missing = () =>
    [...this.#jobs.values()]
      .filter(({ job }) => isRunning(job))
      .reduce((sum, { parcel, job: { total_bytes, bytes_done } }) => {
        const left = total_bytes === undefined ? this.#expected(parcel) : total_bytes - bytes_done;
        return sum + left;
      }, 0);

  #expected = ({ id, megabytes }: Parcel) => Math.max(0, megabytes * 2 ** 20 - this.#means.shelf.presence(id).bytes);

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

  async #fetch(parcel: Parcel, job: DownloadJob, signal: AbortSignal) {
    const { shelf, conditions } = this.#means;
    const { id } = parcel;
    const folder = shelf.folderOf(id);
    const way = await this.#way(signal);
    const manifest = await listFiles(parcel, way);
    const total = sizeOf(manifest);
    let measure: NodeJS.Timeout | undefined;
    try {
      await fetchFiles({
        id,
        folder,
        manifest,
        ...way,
        begin: () => {
          const { bytes } = presenceIn(folder, manifest);
          Object.assign(job, { state: 'downloading', total_bytes: total, bytes_done: bytes });
          shelf.requireRoom(this.#missing(), id);
          measure = startMeasure(job, total);
        },
        arrived: (bytes) => {
          job.bytes_done += bytes;
          const failure = conditions.installFailures[id];
          if (failure && job.bytes_done > total / 3)
            throw new DownloadFailure(failure.error, failure.docs_topic, failure.retry_after_seconds);
        },
      });
    } finally {
      clearInterval(measure);
    }
  }
}

function refuse(error: unknown): never {
  if (!(error instanceof DownloadFailure)) throw error;
  throw new Refusal(502, error.message, { docs_topic: error.topic });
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
    error: error instanceof Error ? error.message : String(error),
    docs_topic: topic,
    retry_after_seconds: retryAfter,
    failed_at: Date.now() / 1000,
  };
}
