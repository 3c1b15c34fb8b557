/*
 * Checks that the machine, the disk and the folder allow an installation, then marks it as begun,
 * stages the sources and settles uv, the download region and the environment for the programs that
 * fetch. The checks come first, since marking takes away the ready marker of a runtime that may
 * still work. Everything decided goes back in one PreparedInstallation, which extends what the
 * caller passed in.
 */
import { randomUUID } from 'node:crypto';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { runtimeEnvironment, runtimeInterpreters, runtimeTemp, runtimeUvCache } from '#main/backend/runtime-layout.ts';
import { directorySize } from '#main/files/directory-size.ts';
import { freeBytes as freeOnDisk } from '#main/files/facts.ts';
import { downloadProxyEnv } from '#main/network/proxy-env.ts';
import { downloadTrustEnv } from '#main/network/trusted-certificates.ts';
import { effectiveRegion, latencyProbe, runtimeDownloadEnv } from '#main/runtime/download/region.ts';
import { GIB } from '#shared/utils/sizes.ts';
import type { Installation, PreparedInstallation } from './installation.ts';
import { markInstalling, runtimeInstallInterrupted } from './markers.ts';
import { promoteLegacyRuntimeCaches, stageRuntimeSources } from './staging.ts';
import { torchBuild } from './torch-build.ts';
import { runtimeRequiredGib } from './torch-variant.ts';
import { pruneInterruptedUvDownloads } from './uv-cache.ts';
import { findUsableUv } from './uv.ts';

/** Makes sure that this machine can have the runtime, and lays out what is installed from. */
export async function prepareInstallation(installation: Installation): Promise<PreparedInstallation> {
  const { host, sources, bundle, project, signal, downloads } = installation;
  if (host.platform === 'darwin' && host.arch === 'x64') {
    throw Object.assign(new Error('INTEL_MAC_UNSUPPORTED'), { code: 'INTEL_MAC_UNSUPPORTED' });
  }
  const cache = runtimeUvCache(project);
  await mkdir(project, { recursive: true });
  await pruneInterruptedUvDownloads(cache);
  const build = torchBuild(host);
  const requiredGib = runtimeRequiredGib(host.platform, build === 'windows-rocm' ? 'rocm' : build);
  await requireSpace(installation, requiredGib);
  await requireWritable(project);
  signal.throwIfAborted();

  // Has to be read before markInstalling, which writes the very marker that this looks for;
  // afterwards a fresh installation would seem resumed, too.
  const resumed = await runtimeInstallInterrupted(project);
  await markInstalling(project);
  await stageRuntimeSources(bundle, project, host.platform);
  await promoteLegacyRuntimeCaches(project);
  await pruneInterruptedUvDownloads(cache);
  const uv = await findUsableUv(installation);

  const network = { ...downloadProxyEnv(host), ...downloadTrustEnv(host) };
  const region = await effectiveRegion(installation.region, sources, signal, latencyProbe(network));
  const temp = runtimeTemp(project);
  await mkdir(temp, { recursive: true });
  // Later keys win, so the folders derived from the project replace values of the same name from
  // the spreads above them.
  const env: Record<string, string> = {
    ...network,
    ...runtimeDownloadEnv(region, sources, host),
    UV_PROJECT_ENVIRONMENT: runtimeEnvironment(project),
    UV_CACHE_DIR: cache,
    UV_PYTHON_INSTALL_DIR: runtimeInterpreters(project),
    TEMP: temp,
    TMP: temp,
    TMPDIR: temp,
  };
  const settings = ['UV_HTTP_TIMEOUT', 'UV_HTTP_CONNECT_TIMEOUT', 'UV_HTTP_RETRIES'].map(
    (name) => `${name}=${env[name]}`,
  );
  // Only whether a proxy is set reaches this log line, not its address, which can hold a password.
  // The pattern matches HTTP_PROXY and all_proxy in either case but not NO_PROXY.
  const proxy = Object.keys(env).some((name) => /^(?:https?|all)_proxy$/i.test(name));
  downloads.log(`Download settings: ${settings.join(', ')}; proxy configured: ${proxy}`);
  return { ...installation, uv, build, resumed, requiredBytes: requiredGib * GIB, effectiveRegion: region, env };
}

async function requireSpace({ project, freeBytes = freeOnDisk }: Installation, requiredGib: number): Promise<void> {
  // With 10 GiB required and 7 free, 3 are missing: a uv cache of 4 GiB covers them and setup goes
  // on, while one of 2 GiB ends in ENOSPC.
  const missing = requiredGib * GIB - (await freeBytes(project));
  // What an earlier attempt has fetched needs no room again.
  if (missing <= 0 || missing <= (await directorySize(runtimeUvCache(project)))) return;
  const message = `Runtime setup needs at least ${requiredGib} GiB of free disk space.`;
  throw Object.assign(new Error(message), { code: 'ENOSPC', requiredGib });
}

async function requireWritable(project: string): Promise<void> {
  const probe = join(project, `.write-probe-${randomUUID()}`);
  try {
    // The flag wx refuses to open an existing file, so the probe can't overwrite anything.
    await writeFile(probe, '', { flag: 'wx' });
  } finally {
    // With force a missing file is no error, so a write that failed before making the file still
    // reports its own error.
    await rm(probe, { force: true });
  }
}
