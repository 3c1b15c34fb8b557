/*
 * Answers the page's requests to move the data folder, to leave one that is away, and to list or
 * open other libraries. Choosing a folder stores a selection under a random authorization.
 * Relocating takes that authorization back, uses the selection up and keeps the promise of the
 * move, so that asking again with the same authorization joins it instead of beginning another.
 * Leaving and opening change the folder within a maintenance run and restart the backend once that
 * has succeeded.
 */
import { randomUUID } from 'node:crypto';
import { dirname, sep } from 'node:path';
import { backendDataDirectory, waitForBackendDataDirectory } from '#main/backend/backend-storage.ts';
import { assertOwnBackend, type Maintenance } from '#main/backend/maintenance.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import type { BridgeHandlers } from '#main/bridge/handlers.ts';
import { contents } from '#main/files/folder-contents.ts';
import { isLibrary } from '#main/files/library.ts';
import { canonical, samePath, within } from '#main/files/paths.ts';
import type { PickedFiles } from '#main/user-files/scoped-access.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import type { RelocationResult, RelocationStage } from '#shared/wire/maintenance.ts';
import type { Shell } from '#shell/port.ts';
import { inspectDataRelocation, isSafe } from './inspect.ts';
import { leaveDataDirectory } from './leave-folder.ts';
import type { LeftoverCopies } from './leftover-copies.ts';
import type { MoveNote } from './move-note.ts';
import { openLibrary, otherLibraries } from './open-library.ts';
import { relocateDataDirectory } from './relocate.ts';

/**
 * Ten minutes, counted from when the inspected plan is stored: at 600,000 ms a selection still
 * passes, at 600,001 it is refused.
 */
const RELOCATION_SELECTION_TTL_MS = 600_000;
/** In these the backend does not start by itself any more. */
const GIVEN_UP = ['failed', 'crashed', 'port_in_use', 'setup_required'];

interface RelocationSelection {
  authorization: string;
  source: string;
  target: string;
  createdAt: number;
}

interface BegunMove {
  authorization: string;
  outcome: Promise<RelocationResult>;
  /**
   * The last stage and share that were pushed, to be repeated to a page that joins late. Unset
   * until the move reports something.
   */
  reached?: Parameters<MoveServices['push']>;
}

export interface MoveServices {
  supervisor: BackendSupervisor;
  maintenance: Maintenance;
  dialogs: Pick<Shell['dialogs'], 'open'>;
  picked: Pick<PickedFiles, 'retain'>;
  home: string;
  note: MoveNote;
  leftovers: LeftoverCopies;
  push: (stage: RelocationStage, share?: number) => void;
}

/** Whether the backend, which starts or has started, works in this folder. */
export const usesDataDirectory = (supervisor: BackendSupervisor, folder: string, quit: AbortSignal) =>
  waitForBackendDataDirectory(supervisor, folder, {
    gaveUp: () => GIVEN_UP.includes(supervisor.status.stage),
    quit,
  });

/** The page names no folders: it gets leave for one move between two that the user and the backend have named. */
export function moveHandlers({
  supervisor,
  maintenance,
  dialogs,
  picked,
  home,
  note,
  leftovers,
  push,
}: MoveServices): Required<
  Pick<
    NonNullable<BridgeHandlers['maintenance']>,
    'chooseDataDirectory' | 'relocateDataDirectory' | 'leaveDataDirectory' | 'otherLibraries' | 'openLibrary'
  >
