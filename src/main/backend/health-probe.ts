import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import * as healthRoutes from '#shared/wire/routes/health.ts';
import { askBackend, type BackendTarget } from './ask-backend.ts';
import type { ProbeOutcome } from './health-rules.ts';

const MAX_HEALTH_BYTES = 65_536;

export interface Probe {
  outcome: ProbeOutcome;
  /** The answer carried the backend's mark, whatever it said. */
  marked: boolean;
  /** It has work that goes on without anybody's help, if only the backend runs. */
  unattendedWork?: boolean;
}

/** Asks a backend how it is. Of a local one the mark is required: any program may hold the port. */
export async function probeHealth(
  backend: BackendTarget,
  { remote, timeoutMs }: { remote: boolean; timeoutMs: number },
): Promise<Probe> {
  try {
    const { headers, ok, fields } = await askBackend(backend, healthRoutes.read, {
      timeoutMs,
      maxBytes: MAX_HEALTH_BYTES,
      redirects: remote ? 'follow' : 'refuse',
    });
    const marked = Boolean(headers[BACKEND_MARKER]);
    if (!marked && !remote) return { outcome: 'refused', marked };
    const { status, version, unattended_work: unattendedWork } = fields;
    const healthy = ok && status === 'ok' && typeof version === 'string';
    return { outcome: healthy ? 'ok' : 'rejected', marked, unattendedWork: unattendedWork === true };
  } catch (error) {
    const late = error instanceof Error && (error.name === 'TimeoutError' || error.name === 'AbortError');
    return { outcome: late ? 'timeout' : 'refused', marked: false };
  }
}
