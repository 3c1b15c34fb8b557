import type { BackendStatus, HostSnapshot } from '#shared/wire/backend.ts';
import type { LastRunRecord, SystemInfo } from '#shared/wire/system-info.ts';
import type { ModelFamily } from '#shared/wire/models.ts';
import type { EngineFamilyState } from '#shared/wire/engines.ts';
import * as engineRoutes from '#shared/wire/routes/engines.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { apiJson } from '../api/client.ts';
import { getBackendStatusSnapshot } from '../backend/status.ts';
import { getBridge } from '../bridge.ts';
import { messageOf } from './issue-address.ts';
import { reportScrubber } from './public-text.ts';

const BACKEND_MS = 2500;
const HOST_MS = 3000;

/** The task's value, or null when it fails or takes too long: a report goes out without it. */
async function withDeadline<Value>(task: Promise<Value> | undefined, ms: number): Promise<Value | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<null>((resolve) => (timer = setTimeout(resolve, ms, null)));
  try {
    return (await Promise.race([task, late])) ?? null;
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

export interface ReportFacts {
  system: SystemInfo | null;
  engines: Partial<Record<ModelFamily, EngineFamilyState>> | null;
  lastRun: LastRunRecord | null;
  status: BackendStatus | null;
  log: readonly string[];
  host: HostSnapshot | null;
  /** What the installer has told, for a report about it. */
  setup: string | null;
  clean: Awaited<ReturnType<typeof reportScrubber>>;
}

/** Everything that a report tells of, from whoever answers in time. */
export async function gatherFacts({
  summary,
  error,
  setup,
}: {
  summary: string;
  error: unknown;
  setup: boolean;
}): Promise<ReportFacts> {
  const host = getBridge()?.backend;
  const signal = AbortSignal.timeout(BACKEND_MS);
  const ask = <Answer>(answer: Promise<Answer>) => answer.catch(() => null);
  const [system, engines, lastRun, status, log, snapshot, diagnostics] = await Promise.all([
    ask(apiJson(systemRoutes.info, { signal })),
    ask(apiJson(engineRoutes.list, { signal })),
    ask(apiJson(systemRoutes.lastRun, { signal })),
    withDeadline(host?.getStatus(), HOST_MS),
    error ? ask(apiJson(systemRoutes.log, { query: { tail: 120 }, signal })) : null,
    withDeadline(host?.getHostSnapshot(), HOST_MS),
    setup ? withDeadline(host?.getSetupDiagnostics(), HOST_MS) : null,
  ]);
  const lines: unknown[] = Array.isArray(log?.lines) ? log.lines : [];
  const facts = {
    system,
    engines,
    lastRun: lastRun?.record ?? null,
    status: status ?? (host ? getBackendStatusSnapshot() : null),
    log: lines.filter((line) => typeof line === 'string').map((line) => line.replace(/\r?\n$/, '')),
    host: snapshot,
    setup: diagnostics,
  };
  const { stack, payload } = Object(error) as { stack?: unknown; payload?: unknown };
  return { ...facts, clean: await reportScrubber([facts, summary, messageOf(error), stack, payload]) };
}
