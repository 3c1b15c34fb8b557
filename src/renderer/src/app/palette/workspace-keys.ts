import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';
import { shortcuts, type Shortcut } from '#page/lib/shortcuts.ts';

/** The keys of each workspace that has its own, for the key sheet: nobody waits for them at the start. */
export const workspaceKeys: Readonly<Partial<Record<WorkspaceAddress, readonly Shortcut[]>>> = {
  '/clone': [shortcuts.synthesize],
  '/stories': [
    { keys: ['Enter'], label: 'stories.splitLine' },
    { keys: ['Backspace'], label: 'stories.mergePrevious' },
    { keys: ['Alt', '↑'], label: 'stories.moveUp' },
    { keys: ['Alt', '↓'], label: 'stories.moveDown' },
  ],
  '/dub': [
    { keys: ['Mod', 'Z'], label: 'keyboard.seg_undo' },
    { keys: ['Mod', 'Shift', 'Z'], label: 'keyboard.seg_redo' },
    { keys: ['Mod', 'D'], label: 'keyboard.seg_split' },
    { keys: ['Mod', 'M'], label: 'keyboard.seg_merge' },
    { keys: ['Mod', 'Shift', 'M'], label: 'keyboard.seg_merge_prev' },
  ],
};
