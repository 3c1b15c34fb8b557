/*
 * Joins the pages' account calls to the controller and the session. `push` both broadcasts a state
 * and hands it back to the caller; a change in the session sets off one that nobody waits for.
 */
import { bridgeTable } from '#bridge/table.ts';
import type { Host } from '#main/life/host.ts';
import { broadcast } from '#main/life/live-windows.ts';
import type { AccountState } from '#shared/wire/account.ts';
import type { Off } from '#shell/port.ts';
import type { AccountController } from './account-controller.ts';
import type { AccountSession } from './account-session.ts';

/** Answers the pages, and tells them whenever the account changes. */
export function registerAccountIpc(
  { bridge, shell, observe }: Pick<Host, 'bridge' | 'shell' | 'observe'>,
  controller: AccountController,
  session: AccountSession,
): Off {
  // When the state can't be had, nothing is broadcast and the caller gets the error.
  const push = async (state: Promise<AccountState>): Promise<AccountState> => {
    const known = await state;
    broadcast(shell, bridgeTable.account.onState, known);
    return known;
  };
  const pushLater = (refresh = false) => observe(push(controller.publicState(refresh)), 'Account state');

  const offHandlers = bridge.register({
    account: {
      async get() {
        const known = await controller.publicState(false, true);
        // The page has its answer without waiting for this; the refreshed state follows by
        // broadcast.
        pushLater(true);
        return known;
      },
      refresh: () => push(controller.publicState(true)),
      // How it ended is in the state.
      signIn: (_, options) => session.signIn(options).catch(() => {}),
      cancelSignIn: () => session.cancelSignIn(),
      signOut: () => session.signOut(),
      async setSwitches(_, patch) {
        try {
          return await controller.setSwitches(patch);
        } finally {
          // Also after a failure: a switch that couldn't be written to the disk has still changed
          // in memory.
          pushLater();
        }
      },
      updateProfile: (_, patch) => push(controller.updateProfile(patch)),
    },
  });
  const offSession = session.onChange(() => pushLater());
  return () => {
    offSession();
    offHandlers();
  };
}
