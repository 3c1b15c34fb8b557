/*
 * Finds the locked file that an installation is fetching right now and times a small piece of it
 * from the same server. The probe address comes from matching the active package and download host
 * against the wheels in the bundle's uv.lock, filtered by machine and torch build. The measurement
 * is separate: it takes any address and turns success, timeout or failure into a result object.
 * Nothing is kept between calls.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { scrubSetupText } from '#main/diagnostics/process-line.ts';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { downloadProxyEnv } from '#main/network/proxy-env.ts';
import { RequestAgents } from '#main/network/request-agents.ts';
import { downloadTrustEnv } from '#main/network/trusted-certificates.ts';
import { normalName } from '#main/runtime/download/package-name.ts';
import { lockedWheels } from '#main/runtime/download/prefetch/locked-wheels.ts';
import { pythonMinor, wheelMatchesHost, type WheelHost } from '#main/runtime/download/prefetch/wheel-tags.ts';
import { downloadSample } from '#main/runtime/download/sample.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { managedPythonRequest } from '#main/runtime/install/interpreter.ts';
import { torchBuild } from '#main/runtime/install/torch-build.ts';
import { resolveTorchVariant, type TorchVariant } from '#main/runtime/install/torch-variant.ts';
import type { SetupConnectionResult, SetupProgress } from '#shared/wire/backend.ts';

const CHECK_MS = 15_000;

/**
 * The default entry is a prefix without a closing slash, so a folder such as /whl/cu128/ matches
 * it, while /whl/cpu/ doesn't.
 */
const BUILD_FOLDER = { cpu: '/whl/cpu/', rocm: '/whl/rocm', default: '/whl/cu' } satisfies Record<TorchVariant, string>;

/** Its builds lie under several hosts of one domain, and only one of them is installed. */
function isOtherTorchBuild(url: URL, variant: TorchVariant, sources: RuntimeSources): boolean {
  // Keeps the last two labels of the host name: a.b.c gives b.c, so sibling hosts of the same
  // domain count too.
  const domain = new URL(sources.torchCpuIndex).hostname.split('.').slice(-2).join('.');
  const fromTorch = url.hostname === domain || url.hostname.endsWith(`.${domain}`);
  return fromTorch && !url.pathname.startsWith(BUILD_FOLDER[variant]);
}

/** The file that is being downloaded, from the server that it comes from; undefined when nothing is. */
export async function setupProbeUrl(
  { bundle, sources, ...host }: RuntimeHost & { bundle: string; sources: RuntimeSources | undefined },
  progress: SetupProgress,
): Promise<string | undefined> {
  if (!sources || !progress.activePackage) return undefined;
  const lock = await readFile(join(bundle, 'uv.lock'), 'utf8');
  // The wheel tags are matched against this Python minor version; 11 stands in when the request
  // yields none.
  const minor = pythonMinor(managedPythonRequest(host, torchBuild(host))) ?? 11;
  return probeUrlInLock(lock, progress, { ...host, pythonMinor: minor, ...resolveTorchVariant(host) }, sources);
}

function probeUrlInLock(
  lock: string,
  { activePackage, downloadHost }: SetupProgress,
  machine: WheelHost & { variant: TorchVariant },
  sources: RuntimeSources,
): string | undefined {
  if (!activePackage || !downloadHost) return undefined;
  const { packageFiles, packageFilesMirror } = sources;
  for (const { name, filename, url } of lockedWheels(lock)) {
    if (normalName(name) !== normalName(activePackage) || !wheelMatchesHost(filename, machine)) continue;
    const address = new URL(url);
    if (address.protocol !== 'https:' || isOtherTorchBuild(address, machine.variant, sources)) continue;
    if (address.host === downloadHost) return url;
    // The lock names the original file host even when the mirror serves the download. The prefix
    // is swapped and the rest of the path kept, so that the probe reaches the server in use.
    if (url.startsWith(packageFiles) && downloadHost === new URL(packageFilesMirror).host) {
      return packageFilesMirror + url.slice(packageFiles.length);
    }
  }
  return undefined;
}

/** Downloads a small piece of the file and says how fast it came. Never rejects. */
export async function checkSetupConnection(
  url: string,
  machine: Pick<RuntimeHost, 'env' | 'platform'>,
  signal: AbortSignal = AbortSignal.timeout(CHECK_MS),
): Promise<SetupConnectionResult> {
  const startedAt = performance.now();
  let bytes = 0;
  // Read at the moment of the call, so a failed check still reports the bytes that came before it
  // broke off. At least 1 ms is reported, which keeps the division below from dividing by zero.
  const soFar = () => ({
    host: new URL(url).host,
    bytes,
    elapsedMs: Math.max(1, Math.round(performance.now() - startedAt)),
  });
  let agents: RequestAgents | undefined;
  try {
    agents = new RequestAgents({ ...downloadProxyEnv(machine), ...downloadTrustEnv(machine) });
    await downloadSample(url, { agents, signal }, (arrived) => (bytes = arrived));
    const measured = soFar();
    // 3,000,000 bytes in 1,500 ms give 2,000,000 bytes per second.
    const bytesPerSecond = Math.round((bytes * 1000) / measured.elapsedMs);
    return { status: 'ok', ...measured, bytesPerSecond, checkedAt: Date.now() };
  } catch (error) {
    // An aborted signal takes precedence over whatever error the broken request raised.
    const text = signal.aborted ? 'Connection check timed out or was cancelled' : String(error);
    return { status: 'failed', ...soFar(), error: scrubSetupText(text), checkedAt: Date.now() };
  } finally {
    agents?.destroy();
  }
}
