import * as systemRoutes from '#shared/wire/routes/system.ts';
import { apiJson } from '../api/client.ts';

/** Keeps a setting that works like a variable of the backend's environment. */
export const setBackendEnv = (key: string, value: string) => apiJson(systemRoutes.setEnv, { json: { key, value } });
