import { useEffect, useState } from 'react';
import type { AccountState } from '#shared/wire/account.ts';
import { getBridge } from '../bridge.ts';

type AccountBridge = NonNullable<ReturnType<typeof getBridge>>['account'];

/** The cloud account as the host knows it, and all that can be done with it. Outside the application nothing happens. */
export function useAccount() {
  const account = getBridge()?.account;
  const [state, setState] = useState<AccountState>();

  useEffect(() => {
    if (!account) return;
    // A push that overtakes the first answer is the newer one.
    account.get().then(
      (first) => setState((pushed) => pushed ?? first),
      () => undefined,
    );
    return account.onState(setState);
  }, [account]);

  return {
    supported: account !== undefined,
    /** Absent until the host has answered. */
    state,
    /** Never fails: a change that was refused shows by the state that comes back. */
    async setSwitches(patch: Parameters<AccountBridge['setSwitches']>[0]): Promise<void> {
      if (!account) return;
      setState(await account.setSwitches(patch).catch(() => account.get().catch(() => undefined)));
    },
    async refresh(): Promise<void> {
      const answer = await account?.refresh().catch(() => undefined);
      if (answer) setState(answer);
    },
    async updateProfile(patch: Parameters<AccountBridge['updateProfile']>[0]): Promise<void> {
      if (account) setState(await account.updateProfile(patch));
    },
    /** Ends when the attempt in the browser has ended, however it did. */
    signIn: async (): Promise<void> => account?.signIn(),
    cancelSignIn: async (): Promise<void> => account?.cancelSignIn(),
    signOut: async (): Promise<void> => account?.signOut(),
  };
}
