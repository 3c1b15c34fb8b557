import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { backendDataDir, type DataDirectoryHost } from './data-directory.ts';
import { legacyStorage } from './earlier-build.ts';
import { findUv, type ToolHost } from './tool-paths.ts';

/**
 * Secrets that the backend needs, such as the token of a bridge that the host opens for it. They never enter the host's
 * own environment, from which every other child would inherit them.
 */
const backendOnlyEnv = new Map<string, string>();

/** A name without a value is removed. Only backends started afterwards see the change. */
export function setBackendOnlyEnv(vars: Record<string, string | undefined>): void {
  for (const [name, value] of Object.entries(vars)) {
    if (value === undefined) backendOnlyEnv.delete(name);
    else backendOnlyEnv.set(name, value);
  }
}

/** For whoever writes texts that go elsewhere, so that none of these gets into them. */
export const backendOnlySecrets = (): string[] =>
  [...backendOnlyEnv].flatMap(([name, value]) => (name.endsWith('_TOKEN') ? [value] : []));

export interface LaunchHost extends Omit<DataDirectoryHost, 'cwd'>, ToolHost {
  buildCommit: string;
  /** Address of the development page server, when the page comes from there. */
  developmentPage?: string | undefined;
  /** Of a store's edition: keeps everything that the backend does inside the application's own folders. */
  shippedEnv?: Readonly<Record<string, string>> | undefined;
  /** The page's files, which the backend hands out to other devices. */
  webInterface?: string | undefined;
  /** Where usage is reported to, if somebody agrees. */
  usageCollector?: string | null | undefined;
  /** Where the host notes its own failures, for the diagnostics that the backend saves. */
  errorJournal?: string | undefined;
  /** Where it notes where dictated words went, for them too. */
  deliveryJournal?: string | undefined;
}

/** What every child that works for the backend finds in its environment. */
export async function childEnv(port: number, cwd: string, host: LaunchHost): Promise<Record<string, string>> {
  const env: Record<string, string | undefined> = { ...host.env };
  const isSet = (name: string) => Boolean(env[name]?.trim());

  env['KESTRANE_DATA_DIR'] = backendDataDir({ ...host, cwd });
  const scopedRoot = host.scopedRoot?.();
  const models = scopedRoot ? join(scopedRoot, 'models') : legacyStorage(host.earlierRoots ?? []).models;
  if (models && !isSet('KESTRANE_CACHE_DIR')) env['KESTRANE_CACHE_DIR'] = models;
  if (scopedRoot) {
    const temp = join(scopedRoot, 'tmp');
    for (const name of ['TEMP', 'TMP', 'TMPDIR']) if (!isSet(name)) env[name] = temp;
    // Not the root itself: in the place of a drive that isn't connected it would pass for an empty library.
    await mkdir(temp).catch(() => {});
  }
  if (host.webInterface && !isSet('KESTRANE_FRONTEND_DIST')) env['KESTRANE_FRONTEND_DIST'] = host.webInterface;
  if (host.usageCollector && !isSet('KESTRANE_ANALYTICS_URL')) env['KESTRANE_ANALYTICS_URL'] = host.usageCollector;
  if (host.errorJournal) env['ONDRELLE_ERROR_JOURNAL'] = host.errorJournal;
  if (host.deliveryJournal) env['ONDRELLE_DELIVERY_JOURNAL'] = host.deliveryJournal;
  if (host.places && !isSet('KESTRANE_ENV_FILE')) env['KESTRANE_ENV_FILE'] = host.places.envFile;
  env['KESTRANE_BUILD_COMMIT'] ||= host.buildCommit;
  delete env['PYTHONHOME'];
  delete env['PYTHONPATH'];
  env['PYTHONUNBUFFERED'] = '1';
  env['PYTHONUTF8'] = '1';
  if (host.shippedEnv) Object.assign(env, host.shippedEnv, { KESTRANE_DATA_DIR: env['KESTRANE_DATA_DIR'] });
  env['KESTRANE_DESKTOP_CONTAINED'] = '1';
  env['KESTRANE_PORT'] = String(port);
  if (host.developmentPage && !isSet('KESTRANE_UI_PORT') && !isSet('ONDRELLE_UI_PORT')) {
    const page = new URL(host.developmentPage);
    if (page.protocol === 'http:' && page.port) env['KESTRANE_UI_PORT'] = page.port;
  }
  // Set but blank would tell the backend that there is none, and it would not look itself.
  if (host.shippedEnv) delete env['KESTRANE_BUNDLED_UV'];
  else if (!isSet('KESTRANE_BUNDLED_UV')) env['KESTRANE_BUNDLED_UV'] = await findUv(host);
  if (host.platform === 'win32') {
    env['TORCHDYNAMO_DISABLE'] = '1';
    env['HF_HUB_DISABLE_SYMLINKS'] = '1';
    env['HF_HUB_DISABLE_SYMLINKS_WARNING'] = '1';
    env['FOR_DISABLE_CONSOLE_CTRL_HANDLER'] ??= '1';
  }
  return withoutGaps(env);
}

/** The backend's own environment, and the extra pipe that tells it while it is being listened to. */
export async function managedBackendSpawnOptions(
  port: number,
  cwd: string,
  host: LaunchHost,
): Promise<{ env: Record<string, string>; stdio: 'pipe'[]; drainFd: number | null }> {
  const drainFd = host.platform === 'win32' ? null : 3;
  const env = { ...(await childEnv(port, cwd, host)), ...Object.fromEntries(backendOnlyEnv) };
  if (drainFd !== null) env['KESTRANE_DESKTOP_DRAIN_FD'] = String(drainFd);
  return { env, stdio: Array<'pipe'>(drainFd === null ? 3 : 4).fill('pipe'), drainFd };
}
