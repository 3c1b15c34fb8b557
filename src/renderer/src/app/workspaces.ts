import {
  AudioLines,
  Blocks,
  BookOpen,
  Film,
  Fingerprint,
  Folder,
  House,
  Layers,
  LibraryBig,
  Mic,
  Phone,
  Users,
  WandSparkles,
  Workflow,
  Wrench,
  type LucideIcon,
} from 'lucide-react';
import type { ComponentType } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import { lacksLibraryRoom, setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { isGuest, mayCall } from '#page/lib/guest.ts';
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';
import type { UsePaletteCommands } from '#page/lib/palette-command.ts';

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
  dubbing: { label: 'nav.dub', icon: Film, motion: 'tilt', tint: 16 },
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
  menu?: Omit<NavigationEntry, 'icon' | 'tint'> & { group?: keyof typeof workspaceGroups };
  /** Pages that are reached from its own, such as `/integrations/$slug`. */
  below?: readonly Page[];
  /** Runs before its page opens from the navigation or the palette. */
  prepare?: () => void;
  /** The library of voices and takes stands beside it. */
  library?: boolean;
  /** Of use only to the owner of the computer that speaks, not to guests in its shared studio. */
  ownersOnly?: boolean;
  /** What the palette offers besides its page. */
  commands?: () => Promise<UsePaletteCommands>;
}

const openSavedVoices = () =>
  setWorkspace({ libraryOpen: true, libraryTab: 'voices', libraryAside: lacksLibraryRoom() });

/**
 * Every workspace there is, in the order of the navigation. Routes, navigation, palette and key sheet are made from
 * this table: a workspace joins by one row here and a folder under `features/`.
 */
const everyWorkspace: readonly Workspace[] = [
  {
    path: '/',
    title: 'nav.home',
    icon: House,
    load: async () => (await import('#page/features/home/home-page.tsx')).HomePage,
  },
  {
    path: '/clone',
    title: 'nav.clone',
    icon: Fingerprint,
    menu: { label: 'nav.clone_short', motion: 'pulse', group: 'voice' },
    load: async () => (await import('#page/features/clone/clone-page.tsx')).ClonePage,
    prepare: openSavedVoices,
    library: true,
    commands: async () => (await import('#page/features/clone/use-clone-commands.ts')).useCloneCommands,
  },
  {
    path: '/design',
    title: 'designWorkspace.title',
    icon: WandSparkles,
    menu: { label: 'nav.design', motion: 'tilt', group: 'voice' },
    load: async () => (await import('#page/features/design/design-page.tsx')).DesignPage,
  },
  {
    path: '/personas',
    title: 'clone.saved_profiles',
    icon: Users,
    menu: { label: 'nav.saved', motion: 'nudge', group: 'voice' },
    load: async () => (await import('#page/features/voices/saved-voices-page.tsx')).SavedVoicesPage,
    // Its page has no library beside it: whoever goes on to speak finds the voices there.
    prepare: openSavedVoices,
  },
  {
    path: '/gallery',
    title: 'nav.gallery',
    icon: LibraryBig,
    menu: { label: 'nav.gallery', motion: 'lift', group: 'voice' },
    load: async () => (await import('#page/features/gallery/gallery-page.tsx')).GalleryPage,
  },
  {
    path: '/stories',
    title: 'nav.stories',
    icon: AudioLines,
    menu: { label: 'nav.stories', motion: 'wave', group: 'stories' },
    load: async () => (await import('#page/features/longform/longform-page.tsx')).StoriesPage,
  },
  {
    path: '/audiobook',
    title: 'audiobook.title',
    icon: BookOpen,
    menu: { label: 'audiobook.title', motion: 'tilt', group: 'stories' },
    load: async () => (await import('#page/features/longform/longform-page.tsx')).AudiobookPage,
  },
  {
    path: '/dub',
    title: 'dubWorkspace.title',
    icon: Film,
    menu: { label: 'nav.dub', motion: 'tilt', group: 'dubbing' },
    load: async () => (await import('#page/features/dubbing/page/dub-page.tsx')).DubPage,
  },
  {
    path: '/batch',
    title: 'nav.batch_dub',
    icon: Layers,
    menu: { label: 'nav.batch_dub', motion: 'lift', group: 'dubbing' },
    load: async () => (await import('#page/features/batch/batch-page.tsx')).BatchPage,
  },
  {
    path: '/transcriptions',
    title: 'nav.transcribe',
    icon: Mic,
    menu: { label: 'nav.transcribe', motion: 'nudge' },
    load: async () => (await import('#page/features/transcriptions/transcriptions-page.tsx')).TranscriptionsPage,
  },
  {
    path: '/workflows',
    title: 'workflows.title',
    icon: Workflow,
    menu: { label: 'workflows.title', motion: 'pulse' },
    load: async () => (await import('#page/features/workflows/canvas/workflows-page.tsx')).WorkflowsPage,
  },
  {
    path: '/calls',
    title: 'calls.title',
    icon: Phone,
    ownersOnly: !mayCall(),
    load: async () => (await import('#page/features/calls/calls-page.tsx')).CallsPage,
  },
  {
    path: '/projects',
    title: 'projects.title',
    icon: Folder,
    menu: { label: 'projects.title', motion: 'lift' },
    load: async () => (await import('#page/features/projects/projects-page.tsx')).ProjectsPage,
  },
  {
    path: '/tools',
    title: 'tools.title',
    icon: Wrench,
    menu: { label: 'tools.title', motion: 'tilt' },
    load: async () => (await import('#page/features/tools/tools-page.tsx')).ToolsPage,
  },
  {
    path: '/integrations',
    title: 'integrationCatalog.title',
    icon: Blocks,
    ownersOnly: true,
    menu: { label: 'integrationCatalog.title', motion: 'turn' },
    load: async () => (await import('#page/features/integrations/integrations-page.tsx')).IntegrationsPage,
    below: [
      {
        path: '/integrations/$slug',
        load: async () => (await import('#page/features/integrations/detail/integration-page.tsx')).IntegrationPage,
      },
    ],
  },
];

export const workspaces = everyWorkspace.filter(({ ownersOnly }) => !(ownersOnly && isGuest()));
