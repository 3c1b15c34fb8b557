import type { RelocationResult, RelocationStage } from '#shared/wire/maintenance.ts';
import {
  planDataDirectorySetting,
  restoreDataDirectorySetting,
  writeDataDirectorySetting,
  type SettingChange,
} from '../data-directory-setting.ts';
import { assertUnchanged, planDestination, prepareDataRelocation, removeCopy } from './destination.ts';
import { fingerprint, totalSize, type ManifestEntry } from './manifest.ts';
import type { MoveNote } from './move-note.ts';
import { recordPreviousVoicesRoot } from './previous-voices.ts';
import { movedAway, removeSource, type MovedAway } from './remove-source.ts';

export interface RelocationRuntime {
  stop: () => Promise<void>;
  start: () => Promise<void>;
  /** Whether the backend, just started, uses this folder. */
  verify: (target: string) => Promise<boolean>;
  /** `share`: how much of a stage is done, from 0 to 1. */
  progress: (stage: RelocationStage, share?: number) => void;
  /** The settings that tell the backend where its data is. */
  environmentPath: string;
  /** Kept on the disk for whoever finds a move that was cut short. */
  note: MoveNote;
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
  const { progress, note, quit, stop, start } = runtime;
  let destination = await planDestination(target);
  let setting: SettingChange | undefined;
  let started = false;
  const keepNote = () => note.write({ phase: 'moving', source, destination, ...(setting && { setting }) });

  async function moveOver(): Promise<readonly ManifestEntry[]> {
    progress('stopping');
    await stop();

    progress('copying');
    const copied = await prepareDataRelocation(source, destination, {
      quit,
      progress: (share) => progress('copying', share),
      note: async (planned) => {
        destination = planned;
        await keepNote();
      },
    });

    progress('switching');
    setting = await planDataDirectorySetting(target, runtime.environmentPath);
    destination = { ...destination, inUse: true };
    await keepNote();
    await writeDataDirectorySetting(setting);

    progress('restarting');
    await assertUnchanged(destination);
    started = true;
    await start();
    if (!(await runtime.verify(target))) throw new Error('backend_verification_failed');
    await assertUnchanged(destination);
    return copied;
  }

  async function putBack() {
    progress('rolling_back');
    if (started) await stop();
    if (setting) await restoreDataDirectorySetting(setting);
    const whole = await removeCopy(destination);
    await note.remove();
    await start();
    if (!whole) throw new Error('The new folder holds files that the move has not made.');
  }

  let copied: readonly ManifestEntry[];
  let moved: MovedAway;
  try {
    copied = await moveOver();
    moved = movedAway(source, fingerprint(copied));
    await note.write(moved);
  } catch (error) {
    await putBack().catch((trouble: unknown) => {
      console.error('[data] The move could not be undone completely', trouble, error);
      throw new Error('rollback_incomplete', { cause: error });
    });
    throw error;
  }

  // From here on the new folder holds the data, and nothing that fails takes it back.
  progress('cleaning');
  await recordPreviousVoicesRoot(source, target).catch(() => {});
  const removed = await removeSource(moved, note);
  progress('done');
  return {
    path: target,
    size_bytes: totalSize(copied),
    file_count: copied.filter(({ kind }) => kind !== 'directory').length,
    removed_source: removed,
  };
}
