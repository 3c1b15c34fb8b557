import type { RuntimeHost } from '#main/runtime/host.ts';

/** The proxy variables for the programs and requests of an installation. */
export function downloadProxyEnv({ env }: RuntimeHost): Record<string, string> {
  return Object.fromEntries(
    Object.entries(env).filter(
      (entry): entry is [string, string] => entry[1] !== undefined && /^(?:https?|all|no)_proxy$/i.test(entry[0]),
    ),
  );
}
