/*
 * Puts the workspace layout and the page's address together as one set of view fields, and takes
 * changes apart again. An open voice makes `mode` 'voice' while the address still names the page
 * behind it. Writes to the panel and sidebar go to the workspace, and a page goes into the
 * address.
 */
import { setWorkspace, workspaceStore } from '#page/lib/layout/workspace-layout.ts';
import type { Home } from './home.ts';

/** The first part of the page's address; the start page has none. */
const page = () => location.hash.split('/')[1] || 'launchpad';

const ADDRESSES: Readonly<Record<string, string>> = { launchpad: '/', catalogue: '/settings/models' };

function read() {
  const { libraryOpen, libraryTab, editingProfileId } = workspaceStore.getState();
  return {
    /** A voice shows beside the page, to which closing it leads back. */
    mode: editingProfileId ? 'voice' : page(),
    modeBeforeVoice: editingProfileId && page(),
    activeVoiceId: editingProfileId,
    isSidebarCollapsed: !libraryOpen,
    sidebarTab: libraryTab,
  };
}

/** What the studio shows. */
export const view: Home<ReturnType<typeof read>> = {
  read,
  write({ mode, modeBeforeVoice, activeVoiceId, isSidebarCollapsed, sidebarTab }) {
    if (activeVoiceId !== undefined)
      setWorkspace({ panel: activeVoiceId === null ? null : 'voice', editingProfileId: activeVoiceId });
    if (isSidebarCollapsed !== undefined) setWorkspace({ libraryOpen: !isSidebarCollapsed });
    if (sidebarTab !== undefined) setWorkspace({ libraryTab: sidebarTab });
    // Comes after the voice is set, so a patch with both a voice and another page ends with the
    // panel closed.
    if (mode && mode !== 'voice') setWorkspace({ panel: null, editingProfileId: null });
    const next = mode && mode !== 'voice' ? mode : modeBeforeVoice;
    // 'catalogue' leads to '/settings/models', which reads back as 'settings'; a page without an
    // entry, say 'dub', leads to '/dub'.
    if (next) location.hash = ADDRESSES[next] ?? `/${next}`;
  },
  follow(tell) {
    workspaceStore.subscribe(tell);
    window.addEventListener('popstate', tell);
  },
};
