import type { KnownDataFolder } from '#main/backend/known-data-folder.ts';
import { identityOf } from '#main/files/folder-identity.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import type { RelocationResult, RelocationStage } from '#shared/wire/maintenance.ts';
import {
  planDataDirectorySetting,
  restoreDataDirectorySetting,
  writeDataDirectorySetting,
  type SettingChange,
} from '../data-directory-setting.ts';
import {
  assertUnchanged,
  planDestination,
  prepareDataRelocation,
  proveWritable,
  removeCopy,
  type CopyFate,
} from './destination.ts';
import type { LeftoverCopies } from './leftover-copies.ts';
import { totalSize } from './manifest.ts';
import type { MoveNote } from './move-note.ts';
import { movedAway, removeSource } from './remove-source.ts';

export interface RelocationRuntime {
  stop: () => Promise<void>;
  start: () => Promise<void>;
  /** Whether the backend, just started, uses this folder. */
  verify: (target: string) => Promise<boolean>;
  /** `share`: how much of a stage is done, from 0 to 1. */
  progress: (stage: RelocationStage, share?: number) => void;
  /** The settings that tell the backend where its data is. */
  environmentPath: string;
  /** The folder in use is known again by this at later starts. */
  knownFolder: Pick<KnownDataFolder, 'remember' | 'rememberUsed'>;
  /** Kept on the disk for whoever finds a move that was cut short. */
  note: MoveNote;
  leftovers: LeftoverCopies;
  quit: AbortSignal;
}

/**
 * Moves the backend's data: copied, proved, switched to, and only then removed from the old place. Until the backend is
 * seen to work in the new folder, everything can be put back, and is when anything fails.
 */
export async function relocateDataDirectory(
  source: string,
  target: string,
  runtime: RelocationRuntime,
): Promise<RelocationResult> {
  const { progress, note, leftovers, quit, stop, start } = runtime;
  let destination = await planDestination(target);
  let setting: SettingChange | undefined;
  let started = false;

  async function moveOver() {
    progress('stopping');
    await stop();

    progress('copying');
    const copy = await prepareDataRelocation(source, destination, {
      quit,
      progress: (share) => progress('copying', share),
      note: async (planned) => {
        destination = planned;
        await note.write({ phase: 'copying', source, destination });
      },
    });

    progress('switching');
    const change = await planDataDirectorySetting(target, runtime.environmentPath);
    await note.write({ phase: 'trying', source, destination, setting: change, fingerprints: copy.fingerprints });
    await runtime.knownFolder.remember(target, destination.folder!);
    setting = change;
    await writeDataDirectorySetting(change);

    progress('restarting');
    await assertUnchanged(destination);
    started = true;
    await start();
    if (!(await runtime.verify(target))) throw refusal('backend_verification_failed');
    await assertUnchanged(destination);
    // A drive that takes no more files can still be read, and the backend answers as if all were well.
    await proveWritable(target);
    return copy;
  }

  async function putBack(): Promise<CopyFate> {
    progress('rolling_back');
    if (started) await stop();
    if (setting) await restoreDataDirectorySetting(setting);
    await runtime.knownFolder.rememberUsed(source, await identityOf(source));
    const fate = await removeCopy(destination, { started }).catch((error: unknown): CopyFate => {
      console.error('[data] The copy cannot be removed yet', error);
      return 'away';
    });
    if (fate === 'away') await leftovers.add(destination);
    await note.remove();
    await start();
    if (fate === 'left') throw new Error('The new folder holds files that the move has not made.');
    return fate;
  }

  const { copied, fingerprints } = await moveOver().catch(async (error: unknown) => {
    const fate = await putBack().catch((trouble: unknown) => {
      console.error('[data] The move could not be undone completely', trouble, error);
      throw refusal('rollback_incomplete', { cause: error });
    });
    throw fate === 'away' ? refusal('target_away', { cause: error }) : error;
  });

  // From here on the new folder holds the data, and nothing that fails takes it back.
  progress('cleaning');
  const moved = movedAway(source, fingerprints.source, target, destination.folder!);
  const fate = await note.write(moved).then(
    () => removeSource(moved, note),
    (error: unknown) => {
      console.error('[data] The old folder stays, for the move cannot be noted', error);
      return 'stays' as const;
    },
  );
  progress('done');
  return {
    path: target,
    size_bytes: totalSize(copied),
    file_count: copied.filter(({ kind }) => kind !== 'directory').length,
    removed_source: fate === 'removed',
    ...(fate === 'changed' && { source_changed: true }),
  };
}
