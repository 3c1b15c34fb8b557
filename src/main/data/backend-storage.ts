import { isAbsolute } from 'node:path';
import { backendPath, type BackendTarget } from '#main/backend/backend-link.ts';
import { jsonObject, requestText } from '#main/backend/http-client.ts';

/** The data folder that the backend itself says it uses. */
export async function backendDataDirectory({ baseUrl, requestHeaders }: BackendTarget): Promise<string> {
  const answer = await requestText(backendPath(baseUrl, '/system/info'), {
    method: 'GET',
    headers: requestHeaders,
    timeoutMs: 5000,
    maxBytes: 1_048_576,
    redirects: 'refuse',
  });
  if (answer.status !== 200) throw new Error('Backend unavailable');
  const { app_version: version, data_dir: folder } = jsonObject(answer.text);
  if (typeof version !== 'string' || typeof folder !== 'string' || !isAbsolute(folder)) {
    throw new Error('Backend did not advertise its data directory');
  }
  return folder;
}
