import { setTimeout as sleep } from 'node:timers/promises';
import { RequestAgents } from '#main/network/request-agents.ts';
import { secureGet } from '#main/network/secure-get.ts';
import { readText } from '#node/http/read-body.ts';
import { orAfter } from '#node/time-limit.ts';

const INSTALLER_ATTEMPTS = 3;
const INSTALLER_ATTEMPT_TIMEOUT_MS = 60_000;
const MAX_INSTALLER_BYTES = 2 * 1024 * 1024;
const TRANSIENT_CODES = new Set([
  'ECONNRESET',
  'ECONNREFUSED',
  'ETIMEDOUT',
  'EAI_AGAIN',
  'ENOTFOUND',
  'EPIPE',
  'ECONNABORTED',
]);

/** The server has trouble of its own, which may have passed in a moment. */
class TransientDownloadError extends Error {}

/** Fetches the text of uv's own installer, under the installation's environment. */
export async function downloadUvInstallScript(
  url: string,
  env: Readonly<Record<string, string>>,
  signal: AbortSignal,
  backoffMs = 1000,
): Promise<string> {
  const agents = new RequestAgents(env);
  try {
    for (let attempt = 1; ; attempt++) {
      try {
        return await downloadOnce(url, agents, signal);
      } catch (error) {
        signal.throwIfAborted();
        if (attempt === INSTALLER_ATTEMPTS || !isTransient(error)) throw described(error);
      }
      await sleep(backoffMs * attempt, undefined, { signal }).catch(() => signal.throwIfAborted());
    }
  } finally {
    agents.destroy();
  }
}

async function downloadOnce(url: string, agents: RequestAgents, signal: AbortSignal): Promise<string> {
  const answer = await secureGet(url, {
    agents,
    signal: orAfter(INSTALLER_ATTEMPT_TIMEOUT_MS, signal),
    refusals: { insecure: 'uv installer requires HTTPS', redirects: 'uv installer redirect limit exceeded' },
  });
  const status = answer.statusCode!;
  if (status !== 200) {
    answer.resume();
    const Kind = status >= 500 || status === 429 ? TransientDownloadError : Error;
    throw new Kind(`uv installer download failed (${status})`);
  }
  return await readText(answer, MAX_INSTALLER_BYTES, () => new Error('uv installer exceeds size limit'));
}

function isTransient(error: unknown): boolean {
  const { name, code } = error as NodeJS.ErrnoException;
  return (
    error instanceof TransientDownloadError ||
    name === 'TimeoutError' ||
    name === 'AbortError' ||
    TRANSIENT_CODES.has(code ?? '')
  );
}

/** The network's own words, such as "getaddrinfo ENOTFOUND", tell nobody what was being done. */
function described(error: unknown): unknown {
  const { code, message } = error as NodeJS.ErrnoException;
  if (code === undefined) return error;
  // Where a name has several addresses, what went wrong at all of them has no words.
  const reason = code === 'ABORT_ERR' ? 'operation timed out' : message || code;
  return Object.assign(new Error(`Failed to download uv's installer: ${reason}`, { cause: error }), { code });
}
