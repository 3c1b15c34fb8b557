import { isAbsolute } from 'node:path';
import type { BackendTarget } from './forward.ts';

/** The data folder that the backend itself says it uses. */
export async function backendDataDirectory({ baseUrl, requestHeaders }: BackendTarget): Promise<string> {
  const answer = await fetch(new URL('/system/info', baseUrl), {
    headers: requestHeaders,
    signal: AbortSignal.timeout(5000),
  });
  if (!answer.ok) throw new Error('Backend unavailable');
  const facts = (await answer.json()) as { app_version?: unknown; data_dir?: unknown } | null;
  if (typeof facts?.app_version !== 'string' || typeof facts.data_dir !== 'string' || !isAbsolute(facts.data_dir))
    throw new Error('Backend did not advertise its data directory');
  return facts.data_dir;
}
