/*
 * Brings the data folder to a settled state at startup, then registers the bridge handlers that
 * move the stored data and those that remove it. Both sets of handlers work on the same supervisor
 * and maintenance objects. An interrupted move is settled before either set is registered, while
 * deleting what that move left behind goes on in the background.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { bridgeTable } from '#bridge/table.ts';
import type { Maintenance } from '#main/backend/maintenance.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import type { PickedFiles } from '#main/user-files/scoped-access.ts';
import { unpackedVersions } from '#main/life/app-image.ts';
import { sendToLiveWindow } from '#main/life/live-windows.ts';
import { desktopBridgeCommand } from '#main/life/build-facts.ts';
import type { Host } from '#main/life/host.ts';
import { beginOrderlyQuit } from '#main/life/quit.ts';
import type { Services } from '#main/life/services.ts';
import { settleInterruptedMove } from './move/interrupted-move.ts';
import { LeftoverCopies } from './move/leftover-copies.ts';
import { moveHandlers, usesDataDirectory, type MoveServices } from './move/move-handlers.ts';
import { MoveNote } from './move/move-note.ts';
import { removeSource } from './move/remove-source.ts';
import { removalHandlers } from './removal-handlers.ts';

/**
 * These are functions so that nothing is asked for before `data` runs. `ownedRuntimeEntries` and
 * `forgetTerminalCommand` are handed on and called later still, by the removal.
 */
interface Needs {
  supervisor: () => BackendSupervisor;
  maintenance: () => Maintenance;
  ownedRuntimeEntries: () => readonly string[];
  picked: () => PickedFiles;
  forgetTerminalCommand: (host: Host) => Promise<void>;
}

/** Everything that moves or removes what the backend has stored. */
export const dataServices = (needs: Needs): Pick<Services, 'data'> => ({
  async data(host) {
    const { shell, bridge, build } = host;
    const supervisor = needs.supervisor();
    const maintenance = needs.maintenance();
    const stored = (name: string) => join(shell.app.path('userData'), name);
    const note = new MoveNote(stored('data-move.json'));
    // The directory is passed as a function, so it is read when needed and not fixed at startup,
    // since a move changes it.
    const leftovers = new LeftoverCopies(stored('data-move-leftovers.json'), () => supervisor.dataDirectory);
    // Has to be awaited before the handlers exist, or a new move could be requested while the note
    // of the old one is still being settled. It catches its own errors, so the handlers are
    // registered even if settling fails.
    await finishMove(host, { supervisor, maintenance, note, leftovers });
    bridge.register({
      maintenance: moveHandlers({
        supervisor,
        maintenance,
        note,
        leftovers,
        dialogs: shell.dialogs,
        picked: needs.picked(),
        home: homedir(),
        push: (...progress) =>
          void sendToLiveWindow(host.mainWindow, bridgeTable.maintenance.onRelocationProgress, ...progress),
      }),
    });
    bridge.register({
      maintenance: removalHandlers({
        supervisor,
        maintenance,
        folders: {
          home: homedir(),
          temp: shell.app.path('temp'),
          userData: shell.app.path('userData'),
          logs: shell.app.path('logs'),
        },
        ownedRuntimeEntries: needs.ownedRuntimeEntries,
        unpacked: unpackedVersions(build, process.env),
        cleanup: desktopBridgeCommand(build),
        elsewhere: [shell.backendKey, shell.keyring, { forget: () => needs.forgetTerminalCommand(host) }],
        // The flag is cleared before the quit begins, so that the quit finds it already off.
        // Nothing waits for the quit here; its promise goes to `observe`.
        leave() {
          host.installUpdateOnQuit = false;
          host.observe(beginOrderlyQuit(host, { flush: false, givesUpFolder: true }), 'Leaving after the uninstall');
        },
      }),
    });
  },
});

/** Before the backend starts, it is settled which folder it uses. What a cut move leaves to be removed can wait. */
async function finishMove(
  { observe }: Host,
  { supervisor, maintenance, note, leftovers }: Pick<MoveServices, 'supervisor' | 'maintenance' | 'note' | 'leftovers'>,
) {
  try {
    const moved = await settleInterruptedMove(note, leftovers, supervisor.knownFolder);
    const finish = async (quit: AbortSignal) => {
      await leftovers.clear();
      // The old folder goes only after the backend is found to use the new one; otherwise the
      // source stays. If clearing the leftovers throws, this step isn't reached either.
      if (moved && (await usesDataDirectory(supervisor, moved.target, quit))) await removeSource(moved, note);
    };
    // Not awaited, so a slow deletion doesn't delay startup. For the same reason the catch below
    // doesn't see its rejection, which is left to `observe`.
    observe(maintenance.run('maintenance_busy', finish), 'Finishing a move of the data folder');
  } catch (error) {
    // The backend then tells what is wrong with its folder.
    console.error('[data] An interrupted move could not be settled', error);
  }
}
