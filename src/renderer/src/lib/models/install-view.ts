/*
 * Turns a download job into the view that a page can show: its stage, its progress and, after a
 * failure, the cause with a place to mend it. The stage is settled first and the other fields
 * follow from it: speed and time left exist only while downloading, error fields only after a
 * failure. Several jobs are described one by one and then added up, and an ended download can also
 * be described without its job. All of it is computed from arguments and constant tables, so no
 * state is kept between calls.
 */
import type { PlainKey } from '#page/i18n/index.ts';
import type { ModelDownload } from '#shared/wire/models.ts';
import type { SettingsAddress } from '../pages/addresses.ts';

export interface ModelInstallJob extends ModelDownload {
  /** The end of its wait by the clock of this page: the list isn't read again while nothing runs. */
  retry_at?: number;
}

/**
 * A state that isn't listed counts as still running, so the list of downloads goes on being polled
 * for it.
 */
export const TERMINAL_MODEL_INSTALL_STATES: ReadonlySet<string> = new Set([
  'done',
  'failed',
  'cancelled',
  'install_cancelled',
]);

export type InstallStage = 'queued' | 'downloading' | 'finishing' | 'ready' | 'failed' | 'cancelled' | 'cancelling';
export type InstallProblem = 'disk' | 'mirror_gated' | 'gated' | 'network' | 'memory';

export interface InstallView {
  stage: InstallStage;
  /** Whole percents; null while the size is unknown. */
  pct: number | null;
  bytesDone: number;
  totalBytes: number | null;
  /**
   * Like the time left, null outside the downloading stage, even if the job still carries a
   * number.
   */
  rate: number | null;
  etaSeconds: number | null;
  /** Of a failure: its first telling line, and all of it. */
  reason: string | null;
  detail: string | null;
  problem: InstallProblem | null;
  /**
   * Kept even when TOPICS doesn't know it; then only the problem and the recovery are null.
   */
  docsTopic: string | null;
  /** When the backend accepts another try, in milliseconds; 0: at once. */
  retryAt: number;
  /** The settings page where the cause is mended. */
  recovery: { to: SettingsAddress; label: PlainKey; hash?: string } | null;
}

export const ACTIVE_INSTALL_STAGES: ReadonlySet<InstallStage> = new Set([
  'queued',
  'downloading',
  'finishing',
  'cancelling',
]);

export const INSTALL_NEXT_STEP = {
  disk: 'modelInstall.nextDisk',
  gated: 'modelInstall.nextGated',
  mirror_gated: 'modelMaintenance.mirrorGatedAccess',
  network: 'modelInstall.nextNetwork',
  memory: 'modelInstall.nextMemory',
} as const satisfies Record<InstallProblem, PlainKey>;

const storage = { to: '/settings/storage', label: 'settings.storage' } as const;
const mirror = { to: '/settings/models', label: 'models.mirror_title', hash: 'mirror-custom' } as const;
const network = { to: '/settings/network', label: 'settings.network' } as const;
const credentials = { to: '/settings/credentials', label: 'settings.credentials' } as const;
const performance = { to: '/settings/performance', label: 'settings.perf_title' } as const;

/**
 * A null problem with a recovery still leads to a settings page, but names no kind of problem and
 * so has no entry in INSTALL_NEXT_STEP.
 */
const TOPICS: Readonly<Record<string, { problem: InstallProblem | null; recovery: InstallView['recovery'] }>> = {
  DISK_SPACE_LOW: { problem: 'disk', recovery: storage },
  AUDIO_IO_FAILED: { problem: null, recovery: storage },
  OS_INVALID_ARGUMENT: { problem: null, recovery: storage },
  HF_MIRROR_GATED: { problem: 'mirror_gated', recovery: mirror },
  HF_MIRROR_UNREACHABLE: { problem: 'network', recovery: mirror },
  SOCKS_PROXY_SUPPORT_MISSING: { problem: 'network', recovery: network },
  SSL_HANDSHAKE_FAILURE: { problem: 'network', recovery: network },
  TLS_CONNECTION_DROPPED: { problem: 'network', recovery: network },
  HF_AUTH_FAILED: { problem: 'gated', recovery: credentials },
  PYANNOTE_LICENSE_REQUIRED: { problem: 'gated', recovery: credentials },
  POCKETTTS_GATED_WEIGHTS: { problem: 'gated', recovery: credentials },
  GPU_OOM: { problem: 'memory', recovery: performance },
  COMPUTE_TYPE_UNSUPPORTED: { problem: 'memory', recovery: performance },
  WINDOWS_PAGING_FILE_TOO_SMALL: { problem: 'memory', recovery: performance },
};

/**
 * The own-property check keeps a topic such as "constructor" from finding what every object
 * inherits.
 */
const aboutTopic = (topic: string | null | undefined) =>
  topic && Object.hasOwn(TOPICS, topic) ? TOPICS[topic] : undefined;

export const installProblem = (topic: string | null | undefined) => aboutTopic(topic)?.problem ?? null;
export const installRecovery = (topic: string | null | undefined) => aboutTopic(topic)?.recovery ?? null;

/**
 * Zero, negative, NaN, infinite and missing numbers all become null, so a total of 0 reads as
 * unknown and is never divided by.
 */
const positive = (value: number | null | undefined): number | null =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : null;

