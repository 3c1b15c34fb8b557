import { LibraryBig } from 'lucide-react';
import { Activity, useLayoutEffect, useState } from 'react';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useMediaQuery } from '#page/lib/hooks/use-media-query.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { NO_ROOM_FOR_LIBRARY, setWorkspace, takeLibraryRoom, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { slots } from '../slots.tsx';
import { workspaces } from '../workspaces.ts';

/** The library beside the pages that make speech. Elsewhere it waits out of sight, with what was looked for in it. */
export function ContextSidebar() {
  const { t } = useTranslation();
  const path = useShownPath();
  const { libraryOpen, libraryAside } = useWorkspace();
  const narrow = useMediaQuery(NO_ROOM_FOR_LIBRARY);
  useLayoutEffect(() => (narrow ? takeLibraryRoom() : undefined), [narrow]);
  const wanted = workspaces.some((workspace) => workspace.library && workspace.path === path);
  const [opened, setOpened] = useState(wanted);
  if (wanted && !opened) setOpened(true);
  if (!opened) return null;
  const { library: Library } = slots;
  return (
    <Activity mode={wanted ? 'visible' : 'hidden'}>
      <SecondarySidebar
        title={t('nav.voice')}
        icon={<LibraryBig />}
        variant="library"
        className="overflow-hidden p-0 [scrollbar-gutter:auto]"
        collapsed={!libraryOpen || libraryAside}
        onCollapsedChange={(collapsed) =>
          setWorkspace(narrow && collapsed ? { libraryAside: true } : { libraryOpen: !collapsed })
        }
      >
        <Library />
      </SecondarySidebar>
    </Activity>
  );
}
