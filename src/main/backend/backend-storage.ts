import { dirname, isAbsolute } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { canonical, samePath } from '#main/files/paths.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import * as modelSettingsRoutes from '#shared/wire/routes/model-settings.ts';
import * as systemRoutes from '#shared/wire/routes/system.ts';
import { askBackend, type BackendTarget } from './ask-backend.ts';

const REQUEST_MS = 5000;
const VERIFY_MS = 30_000;
const VERIFY_EVERY_MS = 400;

const askInfo = (backend: BackendTarget) => askBackend(backend, systemRoutes.info, { timeoutMs: REQUEST_MS });

const folder = (value: unknown) => (typeof value === 'string' && isAbsolute(value) ? value : undefined);

/** The data folder that the backend itself says it uses. */
export async function backendDataDirectory(backend: BackendTarget): Promise<string> {
  const { ok, fields: info } = await askInfo(backend);
  if (!ok) throw new KnownFailure('Backend unavailable', { kind: 'backend_silent' });
  const data = folder(info.data_dir);
  if (typeof info.app_version !== 'string' || !data) {
    throw new KnownFailure('Backend did not advertise its data directory', { kind: 'unusable_answer' });
  }
  return data;
}

/** Whether the backend, once it answers, uses this folder. `gaveUp`: it will not answer any more. */
export async function waitForBackendDataDirectory(
  backend: BackendTarget,
  expected: string,
  { gaveUp, quit, timeoutMs = VERIFY_MS }: { gaveUp: () => boolean; quit: AbortSignal; timeoutMs?: number },
): Promise<boolean> {
  for (const deadline = Date.now() + timeoutMs; Date.now() < deadline && !gaveUp();) {
    const used = await backendDataDirectory(backend).catch(() => undefined);
    if (used && samePath((await canonical(used)) ?? used, expected)) return true;
    await sleep(VERIFY_EVERY_MS, undefined, { signal: quit });
  }
  return false;
}

/** Where the local backend keeps things. */
export interface ResetRoots {
  data: string;
  models: string;
  /** The folder with its crash log, when it names one. */
  logs: string | null;
}

export async function resetRoots(backend: BackendTarget): Promise<ResetRoots> {
  const answers = await Promise.all([
    askInfo(backend),
    askBackend(backend, modelSettingsRoutes.folder, { timeoutMs: REQUEST_MS }),
  ]).catch(() => undefined);
  if (!answers?.every(({ ok }) => ok))
    throw new KnownFailure('Backend storage state is unavailable', { kind: 'backend_silent' });
  const [{ fields: info }, { fields: storage }] = answers;
  const data = folder(info.data_dir);
  // One that was chosen since the start holds no models of this backend yet.
  const models = folder(storage.effective || storage.configured || storage.default);
  if (typeof info.app_version !== 'string' || !data || !models) {
    throw new KnownFailure('Backend returned invalid storage paths', { kind: 'unusable_answer' });
  }
  const crashLog = folder(info.crash_log_path);
  return { data, models, logs: crashLog ? dirname(crashLog) : null };
}
