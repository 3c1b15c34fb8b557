import type { Stop } from '#main/life/services.ts';
import type { ShellKey } from '#shell/port.ts';
import { openBackendBridge } from './backend-bridge.ts';
import { setBackendOnlyEnv } from './environment.ts';

/**
 * Lends the speech backend the key for the secrets that it stores. It asks when it has any, and may have to wait: the
 * keyring can want a password first.
 */
export async function lendKey(key: ShellKey): Promise<Stop> {
  const bridge = await openBackendBridge(async () => [
    200,
    { key: await key.findOrMake().catch((error: Error) => noKey(error)) },
  ]);
  setBackendOnlyEnv({ ONDRELLE_SECRETS_BRIDGE_URL: bridge.url, ONDRELLE_SECRETS_BRIDGE_TOKEN: bridge.token });
  return () => {
    setBackendOnlyEnv({ ONDRELLE_SECRETS_BRIDGE_URL: undefined, ONDRELLE_SECRETS_BRIDGE_TOKEN: undefined });
    return bridge.close();
  };
}

function noKey({ message }: Error) {
  console.error(`[backend] Secrets are stored without a key: ${message}`);
  return null;
}