> {
  // Replaced only when a choice passes inspection: a cancelled or refused one leaves the earlier
  // authorization usable.
  let selection: RelocationSelection | undefined;
  // Stays after the move has ended, until another begins, so a late repeat gets the same result or
  // the same refusal.
  let latest: BegunMove | undefined;

  return {
    async chooseDataDirectory({ window }) {
      assertOwnBackend(supervisor);
      if (supervisor.dataDirectoryPinned) throw refusal('pinned_by_environment');
      const source = await backendDataDirectory(supervisor);
      // For data in `/srv/app/data` the dialog starts at `/srv/app/`.
      const chosen = await dialogs.open(window, { pick: 'directory', start: `${dirname(source)}${sep}` });
      if (!chosen) return null;
      picked.retain(chosen);
      // An earlier attempt may have left something on a drive that is connected again.
      await leftovers.clear();
      if (!within(chosen, source) && (await isSafe(chosen, home)) && isLibrary(chosen, contents(chosen) ?? [])) {
        // Somebody has found their own way back to it, or brings it from another computer.
        supervisor.leftLibraries.offer(chosen);
        throw refusal('target_is_library');
      }
      const plan = await inspectDataRelocation(source, chosen, home);
      // The plan's paths are kept, not the raw choice: `move` later compares the source with the
      // canonical path of the folder in use.
      selection = { authorization: randomUUID(), source: plan.source, target: plan.target, createdAt: Date.now() };
      return { ...plan, authorization: selection.authorization };
    },

    async leaveDataDirectory() {
      await maintenance.run('maintenance_busy', async () => {
        // Read within the run, since the state may have changed before its turn came.
        const { dataAway, dataPinned } = supervisor.status;
        if (!dataAway) throw refusal('data_not_away');
        if (dataPinned) throw refusal('pinned_by_environment');
        // Where nothing can name another folder, a new library begins in its place.
        if (supervisor.dataDirectoryPinned) await supervisor.knownFolder.forget();
        else await leaveDataDirectory(dataAway, supervisor, note);
      });
      // Reached only when the run succeeded: after a refusal the backend is left as it was.
      await supervisor.restart();
    },

    otherLibraries: () => (supervisor.dataDirectoryPinned ? [] : otherLibraries(supervisor)),

    // The path comes from the page, but `openLibrary` only looks it up among the libraries that
    // were left.
    async openLibrary(_caller, path) {
      if (supervisor.status.remote) throw refusal('local_only');
      if (supervisor.dataDirectoryPinned) throw refusal('pinned_by_environment');
      await maintenance.run('maintenance_busy', () => openLibrary(path, supervisor, home));
      await supervisor.restart();
    },

    async relocateDataDirectory(_caller, authorization) {
      // A page that was loaded anew asks again for the move that an earlier one has begun.
      if (latest?.authorization === authorization) {
        if (latest.reached) push(...latest.reached);
        return await latest.outcome;
      }
      if (authorization !== selection?.authorization) throw refusal('invalid_authorization');
      const chosen = selection;
      // Used up before the move begins, so one that fails needs a new choice. Nothing is awaited
      // since the comparison, so two calls cannot both take the selection.
      selection = undefined;
      // The callback uses `begun` before it is assigned here. That works because `move` reports no
      // progress before its first await.
      const begun: BegunMove = {
        authorization,
        outcome: move(chosen, (...reached) => push(...(begun.reached = reached))),
      };
      // Set before the outcome is awaited, or a repeat during the move would be refused as
      // invalid.
      latest = begun;
      return await begun.outcome;
    },
  };

  async function move({ source, target, createdAt }: RelocationSelection, progress: MoveServices['push']) {
    // Thrown within the promise that `latest` holds, so repeating an expired authorization gives
    // this refusal again.
    if (Date.now() - createdAt > RELOCATION_SELECTION_TTL_MS) throw refusal('authorization_expired');
    return await maintenance.withOwnBackend('maintenance_busy', async ({ start, stop }, quit) => {
      // The backend may have changed folders since the choice. Where the path has no canonical
      // form, it is compared as it stands.
      const used = await backendDataDirectory(supervisor);
      if (!samePath((await canonical(used)) ?? used, source)) throw refusal('source_changed');
      // What the dialog has found may have changed while it was open.
      await inspectDataRelocation(source, target, home);
      return await relocateDataDirectory(source, target, {
        start,
        stop,
        quit,
        note,
        leftovers,
        knownFolder: supervisor.knownFolder,
        // If this gives false, the relocation fails and puts the old folder back in use.
        verify: (expected) => usesDataDirectory(supervisor, expected, quit),
        progress,
        environmentPath: supervisor.settingsFile,
      });
    });
  }
}