/**
 * The order decides: cancelling wins over whatever else the job says, and bytes count only when no
 * state has settled it. With 500 of 500 bytes a job is finishing, with 0 of 500 downloading, and
 * with no total and no bytes queued.
 */
export function stageOf(job: ModelInstallJob): InstallStage {
  if (job.state === 'cancelling' || job.phase === 'cancelling') return 'cancelling';
  if (job.state === 'failed') return 'failed';
  if (job.state === 'cancelled' || job.state === 'install_cancelled') return 'cancelled';
  if (job.state === 'done') return 'ready';
  const total = positive(job.total_bytes);
  const done = positive(job.bytes_done) ?? 0;
  if (total !== null && done >= total) return 'finishing';
  return total === null && done === 0 ? 'queued' : 'downloading';
}

export const isActiveInstall = (job: ModelInstallJob | undefined): boolean =>
  job !== undefined && ACTIVE_INSTALL_STAGES.has(stageOf(job));

const LONGEST_REASON = 160;

/** The line of an error text that says something to a person. */
function oneLineReason(error: string): string | null {
  // Blank lines and a "Traceback" heading are passed over; an error with nothing else gives null.
  const line = error
    .split(/\r?\n/)
    .map((text) => text.trim())
    .find((text) => text && !/^traceback\b/i.test(text))
    ?.replace(/\s+/g, ' ');
  if (!line) return null;
  // The ellipsis counts too: 159 characters and "…" make the 160 allowed.
  return line.length > LONGEST_REASON ? `${line.slice(0, LONGEST_REASON - 1).trimEnd()}…` : line;
}

/**
 * Rounded down, so 999 of 1000 bytes show 99 and not 100; the cap holds when more bytes arrive
 * than were announced.
 */
const percent = (done: number, total: number | null) =>
  total === null ? null : Math.min(100, Math.floor((done / total) * 100));

const NO_FAILURE = { reason: null, detail: null, problem: null, docsTopic: null, retryAt: 0, recovery: null };

/**
 * Has no retryAt, so that a view made without a job keeps the 0 of NO_FAILURE. It must be spread
 * after NO_FAILURE, or the nulls would win.
 */
const failureFields = (error: string | null | undefined, topic: string | null | undefined) => ({
  reason: oneLineReason(error ?? ''),
  detail: error || null,
  problem: installProblem(topic),
  docsTopic: topic || null,
  recovery: installRecovery(topic),
});

export function describeInstall(job: ModelInstallJob): InstallView {
  const stage = stageOf(job);
  const bytesDone = positive(job.bytes_done) ?? 0;
  const totalBytes = positive(job.total_bytes);
  const downloading = stage === 'downloading';
  return {
    stage,
    pct: stage === 'finishing' || stage === 'ready' ? 100 : percent(bytesDone, totalBytes),
    bytesDone,
    totalBytes,
    rate: downloading ? positive(job.rate) : null,
    etaSeconds: downloading ? positive(job.eta_seconds) : null,
    ...NO_FAILURE,
    ...(stage === 'failed' && {
      ...failureFields(job.error, job.docs_topic),
      retryAt: job.retry_at ?? 0,
    }),
  };
}

/** Several downloads read as one; null when none of them runs. */
export function describeInstallGroup(jobs: readonly ModelInstallJob[]): InstallView | null {
  const views = jobs.map(describeInstall).filter(({ stage }) => ACTIVE_INSTALL_STAGES.has(stage));
  const [first] = views;
  if (!first) return null;
  const sum = (values: (number | null)[]) => values.reduce<number>((total, value) => total + (value ?? 0), 0);
  const bytesDone = sum(views.map((view) => view.bytesDone));
  // One unknown total makes the sum unknown, since a percentage of the known ones alone would be
  // too high.
  const totalBytes = views.every((view) => view.totalBytes !== null) ? sum(views.map((view) => view.totalBytes)) : null;
  // The first stage here that any job has speaks for the group: one downloading and one finishing
  // read as downloading.
  const order: InstallStage[] = ['downloading', 'queued', 'finishing', 'cancelling'];
  const stage = order.find((one) => views.some((view) => view.stage === one)) ?? first.stage;
  // A sum of 0 becomes null, which also keeps the time left from being divided by zero.
  const rate = stage === 'downloading' ? sum(views.map((view) => view.rate)) || null : null;
  // The first view lends only its empty failure fields, as failed jobs are filtered out above.
  // With 300 and 100 bytes done of 1000 each, at rates of 50 and 30, the group shows 20 percent
  // and 1600 / 80 = 20 seconds.
  return {
    ...first,
    stage,
    pct: stage === 'finishing' ? 100 : percent(bytesDone, totalBytes),
    bytesDone,
    totalBytes,
    rate,
    etaSeconds: rate !== null && totalBytes !== null && totalBytes > bytesDone ? (totalBytes - bytesDone) / rate : null,
  };
}

/** How a download ended, for readers who still want to show it when the backend has forgotten it. */
export const terminalInstallView = (
  stage: 'ready' | 'cancelled' | 'failed',
  error?: string | null,
  topic?: string | null,
): InstallView => ({
  stage,
  pct: stage === 'ready' ? 100 : null,
  bytesDone: 0,
  totalBytes: null,
  rate: null,
  etaSeconds: null,
  ...NO_FAILURE,
  ...(stage === 'failed' && failureFields(error, topic)),
});
