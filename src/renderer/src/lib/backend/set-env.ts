import { apiJson } from '../api/client.ts';

/** Keeps a setting that works like a variable of the backend's environment. */
export const setBackendEnv = (key: string, value: string): Promise<{ shadowed?: boolean }> =>
  apiJson('/system/set-env', { method: 'POST', body: JSON.stringify({ key, value }) });
