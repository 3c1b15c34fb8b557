import type { CrashRecord } from '#shared/wire/backend.ts';
import { addressOf } from '#shared/wire/request.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { abortableDelay } from '#page/lib/abortable-delay.ts';
import { apiUrl } from './base-address.ts';
import { credentialsImported, withCredentials } from './credentials.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { contactAge } from '#page/lib/backend/contact.ts';

/** One crash of the backend, whoever has noted it: the host, or the backend itself at its next start. */
export interface CrashMarker {
  /** In seconds since 1970. */
  ts: number;
  exit_code: number | null;
  signal: string | null;
  /** Stands in for a missing exit code. */
  exit_desc: string;
  backend_version: string;
  uptime_s: number;
  last_stderr: string;
  acknowledged: boolean;
}

/** The backend's own note of a run that ended uncleanly. */
export interface LastRunRecord {
  detected_at?: number;
  version?: string;
  uptime_hint_s?: number;
  log_tail?: string[];
  last_activity?: { kind?: string; detail?: string };
}

const HTTP_FALLBACK_TIMEOUT_MS = 2500;
const seconds = (ms: number) => Math.round(ms / 1000);

const fromHost = (crash: CrashRecord): CrashMarker => ({
  ts: seconds(crash.timestamp),
  exit_code: crash.exitCode,
  signal: null,
  exit_desc: crash.signal ?? (crash.exitCode === null ? 'process ended unexpectedly' : ''),
  backend_version: crash.version,
  uptime_s: seconds(crash.uptimeMs),
  last_stderr: crash.logTail.join('\n'),
  acknowledged: crash.acknowledged,
});

/** A run that died could not write down how. */
export function _adaptLastRunCrash(record: LastRunRecord, acknowledged: boolean): CrashMarker {
  const { kind, detail } = record.last_activity ?? {};
  const activity = kind ? [`last activity before the death: ${kind}${detail ? ` (${detail})` : ''}`, ''] : [];
  const log = Array.isArray(record.log_tail) ? record.log_tail : [];
  return {
    ts: Math.round(record.detected_at ?? 0),
    exit_code: null,
    signal: null,
    exit_desc: 'process ended uncleanly (previous run)',
    backend_version: record.version ?? '',
    uptime_s: Math.max(0, Math.round(record.uptime_hint_s ?? 0)),
    last_stderr: [...activity, ...log].join('\n').trim(),
    acknowledged,
  };
}

/** Asked without the client's retries: its message for a failed request waits for this. */
export async function fetchLastRunCrash(): Promise<CrashMarker | null> {
  try {
    await credentialsImported;
    const response = await fetch(apiUrl(addressOf(systemRoutes.lastRun)), {
      headers: withCredentials().headers,
      credentials: 'include',
      signal: AbortSignal.timeout(HTTP_FALLBACK_TIMEOUT_MS),
    });
    if (!response.ok) return null;
    const answer = (await response.json()) as { record?: LastRunRecord; acknowledged?: unknown };
    return answer.record ? _adaptLastRunCrash(answer.record, Boolean(answer.acknowledged)) : null;
  } catch {
    return null;
  }
}

export async function getLastBackendCrash(): Promise<CrashMarker | null> {
  const bridge = getBridge();
  if (!bridge) return fetchLastRunCrash();
  try {
    const { lastCrash } = await bridge.backend.getStatus();
    return lastCrash ? fromHost(lastCrash) : null;
  } catch {
    return null;
  }
}

export async function getUnacknowledgedBackendCrash(): Promise<CrashMarker | null> {
  const crash = await getLastBackendCrash();
  return crash?.acknowledged ? null : crash;
}

interface WaitOptions {
  waitMs?: number;
  intervalMs?: number;
  signal?: AbortSignal | null | undefined;
  sleep?: (ms: number) => Promise<void>;
}

/**
 * The host notices a death only some seconds after the requests that it cuts off, so a single look may come too early.
 * Outside the window a crash is known only after the next start: there waiting would tell nothing.
 */
export async function awaitBackendCrashMarker(
  getCrash = getUnacknowledgedBackendCrash,
  { waitMs = 8000, intervalMs = 1000, signal, sleep = (ms) => abortableDelay(ms, signal) }: WaitOptions = {},
): Promise<{ crash: CrashMarker | null; unavailable: boolean }> {
  const deadline = Date.now() + waitMs;
  for (;;) {
    signal?.throwIfAborted();
    let crash: CrashMarker | null = null;
    let unavailable = false;
    try {
      crash = await getCrash();
    } catch {
      unavailable = true;
    }
    signal?.throwIfAborted();
    if (crash || unavailable || !getBridge() || Date.now() >= deadline) return { crash, unavailable };
    await sleep(intervalMs);
  }
}

export const describeCrashExit = ({ exit_code: code, signal, exit_desc: description }: CrashMarker): string =>
  code !== null ? `exit code ${code}` : signal ? `signal ${signal}` : description || 'unknown exit';

export const crashAge = ({ ts }: CrashMarker, now = Date.now()): string => contactAge(ts * 1000, now);
