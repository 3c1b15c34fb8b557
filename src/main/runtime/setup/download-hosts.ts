import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { cpuTorchApplies, resolveTorchVariant } from '#main/runtime/install/torch-variant.ts';

const hostOf = (url: string) => new URL(url).host;

/** The hosts that the lock names for each package, in order of appearance. */
function lockArtifactHosts(lock: string): Map<string, string[]> {
  const hosts = new Map<string, string[]>();
  let current: string[] | undefined;
  for (const line of lock.split(/\r?\n/)) {
    if (line.trim() === '[[package]]') current = undefined;
    const name = /^name = "([^"]+)"\s*$/.exec(line)?.[1];
    if (name) hosts.set(name, (current = hosts.get(name) ?? []));
    const host = /\burl = "https:\/\/([^/"]+)/.exec(line)?.[1];
    if (current && host && !current.includes(host)) current.push(host);
  }
  return hosts;
}

/** Where each package of an installation comes from, for people to see which server is slow. */
export async function runtimeDownloadHosts(
  bundle: string,
  host: RuntimeHost,
  sources: RuntimeSources,
  /** The host that serves the index's packages now. */
  pypiHost?: string,
): Promise<Map<string, string>> {
  const lock = await readFile(join(bundle, 'uv.lock'), 'utf8');
  const { variant } = resolveTorchVariant(host);
  const index = hostOf(sources.packageFiles);
  // Where the lock has builds for graphics cards, they come from an index of their own.
  const preferOther = cpuTorchApplies(host);
  const chosen = [...lockArtifactHosts(lock)].flatMap(([name, hosts]): [string, string][] => {
    const own = preferOther ? hosts.find((candidate) => candidate !== index) : hosts.find((each) => each === index);
    const from = own ?? hosts[0];
    return from ? [[name, from === index ? (pypiHost ?? index) : from]] : [];
  });
  const result = new Map(chosen);
  if (variant === 'rocm') {
    const rocm =
      host.platform === 'win32'
        ? sources.windowsRocmHosts
        : hostOf(host.env['KESTRANE_TORCH_INDEX'] || sources.torchRocmIndex);
    for (const name of ['torch', 'torchaudio', 'torchvision']) result.set(name, rocm);
  }
  return result;
}
