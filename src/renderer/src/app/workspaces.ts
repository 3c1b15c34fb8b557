import {
  AudioLines,
  BookOpen,
  Film,
  Fingerprint,
  Folder,
  House,
  LibraryBig,
  Mic,
  Users,
  WandSparkles,
  Workflow,
  Wrench,
  type LucideIcon,
} from 'lucide-react';
import type { ComponentType } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';
import { workspaceHues as hues } from '#page/lib/pages/workspace-hues.ts';
import type { UsePaletteCommands } from '#page/lib/palette-command.ts';
import { shortcuts, type Shortcut } from '#page/lib/shortcuts.ts';

/** How an icon answers the pointer. */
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
  stories: { label: 'nav.stories', icon: AudioLines, motion: 'wave', tint: 260 },
} as const satisfies Record<string, NavigationEntry>;

interface Page {
  path: WorkspaceAddress;
  load: () => Promise<ComponentType>;
}

export interface Workspace extends Page {
  /** The name of its page. */
  title: PlainKey;
  icon: LucideIcon;
  /** Its entry in the navigation; without one, links and the palette lead to it. */
  menu?: Omit<NavigationEntry, 'icon'> & { group?: keyof typeof workspaceGroups };
  /** Pages that are reached from its own, such as `/integrations/$slug`. */
  below?: readonly Page[];
  /** Runs before its page opens from the navigation or the palette. */
  prepare?: () => void;
  /** The library of voices and takes stands beside it. */
  library?: boolean;
  /** Further words that find it in the palette. */
  keywords?: readonly string[];
  /** What the palette offers besides its page. */
  commands?: () => Promise<UsePaletteCommands>;
  /** Its own keys, for the key sheet. */
  shortcuts?: readonly Shortcut[];
}

/**
 * Every workspace there is, in the order of the navigation. Routes, navigation, palette and key sheet are made from
 * this table: a workspace joins by one row here and a folder under `features/`.
 */
export const workspaces: readonly Workspace[] = [
  {
    path: '/',
    title: 'nav.home',
    icon: House,
    load: async () => (await import('#page/features/home/home-page.tsx')).HomePage,
    keywords: ['home', 'start'],
  },
  {
    path: '/clone',
    title: 'nav.clone',
    icon: Fingerprint,
    menu: { label: 'nav.clone_short', motion: 'pulse', tint: hues['/clone'], group: 'voice' },
    load: async () => (await import('#page/features/clone/clone-page.tsx')).ClonePage,
    prepare: () => setWorkspace({ libraryOpen: true, libraryTab: 'voices' }),
    library: true,
    keywords: ['clone', 'cloning'],
    commands: async () => (await import('#page/features/clone/use-clone-commands.ts')).useCloneCommands,
    shortcuts: [shortcuts.synthesize],
  },
  {
    path: '/design',
    title: 'designWorkspace.title',
    icon: WandSparkles,
    menu: { label: 'designWorkspace.title', motion: 'tilt', tint: hues['/design'], group: 'voice' },
    load: async () => (await import('#page/features/design/design-page.tsx')).DesignPage,
    keywords: ['design', 'describe'],
  },
  {
    path: '/personas',
    title: 'clone.saved_profiles',
    icon: Users,
    menu: { label: 'nav.saved', motion: 'nudge', tint: hues['/personas'], group: 'voice' },
    load: async () => (await import('#page/features/voices/saved-voices-page.tsx')).SavedVoicesPage,
    keywords: ['voices', 'profiles', 'saved', 'personas'],
  },
  {
    path: '/gallery',
    title: 'nav.gallery',
    icon: LibraryBig,
    menu: { label: 'nav.gallery', motion: 'lift', tint: hues['/gallery'], group: 'voice' },
    load: async () => (await import('#page/features/gallery/gallery-page.tsx')).GalleryPage,
    keywords: ['gallery', 'community', 'presets'],
  },
  {
    path: '/stories',
    title: 'nav.stories',
    icon: AudioLines,
    menu: { label: 'nav.stories', motion: 'wave', tint: hues['/stories'], group: 'stories' },
    load: async () => (await import('#page/features/longform/longform-page.tsx')).StoriesPage,
    keywords: ['story', 'dialogue', 'cast'],
    shortcuts: [
      { keys: ['Enter'], label: 'keyboard.seg_split' },
      { keys: ['Backspace'], label: 'keyboard.seg_merge_prev' },
      { keys: ['Alt', '↑'], label: 'stories.moveUp' },
      { keys: ['Alt', '↓'], label: 'stories.moveDown' },
    ],
  },
  {
    path: '/audiobook',
    title: 'audiobook.title',
    icon: BookOpen,
    menu: { label: 'audiobook.title', motion: 'tilt', tint: hues['/audiobook'], group: 'stories' },
    load: async () => (await import('#page/features/longform/longform-page.tsx')).AudiobookPage,
    keywords: ['book', 'chapters', 'novel', 'narration'],
  },
  {
    path: '/dub',
    title: 'dubWorkspace.title',
    icon: Film,
    menu: { label: 'nav.dub', motion: 'tilt', tint: hues['/dub'] },
    load: async () => (await import('#page/features/dubbing/page/dub-page.tsx')).DubPage,
    keywords: ['dub', 'dubbing', 'video', 'translate', 'subtitles'],
    shortcuts: [
      { keys: ['Mod', 'Z'], label: 'keyboard.seg_undo' },
      { keys: ['Mod', 'Shift', 'Z'], label: 'keyboard.seg_redo' },
      { keys: ['Mod', 'D'], label: 'keyboard.seg_split' },
      { keys: ['Mod', 'M'], label: 'keyboard.seg_merge' },
      { keys: ['Mod', 'Shift', 'M'], label: 'keyboard.seg_merge_prev' },
    ],
  },
  {
    path: '/transcriptions',
    title: 'nav.transcribe',
    icon: Mic,
    menu: { label: 'nav.transcribe', motion: 'pulse', tint: hues['/transcriptions'] },
    load: async () => (await import('#page/features/transcriptions/transcriptions-page.tsx')).TranscriptionsPage,
    keywords: ['transcribe', 'transcript', 'dictation', 'speech to text', 'speakers', 'interview'],
  },
  {
    path: '/workflows',
    title: 'workflows.title',
    icon: Workflow,
    menu: { label: 'workflows.title', motion: 'nudge', tint: hues['/workflows'] },
    load: async () => (await import('#page/features/workflows/canvas/workflows-page.tsx')).WorkflowsPage,
    keywords: ['workflow', 'automation', 'steps'],
  },
  {
    path: '/projects',
    title: 'projects.title',
    icon: Folder,
    menu: { label: 'projects.title', motion: 'lift', tint: hues['/projects'] },
    load: async () => (await import('#page/features/projects/projects-page.tsx')).ProjectsPage,
    keywords: ['projects', 'saved', 'exports', 'library'],
  },
  {
    path: '/tools',
    title: 'tools.title',
    icon: Wrench,
    menu: { label: 'tools.title', motion: 'turn', tint: 86 },
    load: async () => (await import('#page/features/tools/tools-page.tsx')).ToolsPage,
    keywords: ['tools', 'convert', 'sound effects', 'compare', 'file check', 'direction'],
  },
];
