import { Fingerprint, type LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';

/** How a workspace's icon answers the pointer. */
export type IconMotion = 'pulse' | 'tilt' | 'nudge' | 'lift' | 'wave' | 'turn';

/** What the navigation shows of a place. */
export interface NavigationEntry {
  label: PlainKey;
  icon: LucideIcon;
  motion: IconMotion;
  /** The hue that the icon takes under the pointer and on the workspace's own page. */
  tint?: number;
}

/** Related workspaces fold into one entry of the navigation. */
export const workspaceGroups = {
  voice: { label: 'nav.voice', icon: Fingerprint, motion: 'pulse', tint: 322 },
} as const satisfies Record<string, NavigationEntry>;

export interface Shortcut {
  /** "Mod" is Ctrl, and Command on a Mac. */
  keys: readonly string[];
  label: PlainKey;
}

export interface Workspace extends NavigationEntry {
  path: WorkspaceAddress;
  /** The name of its page; `label` is the short one for the navigation. */
  title: PlainKey;
  group?: keyof typeof workspaceGroups;
  load: () => Promise<ComponentType>;
  /** Runs before its page opens from the navigation or the palette. */
  prepare?: () => void;
  /** The library of voices and takes stands beside it. */
  library?: boolean;
  /** Further words that find it in the palette. */
  keywords?: readonly string[];
  /** Its own keys, for the key sheet. */
  shortcuts?: readonly Shortcut[];
}

/**
 * Every workspace there is, in the order of the navigation. Routes, navigation, palette and key sheet are made from
 * this table: a workspace joins by one row here and a folder under `features/`.
 */
export const workspaces: readonly Workspace[] = [
  {
    path: '/clone',
    label: 'nav.clone_short',
    title: 'nav.clone',
    icon: Fingerprint,
    motion: 'pulse',
    tint: 293,
    group: 'voice',
    load: async () => (await import('#page/features/clone/clone-page.tsx')).ClonePage,
    prepare: () => setWorkspace({ libraryOpen: true, libraryTab: 'voices' }),
    library: true,
    keywords: ['clone', 'cloning'],
    shortcuts: [{ keys: ['Mod', 'Enter'], label: 'clone.synthesize' }],
  },
];
