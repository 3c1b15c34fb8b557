import { LibraryBig } from 'lucide-react';
import { useLayoutEffect } from 'react';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useMediaQuery } from '#page/lib/hooks/use-media-query.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { NO_ROOM_FOR_LIBRARY, setWorkspace, takeLibraryRoom, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { slots } from '../slots.tsx';
import { workspaces } from '../workspaces.ts';

/** The library beside the pages that make speech. */
export function ContextSidebar() {
  const { t } = useTranslation();
  const path = useShownPath();
  const { libraryOpen, libraryAside } = useWorkspace();
  const narrow = useMediaQuery(NO_ROOM_FOR_LIBRARY);
  useLayoutEffect(() => (narrow ? takeLibraryRoom() : undefined), [narrow]);
  if (!workspaces.some((workspace) => workspace.library && workspace.path === path)) return null;
  const { library: Library } = slots;
  return (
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
  );
}
