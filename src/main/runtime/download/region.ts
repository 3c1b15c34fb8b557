import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { RequestAgents } from '#main/network/request-agents.ts';
import { secureGet } from '#main/network/secure-get.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { orAfter } from '#node/time-limit.ts';
import type { RuntimeRegion } from '#shared/wire/backend.ts';

export type EffectiveRegion = Exclude<RuntimeRegion, 'auto'>;
export type LatencyProbe = (url: string, signal: AbortSignal) => Promise<number | undefined>;

const PROBE_MS = 4000;

/** Where `auto` stands is measured: the way through the mirror must be a fifth faster than the direct one to be taken. */
export async function effectiveRegion(
  region: RuntimeRegion,
  sources: Pick<RuntimeSources, 'regionProbe' | 'regionProbeMirror'>,
  signal: AbortSignal,
  probe: LatencyProbe,
): Promise<EffectiveRegion> {
  signal.throwIfAborted();
  if (region !== 'auto') return region;
  const [direct, mirrored] = await Promise.all([
    probe(sources.regionProbe, signal),
    probe(sources.regionProbeMirror, signal),
  ]);
  signal.throwIfAborted();
  return direct !== undefined && (mirrored === undefined || mirrored * 5 > direct * 4) ? 'global' : 'restricted';
}

/** Milliseconds until a page answers well, by the way that downloads take; undefined when it doesn't. */
export const latencyProbe =
  (env: Readonly<Record<string, string>>): LatencyProbe =>
  async (url, signal) => {
    const agents = new RequestAgents(env);
    const startedAt = performance.now();
    try {
      const answer = await secureGet(url, {
        method: 'HEAD',
        agents,
        signal: orAfter(PROBE_MS, signal),
        refusals: { insecure: 'Not HTTPS', redirects: 'Too many redirects' },
      });
      answer.destroy();
      return answer.statusCode! >= 200 && answer.statusCode! < 300 ? performance.now() - startedAt : undefined;
    } catch {
      return undefined;
    } finally {
      agents.destroy();
    }
  };

/** What uv is told about downloads in this region. What the user's environment says wins. */
export function runtimeDownloadEnv(
  region: EffectiveRegion,
  sources: Pick<RuntimeSources, 'packageIndexMirror' | 'interpreterMirror'>,
  { env }: Pick<RuntimeHost, 'env'>,
): Record<string, string> {
  const settings = {
    UV_HTTP_TIMEOUT: '900',
    UV_HTTP_CONNECT_TIMEOUT: '30',
    UV_HTTP_RETRIES: '5',
    ...(region === 'china' && { UV_INDEX_URL: sources.packageIndexMirror }),
    ...(region !== 'global' && { UV_PYTHON_INSTALL_MIRROR: sources.interpreterMirror }),
  };
  return Object.fromEntries(Object.entries(settings).map(([name, value]) => [name, env[name] || value]));
}
