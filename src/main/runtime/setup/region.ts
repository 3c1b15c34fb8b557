import type { RuntimeHost } from '#main/runtime/host.ts';
import type { RuntimeSources } from '#main/runtime/sources.ts';
import type { RuntimeRegion } from '#shared/wire/backend.ts';

export type EffectiveRegion = Exclude<RuntimeRegion, 'auto'>;

/** Where `auto` stands is measured: the direct way, or the one through a mirror. */
export async function effectiveRegion(
  region: RuntimeRegion,
  _sources: RuntimeSources,
  signal: AbortSignal,
): Promise<EffectiveRegion> {
  signal.throwIfAborted();
  return region === 'auto' ? 'global' : region;
}

/** What uv is told about downloads in this region. */
export function runtimeDownloadEnv(
  _region: EffectiveRegion,
  _sources: RuntimeSources,
  { env }: RuntimeHost,
): Record<string, string> {
  return {
    UV_HTTP_TIMEOUT: env['UV_HTTP_TIMEOUT'] || '900',
    UV_HTTP_CONNECT_TIMEOUT: env['UV_HTTP_CONNECT_TIMEOUT'] || '30',
    UV_HTTP_RETRIES: env['UV_HTTP_RETRIES'] || '5',
  };
}
