import { jsonObject, requestText } from '#main/network/http-client.ts';
import { BACKEND_MARKER } from '#shared/wire/answer-headers.ts';
import type { BackendHealth } from '#shared/wire/health.ts';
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
  baseUrl: string,
  { remote, headers, timeoutMs }: { remote: boolean; headers: Record<string, string>; timeoutMs: number },
): Promise<Probe> {
  try {
    const answer = await requestText(new URL(`${baseUrl}/health`), {
      method: 'GET',
      headers,
      timeoutMs,
      maxBytes: MAX_HEALTH_BYTES,
      redirects: remote ? 'follow' : 'refuse',
    });
    const marked = Boolean(answer.headers[BACKEND_MARKER]);
    if (!marked && !remote) return { outcome: 'refused', marked };
    const { status, version, unattended_work: unattendedWork } = jsonObject<BackendHealth>(answer.text);
    const healthy = answer.status >= 200 && answer.status < 300 && status === 'ok' && typeof version === 'string';
    return { outcome: healthy ? 'ok' : 'rejected', marked, unattendedWork: unattendedWork === true };
  } catch (error) {
    const late = error instanceof Error && (error.name === 'TimeoutError' || error.name === 'AbortError');
    return { outcome: late ? 'timeout' : 'refused', marked: false };
  }
}
