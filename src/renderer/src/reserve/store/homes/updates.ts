/*
 * Keeps a local copy of the host's update state, in the shape the store reads. States from the
 * host replace its fields through `take`, whether pushed or given as an answer. Writes land in the
 * copy at once, and a changed channel also goes to the host. Without a bridge the copy simply
 * stays as it was last written.
 */
import { createStore } from 'zustand/vanilla';
import { getBridge } from '#page/lib/bridge.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import type { Home } from './home.ts';

const STATUS = {
  idle: 'idle',
  checking: 'checking',
  available: 'available',
  downloading: 'downloading',
  downloaded: 'ready',
  error: 'error',
  unsupported: 'idle',
} as const satisfies Record<UpdateState['status'], string>;

/**
 * Absent values become null, and a progress of 41.6 becomes 42. The version uses `||` because the
 * starting state has an empty one, which `??` would let through.
 */
const fieldsOf = ({ status, availableVersion, notes, progress, error, currentVersion, channel }: UpdateState) => ({
  updateStatus: STATUS[status],
  updateVersion: availableVersion ?? null,
  updateNotes: notes ?? null,
  updateProgress: Math.round(progress),
  updateError: error ?? null,
  appVersion: currentVersion || null,
  updateChannel: channel ?? 'stable',
});
type UpdateFields = ReturnType<typeof fieldsOf>;

/** The host keeps it: this is its last word, with what was changed here since. */
const lastWord = createStore<UpdateFields>(() => fieldsOf({ status: 'idle', currentVersion: '', progress: 0 }));
const take = (state: UpdateState) => lastWord.setState(fieldsOf(state));

/** How the application's own update stands. */
export const updates: Home<UpdateFields> = {
  read: lastWord.getState,
  write(patch) {
    const { updateChannel: before } = lastWord.getState();
    lastWord.setState(patch);
    // A patch without a channel falls back to the one before, and so ends at the next line without
    // a call to the host.
    const { updateChannel: channel = before } = patch;
    if (channel === before) return;
    // The host's answer replaces the whole copy; a refusal puts only the channel back.
    getBridge()
      ?.updates.setChannel(channel)
      .then(take, () => lastWord.setState({ updateChannel: before }));
  },
  follow(tell) {
    lastWord.subscribe(tell);
    const host = getBridge()?.updates;
    if (!host) return;
    let pushed = false;
    host.onState((state) => {
      pushed = true;
      take(state);
    });
    // A push that overtakes the first answer is the newer one.
    host.getState().then(
      (state) => {
        if (!pushed) take(state);
      },
      () => undefined,
    );
  },
};
