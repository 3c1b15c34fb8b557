/*
 * Holds the sharing state in two cached queries, the state itself and a check of it, and the
 * requests that switch sharing on and off. Starting and stopping each return a function that the
 * caller runs to put the new state into the cache.
 */
import { useQuery } from '@tanstack/react-query';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { apiFetch, apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import * as sharingRoutes from '#shared/wire/routes/sharing.ts';
import type { ShareState } from '#shared/wire/sharing.ts';

/**
 * Written to the cache after a stop, whose answer is not read.
 */
const OFF: ShareState = { enabled: false, share_port: null, pin: null, lan_addresses: [] };

export const useShareState = () =>
  useQuery({
    queryKey: queryKeys.networkShare,
    queryFn: ({ signal }) => apiJson(sharingRoutes.state, { signal }),
  });

/** The computer may have got another address since: what the check finds is what shows. */
export const useShareCheck = () =>
  useQuery({
    queryKey: queryKeys.networkShareCheck,
    queryFn: async ({ signal }) => {
      const check = await apiJson(sharingRoutes.check, { signal });
      const addresses = check.addresses.map(({ address }) => address);
      // Only a share that both sides call enabled is corrected. The joined texts are compared in
      // order, so a mere reordering counts as a change too; otherwise the same object goes back
      // and nothing is rendered anew.
      queryClient.setQueryData<ShareState>(queryKeys.networkShare, (state) =>
        check.enabled && state?.enabled && state.lan_addresses.join() !== addresses.join()
          ? { ...state, lan_addresses: addresses }
          : state,
      );
      return check;
    },
  });

/** Whatever was found out about the sharing before holds no longer. */
function adopt(state: ShareState): void {
  void keepAnswer(queryKeys.networkShare, state);
  void queryClient.resetQueries({ queryKey: queryKeys.networkShareCheck });
}

/**
 * The request is sent at once, but the cache changes only when the returned function is called. A
 * failed request throws before that and leaves the old state standing.
 */
export async function startSharing(): Promise<() => void> {
  const state = await apiJson(sharingRoutes.enable);
  return () => adopt(state);
}

export async function stopSharing(): Promise<() => void> {
  await apiFetch(sharingRoutes.disable);
  return () => adopt(OFF);
}

/**
 * An IPv6 address needs brackets in a URL, or its colons would run into the port's: `fd00::5`
 * becomes `[fd00::5]`.
 */
const hostOf = (address: string) => (address.includes(':') ? `[${address}]` : address);

/** Opens the studio on another device without another question. */
export const shareLink = (address: string, { share_port: port, pin }: ShareState): string =>
  `http://${hostOf(address)}:${port}/${pin ? `?pin=${pin}` : ''}`;
